import { pendingLinkStore } from './pendingLinkStore';
import { linkSentAt } from './watchLinkStatus';

/** Whether a guest holds the tab's link, from whichever till, and this one has not given it up since. */
export async function isLinkOut(restaurantId: string, tabId: string, sentSince = 0): Promise<boolean> {
  const [sentAt, links] = await Promise.all([linkSentAt(tabId), pendingLinkStore.list(restaurantId)]);
  return sentAt > sentSince && !links.some(({ tab, givenUp }) => givenUp && tab.id === tabId);
}
