import { installationId } from '@/backend/deviceId';
import { callRpc } from '@/backend/rpc';
import { isRecord } from '@/lib/json';
import { createListeners } from '@/lib/listeners';
import { randomBase36 } from '@/lib/randomText';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import type { TicketFireOptions } from '@/tabs/model/ticketCourses';
import { withSessionRetry } from './withSessionRetry';

export type TicketFireResult = { state: 'fired' | 'scheduled'; fire_at: string };

/** Names this installation as the one that wants a fired ticket's kitchen copy. */
export const fireDeviceKey = installationId(
  'korvel.ticket-fire-device.v1',
  () => `${Date.now().toString(36)}-${randomBase36()}-${randomBase36()}`,
);

const wakes = createListeners();

/** Hears every fire that this device has had accepted. */
export const subscribeTicketFireWake = wakes.add;

/** Safe to repeat: a tab is fired once. */
export async function scheduleTicketFire(
  tabId: string,
  staffId: string,
  options: TicketFireOptions,
  printSnapshot: OrderPrintSnapshot | null,
  isTest: boolean,
): Promise<TicketFireResult> {
  const deviceKey = await fireDeviceKey();
  const answer = await withSessionRetry(() =>
    callRpc('schedule_pos_ticket_fire', {
      p_tab_id: tabId,
      p_staff_id: staffId,
      p_is_test: isTest,
      p_course: options.course,
      p_rush: options.rush,
      p_print: options.print,
      p_fire_at: options.scheduledFor,
      p_device_key: deviceKey,
      p_print_snapshot: options.print ? printSnapshot : null,
    }),
  );
  if (!isRecord(answer) || (answer.state !== 'fired' && answer.state !== 'scheduled')) {
    throw new Error('This ticket is no longer available to fire.');
  }
  wakes.emit();
  return answer as TicketFireResult;
}

/** For a fire whose answer was lost. */
export async function ticketFireWasSubmitted(tabId: string): Promise<boolean> {
  return Boolean((await getPosTab(tabId)).fireScheduledAt);
}
