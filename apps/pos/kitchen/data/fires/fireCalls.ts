import { readWithDeadline } from '@/backend/readWithDeadline';
import { callRpc } from '@/backend/rpc';
import { clamp } from '@/lib/clamp';
import { object } from '@/lib/looseValues';
import type { FiredTicketPrint } from '@/printing/model/documents/firedTicketDocument';
import { fireDeviceKey } from '../ticketFire';
import { withSessionRetry } from '../withSessionRetry';

const SHORTEST_DELAY_MS = 250;
export const LONGEST_DELAY_MS = 15_000;

export interface ProcessedFires {
  deviceKey: string;
  nextDelayMs: number;
  hasFailures: boolean;
  prints: FiredTicketPrint[];
}

/** Has the backend fire what is due, and takes the kitchen copies that it holds for this device. */
export function processTicketFires(restaurantId: string, life: AbortSignal): Promise<ProcessedFires> {
  return readWithDeadline(async (signal) => {
    const deviceKey = await fireDeviceKey();
    if (signal.aborted) throw new Error('Ticket refresh cancelled.');
    const params = { p_restaurant_id: restaurantId, p_device_key: deviceKey };
    const answer = await withSessionRetry(() => callRpc('process_pos_ticket_fires', params, signal));

    const { next_delay_ms: delay, failures, prints } = object(answer);
    if (!Array.isArray(failures) || !Array.isArray(prints))
      throw new Error('The ticket updates are incomplete.');
    return {
      deviceKey,
      nextDelayMs:
        typeof delay === 'number' ? clamp(delay, SHORTEST_DELAY_MS, LONGEST_DELAY_MS) : LONGEST_DELAY_MS,
      hasFailures: failures.length > 0,
      prints,
    };
  }, life);
}

export async function acknowledgeTicketPrint(orderId: string, deviceKey: string, life: AbortSignal) {
  const params = { p_order_id: orderId, p_device_key: deviceKey };
  await readWithDeadline(
    (signal) => withSessionRetry(() => callRpc('ack_pos_ticket_fire_order_print', params, signal)),
    life,
  );
}
