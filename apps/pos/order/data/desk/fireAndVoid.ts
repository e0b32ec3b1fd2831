import { keepAsking } from '@/app/backend/keepTrying';
import { loadTestMode } from '@/app/backend/testModeStore';
import { scheduleTicketFire, type TicketFireResult } from '@/kitchen/data/ticketFire';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage, isConnectionError } from '@/lib/posErrorMessages';
import { formatInstant } from '@/lib/zonedTime';
import { VOID_FAILED } from '@/tables/data/voidTickets';
import { getStoredOrder, voidPosDraftTab } from '@/tabs/data/posTabDrafts';
import { hasTabCallFailed } from '@/tabs/data/tabCalls';
import type { NoticeInput } from '@/ui/notices/notice';
import { showLargeFailure, showNotices, withdraw } from '@/ui/notices/showNotices';
import type { PricedOrder } from '../../model/orderPricing';
import { isTableTicket, type Tab, type VoidReason } from '../../model/tab';
import { isSameDraft, type TabDraftContent } from '../../model/tabDraft';
import { posTabTitle } from '../../model/tabTitles';
import type { TicketFireOptions } from '../../model/ticketCourses';
import { confirmStoredOrder } from './confirmStored';
import type { OrderDesk } from './orderDesk';
import { may } from './orderState';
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

const CHECK_STATUS = 'Check the ticket status before retrying.';

function unconfirmedNotice(error: unknown): NoticeInput {
  const message = isConnectionError(error)
    ? 'Connection unavailable. Your ticket is still open. Reconnect and check its status before retrying.'
    : customerErrorMessage(errorMessage(error, CHECK_STATUS));
  return failureNotice('Ticket not confirmed', message);
}

/** A change at the table's bill can reach the ticket's draft, too. */
const asCooked = (draft: TabDraftContent) => ({ ...draft, discount: null, serviceChargeRemoved: false });

/** Where the backend does not refuse a late save, one can change the order between the last look at it and its fire. */
function watchForOtherTicket(tab: Tab, priced: PricedOrder): void {
  if (!hasTabCallFailed(tab.id)) return;
  const message = `${posTabTitle(tab)} was sent without its last changes. Check its items, and tell the kitchen.`;

  async function compare() {
    const stored = await getStoredOrder(tab.id);
    if (!isSameDraft(asCooked(stored.draft), asCooked(priced.draft)))
      showNotices([{ ...failureNotice('The kitchen has another order', message), lasting: true }]);
  }
  keepAsking(compare, new AbortController().signal, () => undefined);
}

/** Sends the order to the kitchen, now or on a timer. After a lost answer it is safe to press again. */
export async function fireTicket(desk: OrderDesk, options: TicketFireOptions): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || !state.lease.editable || !may(state, 'act')) return;
  const { restaurant, staff } = desk.till;
  const title = posTabTitle(tab);

  await desk.whileBusy(async () => {
    try {
      const { totalAmount } = (await confirmStoredOrder(desk)).tab;
      const { priced } = desk.state.get();
      const capture = await capturePrint(desk);
      const isTest = await loadTestMode(restaurant.id);
      // The kitchen gets its ticket whether or not a paper copy can be made.
      const snapshot = options.print && 'snapshot' in capture ? capture.snapshot : null;
      const asked = { ...options, print: !!snapshot };
      const result = await desk.sendForTab(tab.id, () =>
        scheduleTicketFire(tab.id, staff.id, asked, snapshot, isTest, totalAmount),
      );
      withdraw(title);
      desk.clearOrder();
      const isUnprinted = options.print && !snapshot;
      showNotices([
        isUnprinted ? unprintedNotice(result) : firedNotice(result, state.menu?.restaurant.timezone),
      ]);
      watchForOtherTicket(tab, priced);
    } catch (error) {
      showNotices([{ ...unconfirmedNotice(error), lasting: true, key: title }]);
    }
  });
}

/** A table's tickets are voided together, from the table. */
export async function voidCurrentTab(desk: OrderDesk, reason: VoidReason): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab || isTableTicket(tab) || !may(state, 'act')) return;
  const { restaurant, staff } = desk.till;

  await desk.whileBusy(async () => {
    try {
      await desk.flushTabDraft();
      await voidPosDraftTab(restaurant.id, tab.id, staff.id, reason);
      desk.clearOrder();
      withdraw(VOID_FAILED);
    } catch (error) {
      showLargeFailure(VOID_FAILED, error);
    }
  });
}
