import { READS_IN_A_ROW_MS, readWithDeadline } from '@/backend/readWithDeadline';
import { text, wholeNumber } from '@/lib/looseValues';
import { counterPaymentOf, isUnpaid } from '@/tabs/model/placedOrder';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { loadTabOutcome } from '../placedOrders';
import { readLinkMarks } from './watchLinkStatus';

/** The ways in which a tab can end without its link. */
export type LinkEnding = 'paid at the counter' | 'cancelled';

/** Still to be paid, as a draft or as the order that any register has made of it since. */
type DueLink = { state: 'due'; amountMinor: number | null; orderId?: string };

type LinkOutcome = DueLink | { state: 'paid' } | { state: LinkEnding };

async function outcomeOf(
  { restaurantId, tab }: PendingLinkPayment,
  signal: AbortSignal,
): Promise<LinkOutcome> {
  const outcome = await loadTabOutcome(restaurantId, tab.id, signal);
  if (outcome.state === 'cancelled') return outcome;
  if (outcome.state === 'draft') return { state: 'due', amountMinor: wholeNumber(outcome.tab.total_amount) };
  const { order } = outcome;
  const orderId = text(order.id);
  if (isUnpaid(order))
    return { state: 'due', amountMinor: wholeNumber(order.customer_total_amount), orderId };
  if ((await readLinkMarks(tab.id, signal)).paid) return { state: 'paid' };
  // A payment that was made online may be this link's, and not marked on it yet.
  return counterPaymentOf(order)
    ? { state: 'paid at the counter' }
    : { state: 'due', amountMinor: null, orderId };
}

/** Whether a link can still be paid. Its own marks say nothing of what happened to its tab at a register. */
export const loadLinkOutcome = (link: PendingLinkPayment, life: AbortSignal) =>
  readWithDeadline((signal) => outcomeOf(link, signal), life, READS_IN_A_ROW_MS);
