import type { Unsubscribe } from '@/lib/listeners';
import { posTabTitle } from '@/order/model/tabTitles';
import type { IssuedLink } from '../../model/pendingLinkPayment';
import { createOwedPrints, type Owed, type Settlement } from '../owedPrints';
import { announceLatePayment } from '../paymentNotices';
import { loadLinkOutcome } from './linkOutcome';
import { loadPaidLink } from './paidLink';
import { isStoredLink, UNREADABLE_LINKS } from './pendingLinkStore';
import { linkSentAt } from './watchLinkStatus';

// When staff choose another method, the customer still holds a link that can be paid. So it is followed, unseen, for
// as long as its tab has anything to pay. A paid link whose prints could not be queued waits here too.

type GivenUpLink = IssuedLink &
  Owed & {
    /** By the backend's time. Earlier versions did not note it. */
    givenUpAt?: number;
  };

export const givenUpLinks = createOwedPrints<GivenUpLink>({
  keyPrefix: 'korvel.given-up-links.v1',
  idOf: ({ tab }) => tab.id,
  isValid: isStoredLink,
  unreadable: UNREADABLE_LINKS,
});

async function ask(link: IssuedLink, life: AbortSignal): Promise<Settlement | null> {
  const { state } = await loadLinkOutcome(link, life);
  if (state !== 'paid') return state === 'due' ? null : {};
  const { payment, print } = await loadPaidLink(link, life);
  // Staff may have taken cash or a card for it in the same moment.
  const news = `Order ${payment.orderNumber} (${posTabTitle(link.tab)}) was paid by its link and is in the kitchen. If it was paid twice, refund one payment.`;
  return { print, tell: (problem) => announceLatePayment(news, problem, link.tab.id) };
}

/** Whether a guest holds the tab's link, from whichever till, and this one has not given it up since. */
export async function isLinkOut(restaurantId: string, tabId: string, sentSince = 0): Promise<boolean> {
  const [sentAt, givenUp] = await Promise.all([linkSentAt(tabId), givenUpLinks.list(restaurantId)]);
  const own = givenUp.find(({ tab }) => tab.id === tabId);
  return sentAt > Math.max(sentSince, own ? (own.givenUpAt ?? Infinity) : 0);
}

export const watchGivenUpLinks = (restaurantId: string): Unsubscribe => givenUpLinks.watch(restaurantId, ask);
