import { loadTestMode } from '@/app/backend/testModeStore';
import { scheduleTicketFire, type TicketFireResult, ticketFireWasSubmitted } from '@/kitchen/data/ticketFire';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage, isConnectionError } from '@/lib/posErrorMessages';
import { formatInstant } from '@/lib/zonedTime';
import { voidPosDraftTab } from '@/tabs/data/posTabDrafts';
import type { NoticeInput } from '@/ui/notices/notice';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { isTableTicket, type VoidReason } from '../../model/tab';
import type { TicketFireOptions } from '../../model/ticketCourses';
import { saveToSend } from './confirmStored';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';
import { capturePrint } from './printSnapshot';

function firedNotice({ state, fire_at }: TicketFireResult, timeZone?: string): NoticeInput {
  if (state === 'fired') return { kind: 'success', title: 'Ticket fired', message: 'Sent to the kitchen.' };
  const time = formatInstant(fire_at, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23', timeZone });
  return { kind: 'success', title: 'Ticket scheduled', message: `Will fire at ${time}.` };
}

const tellOfMissingPrint = ({ state }: TicketFireResult) =>
  showLargeFailure(
    'Kitchen print failed',
    `The ticket was ${state}, but printing could not be prepared. Check the ticket and printer settings before printing a copy.`,
  );

function tellOfUnconfirmedFire(error: unknown) {
  const message = isConnectionError(error)
    ? 'Connection unavailable. Your ticket is still open. Reconnect and check its status before retrying.'
    : customerErrorMessage(errorMessage(error, 'Check the ticket status before retrying.'));
  showLargeFailure('Ticket not confirmed', message);
}

/** Lets go of an order whose unanswered fire did arrive. */
export function leaveFiredOrder(desk: OrderDesk): void {
  const { isUnsaved } = desk.state.get();
  desk.clearOrder();
  const advice = 'Collect its payment on Expedite or at its table.';
  const message = isUnsaved
    ? `It had been sent without the last changes. Order those again. ${advice}`
    : `It had been sent after all. ${advice}`;
  showNotices([{ kind: isUnsaved ? 'error' : 'success', size: 'large', title: 'Ticket confirmed', message }]);
}

/** Charged or fired as a draft, such an order would get a second kitchen ticket, or lose what was added since. */
export async function leaveIfFired(desk: OrderDesk): Promise<boolean> {
  const { order, unconfirmed } = desk.state.get();
  if (unconfirmed?.by !== 'fire' || order.tab?.id !== unconfirmed.tabId) return false;
  const wasFired = await ticketFireWasSubmitted(order.tab.id);
  if (wasFired) leaveFiredOrder(desk);
  return wasFired;
}

/** Sends the order to the kitchen, now or on a timer. After a lost answer it is safe to press again. */
export async function fireTicket(desk: OrderDesk, options: TicketFireOptions): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || !state.lease.editable || !isDeskIdle(state)) return;
  const { restaurant, staff } = desk.till;

  await desk.whileBusy(async () => {
    try {
      if (await leaveIfFired(desk)) return;
      const capture = await capturePrint(desk);
      await saveToSend(desk);
      const isTest = await loadTestMode(restaurant.id);
      // The kitchen gets its ticket whether or not a paper copy can be made.
      const snapshot = options.print && 'snapshot' in capture ? capture.snapshot : null;
      const asked = { ...options, print: !!snapshot };
      const { totalAmountMinor } = desk.state.get().priced;
      const result = await scheduleTicketFire(tab.id, staff.id, asked, snapshot, isTest, totalAmountMinor);
      desk.clearOrder();
      if (options.print && !snapshot) tellOfMissingPrint(result);
      else showNotices([firedNotice(result, state.menu?.restaurant.timezone)]);
    } catch (error) {
      desk.update({ unconfirmed: { tabId: tab.id, by: 'fire' } });
      tellOfUnconfirmedFire(error);
    }
  });
}

/** A table's tickets are voided together, from the table. */
export async function voidCurrentTab(desk: OrderDesk, reason: VoidReason): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || isTableTicket(tab) || !isDeskIdle(state)) return;

  await desk.whileBusy(async () => {
    try {
      await desk.flushTabDraft();
      await voidPosDraftTab(desk.till.restaurant.id, tab.id, desk.till.staff.id, reason);
      desk.clearOrder();
    } catch (error) {
      showLargeFailure('Could not void tab', error);
    }
  });
}
