import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { indexById } from '@/lib/collections';
import { type LooseRecord, object } from '@/lib/looseValues';
import type { FeedVariation } from '@/tabs/model/kitchenFeed';
import type { FeedLookups } from '../../model/documents/onlineOrderItems';

// Orders as the backend's tables hold them, for printing without the web API.

const MAX_DEPTH = 24;

const select = (table: string, columns: string) => getSupabaseClient().from(table).select(columns);

/** A location's orders, each with its items and payments, for the caller to narrow down. */
export const storedOrders = (restaurantId: string) =>
  select('orders', '*,order_items(*),payment_transactions(*)').eq('restaurant_id', restaurantId);

function variationIdsIn(value: unknown, depth = 0): string[] {
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return [];
  return Object.entries(value).flatMap(([key, entry]) =>
    key === 'variationId' && typeof entry === 'string' ? [entry] : variationIdsIn(entry, depth + 1),
  );
}

async function readByIds<Row>(table: string, columns: string, ids: string[], signal: AbortSignal) {
  if (ids.length === 0) return [];
  return (await answerOf(select(table, columns).in('id', [...new Set(ids)]), signal)) as Row[];
}

/** The options that the orders' items name. An item's own version of one takes the place of the shared one. */
export async function loadReceiptVariations(
  orders: LooseRecord[],
  signal: AbortSignal,
): Promise<FeedVariation[]> {
  const ids = orders.flatMap((order) => variationIdsIn(order.order_items));
  const reads = ['variations', 'item_variations'].map((table) =>
    readByIds<FeedVariation>(table, 'id,title,variation_group_id', ids, signal),
  );
  return [...indexById((await Promise.all(reads)).flat()).values()];
}

export function loadVariationGroups(variations: FeedVariation[], signal: AbortSignal) {
  const ids = variations.flatMap(({ variation_group_id }) => variation_group_id ?? []);
  return readByIds<{ id: string; title: string }>('variation_groups', 'id,title', ids, signal);
}

export async function loadPrintedLocation(restaurantId: string, signal: AbortSignal) {
  const location = select('restaurants', 'name,timezone,friendly_id,operating_hours').eq('id', restaurantId);
  return object(await answerOf(location.single(), signal));
}

/** What the kitchen's feed would say about these orders. */
export async function loadOrderLookups(
  restaurantId: string,
  orders: LooseRecord[],
  signal: AbortSignal,
): Promise<FeedLookups> {
  const [restaurant, variations] = await Promise.all([
    loadPrintedLocation(restaurantId, signal),
    loadReceiptVariations(orders, signal),
  ]);
  return { restaurant, variations, groups: await loadVariationGroups(variations, signal) };
}
