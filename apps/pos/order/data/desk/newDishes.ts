import { readWithDeadline } from '@/backend/readWithDeadline';
import { menuItemRow } from '@/menu/model/menuViews';
import { refreshData } from '@/session/data/dataRefresh';
import type { DeskFacts, DeskState } from './deskState';

/** A menu is several reads in a row. On a slow line each takes seconds. */
export const MENU_PATIENCE_MS = 15_000;

/** Dishes for which the menu has been read again. One that it still lacks has been deleted. */
const soughtDishes = new Set<string>();

/** Another till has sold what this one's menu lacks, and here it would be charged without its tax. */
export const hasNewDish = ({ menu, order }: DeskFacts): boolean =>
  menu !== null && order.lines.some(({ itemId }) => !menuItemRow(menu, itemId) && !soughtDishes.has(itemId));

/** Nothing that is ordered is saved meanwhile. After that it is, whether or not the menu could be read. */
export async function seekNewDishes(
  restaurantId: string,
  ordered: () => DeskState,
  signal: AbortSignal,
): Promise<void> {
  const refresh = () => refreshData(restaurantId, 'menu');
  await readWithDeadline(refresh, signal, MENU_PATIENCE_MS).catch(() => undefined);
  // Staff have left the order, and it asks again once they are back.
  if (signal.aborted) return;
  for (const { itemId } of ordered().order.lines) soughtDishes.add(itemId);
}
