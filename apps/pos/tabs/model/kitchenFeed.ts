import type { LooseRecord } from '@/lib/looseValues';

/**
 * A row of `orders` with `order_items` and `payment_transactions` embedded. Every field may be missing or of
 * another type, so rows are read through `looseValues`. The app adds two marks of its own: `kds_pending` while
 * actions on the order are queued, and `kds_needs_details` while its items may be stale.
 */
export type KitchenOrderRow = LooseRecord;

export type FeedVariation = { id: string; title: string; variation_group_id?: string };

export type KitchenFeed = {
  orders: KitchenOrderRow[];
  /** The variation options that the orders' items name, and their groups. */
  variations: FeedVariation[];
  groups: { id: string; title: string }[];
  restaurant?: { name?: string; friendly_id?: string; timezone?: string; operating_hours?: unknown } | null;
};
