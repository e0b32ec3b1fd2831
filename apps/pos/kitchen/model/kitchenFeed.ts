import { sameJson } from '@/lib/json';
import { type LooseRecord, object, objects } from '@/lib/looseValues';
import { isFullyRefunded } from '@/printing/model/documents/onlineOrderPayment';

const ORDER_COLUMNS = [
  'id',
  'is_test',
  'status',
  'payment_status',
  'fulfillment_type',
  'fulfillment_snapshot',
  'customer_snapshot',
  'order_number',
  'daily_order_number',
  'session_ticket_number',
  'pos_tab_id',
  'table_session_id',
  'placed_at',
  'scheduled_for',
  'updated_at',
  'note',
  'currency',
  'kds_revision',
  'kds_completed_at',
  'kds_summary',
  // The app's own marks: while actions on the order are queued, while its items may be stale, and once its guests have
  // all their money back.
  'kds_pending',
  'kds_needs_details',
  'kds_refunded',
] as const;
const ITEM_COLUMNS = [
  'id',
  'source_item_id',
  'position',
  'title_snapshot',
  'quantity',
  'total_minor',
  'kds_status',
] as const;
const CONFIGURATION_FIELDS = [
  'expedited',
  'prepTimeMinutes',
  'variations',
  'modifiers',
  'tweaks',
  'note',
] as const;

/**
 * What the display reads of a row of `orders` with its `order_items`. Every field may be missing or of another type,
 * so rows are read through `looseValues`.
 */
export type KitchenOrderRow = { [Column in (typeof ORDER_COLUMNS)[number] | 'order_items']?: unknown };

export type FeedVariation = { id: string; title: string; variation_group_id?: string };

export type KitchenFeed = {
  /** Complete rows in an answer; on the display, what `kitchenRow` keeps of them. */
  orders: KitchenOrderRow[];
  /** The variation options that the orders' items name, and their groups. */
  variations: FeedVariation[];
  groups: { id: string; title: string }[];
  restaurant?: { name?: string; friendly_id?: string; timezone?: string; operating_hours?: unknown } | null;
};

function pick<Field extends string>(record: LooseRecord, fields: readonly Field[]) {
  const picked: { [Each in Field]?: unknown } = {};
  for (const field of fields) {
    const value = record[field];
    // An empty list reads like a missing one.
    if (value !== undefined && !(Array.isArray(value) && value.length === 0)) picked[field] = value;
  }
  return picked;
}

/** A day's tickets stay in memory. So the display keeps no columns that only printing and the books read. */
export function kitchenRow(row: LooseRecord): KitchenOrderRow {
  const order = pick(row, ORDER_COLUMNS);
  // A change event carries none.
  if (!row.order_items) return order;
  const items = objects(row.order_items).map((item) => ({
    ...pick(item, ITEM_COLUMNS),
    configuration_snapshot: pick(object(item.configuration_snapshot), CONFIGURATION_FIELDS),
  }));
  const payments = objects(row.payment_transactions).filter(
    ({ captured_amount }) => Number(captured_amount) > 0,
  );
  const isRefunded = payments.length > 0 && payments.every(isFullyRefunded);
  return { ...order, order_items: items, ...(isRefunded && { kds_refunded: true }) };
}

const unlessChanged = <Value>(previous: Value, next: Value) => (sameJson(previous, next) ? previous : next);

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

  const variations = unlessChanged(previous.variations, next.variations);
  const groups = unlessChanged(previous.groups, next.groups);
  const restaurant = unlessChanged(previous.restaurant, next.restaurant);
  const unchanged =
    variations === previous.variations &&
    groups === previous.groups &&
    restaurant === previous.restaurant &&
    orders.length === previous.orders.length &&
    orders.every((row, index) => row === previous.orders[index]);
  return unchanged ? previous : { ...next, orders, variations, groups, restaurant };
}
