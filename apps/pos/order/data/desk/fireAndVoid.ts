import { loadTestMode } from '@/app/backend/testModeStore';
import { scheduleTicketFire, type TicketFireResult, ticketFireWasSubmitted } from '@/kitchen/data/ticketFire';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage, isConnectionError } from '@/lib/posErrorMessages';
import { formatInstant } from '@/lib/zonedTime';
import type { NoticeInput } from '@/ui/notices/notice';
import { showNotices } from '@/ui/notices/showNotices';
import { isTableTicket, type VoidReason } from '../../model/tab';
import type { TicketFireOptions } from '../../model/ticketCourses';
import { voidPosDraftTab } from '../tabs/posTabDrafts';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';
import { capturePrint } from './printSnapshot';

const failureNotice = (title: string, message: string): NoticeInput => ({
  kind: 'error',
  size: 'large',
  title,
  message,
});

function firedNotice({ state, fire_at }: TicketFireResult, timeZone?: string): NoticeInput {
  if (state === 'fired') return { kind: 'success', title: 'Ticket fired', message: 'Sent to the kitchen.' };
  const time = formatInstant(fire_at, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23', timeZone });
  return { kind: 'success', title: 'Ticket scheduled', message: `Will fire at ${time}.` };
}

function unprintedNotice({ state }: TicketFireResult): NoticeInput {
  return failureNotice(
    'Kitchen print failed',
    `The ticket was ${state}, but printing could not be prepared. Check the ticket and printer settings before printing a copy.`,
  );
}

function unconfirmedNotice(error: unknown): NoticeInput {
  const message = isConnectionError(error)
    ? 'Connection unavailable. Your ticket is still open. Reconnect and check its status before retrying.'
    : customerErrorMessage(errorMessage(error, 'Check the ticket status before retrying.'));
  return failureNotice('Ticket not confirmed', message);
}

/** Sends the order to the kitchen, now or on a timer. After a lost answer it is safe to press again. */
export async function fireTicket(desk: OrderDesk, options: TicketFireOptions): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || !state.lease.editable || !isDeskIdle(state)) return;
  const { restaurant, staff } = desk.till;

  await desk.whileBusy(async () => {
    desk.update({ draftReady: false });
    try {
      const capture = await capturePrint(desk);
      if (!(await ticketFireWasSubmitted(tab.id))) await desk.flushTabDraft();
      const isTest = await loadTestMode(restaurant.id);
      // The kitchen gets its ticket whether or not a paper copy can be made.
      const snapshot = options.print && 'snapshot' in capture ? capture.snapshot : null;
      const result = await scheduleTicketFire(
        tab.id,
        staff.id,
        { ...options, print: !!snapshot },
        snapshot,
        isTest,
      );
      desk.clearOrder();
      const isUnprinted = options.print && !snapshot;
      showNotices([
        isUnprinted ? unprintedNotice(result) : firedNotice(result, state.menu?.restaurant.timezone),
      ]);
    } catch (error) {
      desk.update({ draftReady: true, unconfirmedFireTabId: tab.id });
      showNotices([unconfirmedNotice(error)]);
    }
  });
}

/** Lets go of an order whose unanswered fire did arrive: charged as a draft, it would get a second kitchen ticket. */
export async function releaseIfFired(desk: OrderDesk): Promise<boolean> {
  const { order, unconfirmedFireTabId } = desk.state.get();
  if (order.tab?.id !== unconfirmedFireTabId || !(await ticketFireWasSubmitted(order.tab.id))) return false;
  desk.clearOrder();
  const message = 'It had been sent after all. Collect its payment on Expedite or at its table.';
  showNotices([{ kind: 'success', size: 'large', title: 'Ticket confirmed', message }]);
  return true;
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
      showNotices([failureNotice('Could not void tab', errorMessage(error, 'Please try again.'))]);
    }
  });
}
