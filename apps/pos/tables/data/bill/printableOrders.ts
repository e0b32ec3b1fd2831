import { readWithDeadline } from '@/backend/readWithDeadline';
import { kdsRequest } from '@/kitchen/data/kdsRequest';
import { text } from '@/lib/looseValues';
import { onlineOrderDocument, storedOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import type { TableCheckoutBill } from './tableCheckout';

/** The orders from the kitchen's feed, each ready to be made into a document. */
export async function loadPrintableOrders(
  { restaurant, staff, entries, isTest }: TableCheckoutBill,
  ids: string[],
) {
  const feed = await readWithDeadline((signal) =>
    kdsRequest(restaurant.id, entries[0]?.isTest ?? isTest, signal, undefined, { ids }),
  );
  const issuer = { staffName: staff.fullName, merchantAddress: restaurant.address };
  return feed.orders.map((order) => ({
    id: text(order.id),
    snapshot: () => storedOrderSnapshot(order, feed, issuer),
    document: (kind: DocumentKind, transactionId: string, mayBeSecondTicket = false) =>
      onlineOrderDocument(order, feed, { ...issuer, kind, transactionId, mayBeSecondTicket }),
  }));
}
