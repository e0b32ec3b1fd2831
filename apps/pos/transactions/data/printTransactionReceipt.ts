import { getSupabaseClient } from '@/app/backend/client';
import { answerOf } from '@/app/backend/rpc';
import type { Restaurant } from '@/app/session/model/account';
import type { FeedVariation } from '@/kitchen/model/kitchenFeed';
import { indexById } from '@/lib/collections';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import { storefrontLogoUrl } from '@/printing/data/orders/storefrontLogo';
import { printTransactionCopy } from '@/printing/data/printDocuments';
import { onlineOrderDocument } from '@/printing/model/documents/onlineOrderDocument';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import type { PosTransaction } from '../model/transaction';

const DEADLINE_MS = 15_000;
const MAX_DEPTH = 24;

const select = (table: string, columns: string) => getSupabaseClient().from(table).select(columns);

const failWith = (message: string) => () => Promise.reject(new Error(message));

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

/** An item's own version of an option takes the place of the shared one. */
async function loadReceiptVariations(ids: string[], signal: AbortSignal): Promise<FeedVariation[]> {
  const reads = ['variations', 'item_variations'].map((table) =>
    readByIds<FeedVariation>(table, 'id,title,variation_group_id', ids, signal),
  );
  const found = await Promise.all(reads).catch(failWith('Receipt options could not be loaded.'));
  return [...indexById(found.flat()).values()];
}

function loadGroups(variations: FeedVariation[], signal: AbortSignal) {
  const ids = variations.flatMap(({ variation_group_id }) => variation_group_id ?? []);
  return readByIds<{ id: string; title: string }>('variation_groups', 'id,title', ids, signal).catch(
    failWith('Receipt option groups could not be loaded.'),
  );
}

async function closingStaffName(order: LooseRecord, signal: AbortSignal): Promise<string> {
  if (!order.pos_tab_id) return '';
  const tab = select('pos_tabs', 'closed_by_staff_id')
    .eq('restaurant_id', order.restaurant_id)
    .eq('id', order.pos_tab_id);
  const staffId = object(await answerOf(tab.maybeSingle(), signal)).closed_by_staff_id;
  if (!staffId) return '';
  const staff = select('staff', 'first_name,last_name').eq('id', staffId);
  const { first_name, last_name } = object(await answerOf(staff.maybeSingle(), signal));
  return [first_name, last_name].map(text).filter(Boolean).join(' ');
}

function readOrder(restaurantId: string, row: PosTransaction, signal: AbortSignal) {
  const order = select('orders', '*,order_items(*),payment_transactions(*)')
    .eq('restaurant_id', restaurantId)
    .eq('id', row.order.id)
    .eq('is_test', row.isTest);
  const location = select('restaurants', 'name,timezone,friendly_id').eq('id', restaurantId);
  return Promise.all([
    answerOf(order.single(), signal).then(object),
    answerOf(location.single(), signal).then(object),
    // A copy is worth printing without its logo.
    storefrontLogoUrl(restaurantId, signal).catch(() => null),
  ]).catch(failWith('The original order could not be loaded for printing.'));
}

async function documentOf(
  restaurant: Restaurant,
  row: PosTransaction,
  kind: DocumentKind,
  signal: AbortSignal,
) {
  const [order, location, logoUrl] = await readOrder(restaurant.id, row, signal);
  if (!objects(order.payment_transactions).some(({ id }) => id === row.id)) {
    throw new Error('This transaction does not belong to the order.');
  }
  const variations = await loadReceiptVariations(variationIdsIn(order.order_items), signal);
  const groups = await loadGroups(variations, signal);
  const staffName = await closingStaffName(order, signal).catch(() => '');
  return onlineOrderDocument(
    order,
    { restaurant: location, variations, groups },
    {
      kind,
      transactionId: row.id,
      staffName,
      merchantAddress: restaurant.address,
      logoUrl: logoUrl ?? undefined,
    },
  );
}

/** Reprints a payment's customer copy or kitchen ticket, from its order as the backend now holds it. */
export async function printTransactionReceipt(
  restaurant: Restaurant,
  row: PosTransaction,
  kind: DocumentKind,
) {
  // The deadline only cancels reads, so that a slow logo or name is dropped and the copy still prints.
  const reads = new AbortController();
  const deadline = setTimeout(() => reads.abort(), DEADLINE_MS);
  const document = await documentOf(restaurant, row, kind, reads.signal).finally(() =>
    clearTimeout(deadline),
  );
  return printTransactionCopy(document);
}
