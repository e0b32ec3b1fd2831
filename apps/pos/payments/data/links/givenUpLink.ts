import { posTabTitle } from '@/tabs/model/tabTitles';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import type { Settlement } from '../owedPrints';
import { announceLatePayment } from '../paymentNotices';
import { loadLinkOutcome } from './linkOutcome';
import { loadPaidLink } from './paidLink';

/** Its customer may pay a link after staff have gone on to another method. It is followed until its tab is settled. */
export async function settleGivenUpLink(
  link: PendingLinkPayment,
  life: AbortSignal,
): Promise<Settlement | null> {
  const { state } = await loadLinkOutcome(link, life);
  if (state !== 'paid') return state === 'due' ? null : {};
  const { payment, print } = await loadPaidLink(link, life);
  // Staff may have charged a card for it in the same moment.
  const news = `Order ${payment.orderNumber} (${posTabTitle(link.tab)}) was paid by its link and is in the kitchen. If it was paid twice, refund one payment.`;
  return { print, tell: (problem) => announceLatePayment(news, problem, [link.tab.id]) };
}
