import { showLastingNoticeAt } from '@/app/session/data/lastingNotices';
import { backendNow } from '@/lib/backendTime';
import { noticeStore, withdrawNotices } from '@/ui/notices/showNotices';
import { getDocumentProfiles } from './printers/printerRoles';
import { isSetUpElsewhere } from './sync/printerBackup';

/** Assumed while nobody can say. */
async function hasPaper(restaurantId: string): Promise<boolean> {
  const ticket = { restaurantId, kind: 'kitchen' } as const;
  try {
    return (await getDocumentProfiles(ticket)).length > 0 || (await isSetUpElsewhere(ticket));
  } catch {
    return true;
  }
}

/**
 * For what the kitchen's display shows by itself, and its paper does not. Each stays until staff have passed it on. Where no
 * device prints tickets there is nothing to pass on.
 */
export async function tellKitchen(
  restaurantId: string,
  message: string,
  about: { order: string; trouble?: string } = { order: message },
): Promise<void> {
  if (await hasPaper(restaurantId))
    showLastingNoticeAt(restaurantId, { kind: 'info', title: 'Tell the kitchen', message, ...about });
}

/** The trouble of the news that a ticket has to wait, which is over once it is fired anew. */
export const waitOf = (tabId: string) => `wait of ${tabId}`;

/** Guests who were moved to a wrong table are moved again at once. Later, there may be paper of that table too. */
const PUT_RIGHT_WITHIN_MS = 60_000;

/**
 * The next party at the old table gets tickets of that name too. A move that puts another right takes its news back, and
 * has some of its own unless the dishes are where they were.
 */
export async function tellOfMovedPaper(
  restaurantId: string,
  movedId: string,
  from: string,
  to: string,
): Promise<void> {
  const since = backendNow() - PUT_RIGHT_WITHIN_MS;
  const mistake = noticeStore.get().find(({ order, raisedAt = 0 }) => order === movedId && raisedAt > since);
  const printed = mistake?.trouble ?? from;
  if (printed === to) return withdrawNotices([to], movedId);
  const message = `Dishes for ${to} are on paper tickets that still say ${printed}.`;
  await tellKitchen(restaurantId, message, { order: movedId, trouble: printed });
}
