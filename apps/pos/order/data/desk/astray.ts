import type { StaffMember } from '@/app/session/model/register';
import { hasOtherParty, isTableTicket, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import type { Astray, DeskState, Place } from './deskState';

// When staff may take the order on the screen for another one, and what they then read before it takes their next dish.

export const notOpened = (title: string): Astray => ({ reason: `${title} did not open.` });

/** The order that was missed has come up after all. */
export const hasOpened = (astray: Astray | null, shown: Tab): boolean =>
  astray?.reason === notOpened(posTabTitle(shown)).reason;

/** It has taken the place of what they left here, if only of an empty screen. */
export const openedLate = (title: string): Astray => ({ reason: `${title} has opened meanwhile.` });

/** It has come up at an unlock, though the screen was empty before that. */
export const stillOpen = (title: string): Astray => ({
  reason: `${title} is still open.`,
  formerTitle: title,
});

/** Somebody else, who has unlocked the till since, may expect the order that they had left here themselves. */
export const leftBy = (server: StaffMember, title: string): Astray => ({
  reason: `${server.fullName} was here last, at ${title}.`,
  formerTitle: title,
  server,
});

/** Should nothing more come of the order that they have chosen. */
export const astrayIfStopped = ({ comingOrder, astray }: DeskState): Astray | null =>
  comingOrder?.title ? notOpened(comingOrder.title) : astray;

/**
 * Once the order that they had chosen has ended elsewhere, and `next` has taken its place. Where none has, the next dish of a
 * takeaway rightly opens a new one, but a table's must not.
 */
export function astrayAfter(
  { astray, unaskedTabId }: Pick<DeskState, 'astray' | 'unaskedTabId'>,
  left: Tab,
  next: Tab | null,
  ending = 'is no longer open',
): Astray | null {
  // Whoever unlocks the till next may be the one who was at it.
  const wasChosen = unaskedTabId !== left.id || astray?.server !== undefined;
  const isAstray = wasChosen && (next !== null || isTableTicket(left));
  const earlier = astray?.formerTitle === undefined ? astray : null;
  return earlier ?? (isAstray ? { reason: `${posTabTitle(left)} ${ending}.` } : null);
}

/** Once the table's ticket, which was `left` until now, is at another party's table. */
export function astrayAfterMove(
  { order, astray }: Pick<DeskState, 'order' | 'astray'>,
  left: Tab | null,
): Astray | null {
  const { tab } = order;
  const isTicket = left !== null && tab?.id === left.id && isTableTicket(left) && isTableTicket(tab);
  if (!isTicket || posTabTitle(tab) === posTabTitle(left)) return astray;
  const title = posTabTitle(tab);
  if (astray?.server) return leftBy(astray.server, title);
  const formerTitle = astray?.formerTitle ?? (hasOtherParty(left, tab) ? posTabTitle(left) : null);
  if (formerTitle === null) return astray;
  return title === formerTitle ? null : { reason: `${formerTitle} is now ${title}.`, formerTitle };
}

/** For staff who come back to the till after a colleague, and go on with what is on the screen now. */
export function astrayOnReturn({ tab, astray }: Place, order: DeskState['order']): Astray | null {
  const { tab: shown } = order;
  if (shown && hasOpened(astray, shown)) return null;
  if (tab && shown?.id === tab.id) return astrayAfterMove({ order, astray }, tab);
  if (tab) return astrayAfter({ astray, unaskedTabId: null }, tab, shown, 'is no longer on this screen');
  const isOfAnother =
    astray?.formerTitle !== undefined && astray.formerTitle !== (shown && posTabTitle(shown));
  return isOfAnother ? null : astray;
}
