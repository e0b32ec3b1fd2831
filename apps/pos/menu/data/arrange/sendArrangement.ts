import { withDeadline } from '@/lib/withDeadline';
import {
  type Arrangement,
  arrangedItems,
  categoryOrderOf,
  withSavedArrangement,
} from '../../model/arrange/arrangement';
import { configurableItemsOf } from '../../model/buildConfigurableItems';
import type { MenuSnapshot } from '../../model/menuSnapshot';
import { getItemViews } from '../../model/menuViews';
import { reorderPosCategoryItems, updatePosItemColors } from '../posItemAdmin';

const SAVE_LIMIT_MS = 20_000;

/** Saves the order and the colours, which all devices share. Answers the same change for the menu in use. */
export async function sendArrangement(arrangement: Arrangement, snapshot: MenuSnapshot) {
  const { categoryId } = arrangement;
  const items = arrangedItems(arrangement, getItemViews(snapshot, categoryId, configurableItemsOf(snapshot)));
  const order = categoryOrderOf(
    snapshot,
    categoryId,
    items.map(({ id }) => id),
  );
  const colorRows = items.map(({ id, colorHex, darkBevel, lightBevel }) => ({
    id,
    colorHex,
    darkBevel,
    lightBevel,
  }));

  const calls = new AbortController();
  const timedOut = () =>
    new Error('The server did not confirm the save within 20 seconds. Check your connection and retry.');
  await withDeadline(
    () =>
      Promise.all([
        updatePosItemColors(snapshot.restaurant.id, colorRows, calls.signal),
        reorderPosCategoryItems(categoryId, order, calls.signal),
      ]),
    { limitMs: SAVE_LIMIT_MS, timedOut, cancelled: timedOut },
  ).catch((error: unknown) => {
    calls.abort();
    throw error;
  });
  return (current: MenuSnapshot) => withSavedArrangement(current, categoryId, order, colorRows);
}
