import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { kdsRequest } from '@/kitchen/data/kdsRequest';
import { objects, text } from '@/lib/looseValues';
import { loadOrderLookups, storedOrders } from '@/printing/data/orders/storedOrders';
import { onlineOrderDocument, onlineOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import type { TableCheckoutBill } from './tableCheckout';

/** Staff may have waited out the first already. */
const SECOND_READ_MS = 5_000;

async function loadStoredOrders(restaurantId: string, ids: string[], signal: AbortSignal) {
  const orders = objects(await answerOf(storedOrders(restaurantId).in('id', ids).order('placed_at'), signal));
  return { orders, ...(await loadOrderLookups(restaurantId, orders, signal)) };
}

/** The orders from the kitchen's feed or, while that is down, from their tables, each ready to be made into a document. */
export async function loadPrintableOrders(
  { restaurant, staff, entries, isTest }: TableCheckoutBill,
  ids: string[],
) {
  const feed = await readWithDeadline((signal) =>
    kdsRequest(restaurant.id, entries[0]?.isTest ?? isTest, signal, undefined, { ids }),
  ).catch(() =>
    readWithDeadline((signal) => loadStoredOrders(restaurant.id, ids, signal), undefined, SECOND_READ_MS),
  );
  const issuer = { staffName: staff.fullName, merchantAddress: restaurant.address };
  return feed.orders.map((order) => ({
    id: text(order.id),
    snapshot: () => onlineOrderSnapshot(order, feed, issuer),
    document: (kind: DocumentKind, transactionId: string) =>
      onlineOrderDocument(order, feed, { ...issuer, kind, transactionId }),
  }));
}
