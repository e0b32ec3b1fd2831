import { isRefusal } from '@/backend/rpc';
import { loadTestMode } from '@/backend/testModeStore';
import { scheduleTicketFire, type TicketFireResult, ticketFireWasSubmitted } from '@/kitchen/data/ticketFire';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage, isConnectionError } from '@/lib/posErrorMessages';
import { formatInstant } from '@/lib/zonedTime';
import { VOID_FAILED } from '@/tables/data/voidTickets';
import { getPosTabStatus, voidPosDraftTab } from '@/tabs/data/posTabDrafts';
import { fireNoticeOf } from '@/tabs/data/tabDraftWrites';
import { isTableTicket, type Tab, type VoidReason } from '@/tabs/model/tab';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { TicketFireOptions } from '@/tabs/model/ticketCourses';
import type { NoticeInput } from '@/ui/notices/notice';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';
import { capturePrint } from './printSnapshot';
import { saveToSend } from './saveToSend';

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

/** Whoever fires a ticket may put the tablet away at once, and the guests would wait for nothing. */
function failedNotice(tab: Tab, error: unknown, mayHaveArrived: boolean): NoticeInput {
  const advice = mayHaveArrived
    ? 'Reconnect and check its status before retrying.'
    : 'Reconnect and fire it again.';
  const problem = isConnectionError(error)
    ? `Connection unavailable. Your ticket is still open. ${advice}`
    : customerErrorMessage(errorMessage(error, 'Check the ticket status before retrying.'));
  const title = mayHaveArrived ? 'Ticket not confirmed' : 'Ticket not fired';
  const message = `${posTabTitle(tab)}: ${problem}`;
  return { kind: 'error', size: 'large', lasting: true, title, key: fireNoticeOf(tab.id), message };
}

/** Sent again as a draft, such an order would get a second kitchen ticket, or lose what was added since. */
export async function leaveIfSent(desk: OrderDesk): Promise<boolean> {
  const { order, unconfirmed } = desk.state.get();
  if (!order.tab || !unconfirmed) return false;
  const { id } = order.tab;
  const wasSent =
    unconfirmed === 'fire' ? await ticketFireWasSubmitted(id) : (await getPosTabStatus(id)) !== 'open';
  if (wasSent) desk.endLate({ wasSent });
  return wasSent;
}

/** Sends the order to the kitchen, now or on a timer. After a lost answer it is safe to press again. */
export async function fireTicket(desk: OrderDesk, options: TicketFireOptions): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || !state.lease.editable || !isDeskIdle(state)) return;
  const { restaurant, staff } = desk.till;

  await desk.whileBusy(async () => {
    try {
      if (await leaveIfSent(desk)) return;
      // At the press: whoever fires a ticket may put the tablet away at once.
      const [capture] = await Promise.all([capturePrint(desk), saveToSend(desk)]);
      const isTest = await loadTestMode(restaurant.id);
      // The kitchen gets its ticket whether or not a paper copy can be made.
      const snapshot = options.print && 'snapshot' in capture ? capture.snapshot : null;
      const asked = { ...options, print: !!snapshot };
      desk.update({ unconfirmed: 'fire' });
      const result = await scheduleTicketFire(tab.id, staff.id, asked, snapshot, isTest);
      desk.end();
      if (options.print && !snapshot) tellOfMissingPrint(result);
      else showNotices([firedNotice(result, state.menu?.restaurant.timezone)]);
    } catch (error) {
      const { order, unconfirmed } = desk.state.get();
      // Staff may have been told by now that it had arrived.
      if (order.tab) showNotices([failedNotice(tab, error, unconfirmed !== null && !isRefusal(error))]);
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
      desk.end();
    } catch (error) {
      showLargeFailure(VOID_FAILED, error);
    }
  });
}
