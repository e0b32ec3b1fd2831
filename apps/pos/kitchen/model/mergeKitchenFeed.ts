import { reuseJsonSnapshot, sameJson } from '@/lib/json';
import type { KitchenFeed, KitchenOrderRow } from '@/tabs/model/kitchenFeed';

/**
 * Takes in a fresh feed so that whatever did not change keeps its identity, the feed itself included. Rows with
 * queued actions (all that are marked, unless `pendingIds` narrows them) and rows of a later revision stay.
 */
export function mergeKitchenFeed(
  previous: KitchenFeed | null | undefined,
  next: KitchenFeed,
  pendingIds?: ReadonlySet<string>,
): KitchenFeed {
  if (!previous) return next;
  const isPending = (row: KitchenOrderRow) =>
    row.kds_pending === true && (!pendingIds || pendingIds.has(String(row.id)));
  const candidates = new Map(
    previous.orders.filter((row) => row.kds_pending !== true || isPending(row)).map((row) => [row.id, row]),
  );

  const orders = next.orders.map((row) => {
    const known = candidates.get(row.id);
    const stays =
      known &&
      (isPending(known) || Number(known.kds_revision) > Number(row.kds_revision) || sameJson(known, row));
    return stays ? known : row;
  });
  const listed = new Set(next.orders.map((row) => row.id));
  orders.push(...previous.orders.filter((row) => isPending(row) && !listed.has(row.id)));

  const variations = reuseJsonSnapshot(previous.variations, next.variations);
  const groups = reuseJsonSnapshot(previous.groups, next.groups);
  const restaurant = reuseJsonSnapshot(previous.restaurant, next.restaurant);
  const unchanged =
    variations === previous.variations &&
    groups === previous.groups &&
    restaurant === previous.restaurant &&
    orders.length === previous.orders.length &&
    orders.every((row, index) => row === previous.orders[index]);
  return unchanged ? previous : { ...next, orders, variations, groups, restaurant };
}
