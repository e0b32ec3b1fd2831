import { READS_IN_A_ROW_MS, readWithDeadline } from '@/backend/readWithDeadline';
import { isConnectionError } from '@/lib/posErrorMessages';
import { atCurrentTable } from '@/printing/data/atCurrentTable';
import { loadOrderLookups } from '@/printing/data/orders/storedOrders';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { withDocuments } from '../../model/paymentDocuments';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { placedOrderSnapshot } from '../../model/placedOrderSnapshot';
import { queuePaymentPrints } from '../paymentPrints';
import { loadOrderOutcome } from '../placedOrders';
import { loadPosPaymentLinkConfirmation } from '../posPayments';

/** What the customer bought. A dropped connection is worth another try; else the link's own snapshot has to do. */
async function boughtSnapshot(
  { restaurantId, printSnapshot }: PendingLinkPayment,
  orderId: string,
  signal: AbortSignal,
) {
  try {
    const outcome = await loadOrderOutcome(restaurantId, orderId, signal);
    if (outcome.state !== 'placed') return printSnapshot;
    const lookups = await loadOrderLookups(restaurantId, [outcome.order], signal);
    return placedOrderSnapshot(printSnapshot, outcome.order, lookups);
  } catch (error) {
    if (isConnectionError(error)) throw error;
    return printSnapshot;
  }
}

async function readPaidLink(link: PendingLinkPayment, signal: AbortSignal) {
  const { tab, staffName } = link;
  const confirmed = await loadPosPaymentLinkConfirmation(tab.id, staffName, signal);
  const snapshot = await atCurrentTable(await boughtSnapshot(link, confirmed.orderId, signal), signal);
  // One that was taken back from the kitchen has become another order with its payment.
  const wasInKitchen = tab.deferredOrderId === confirmed.orderId;
  const payment: CheckoutPayment = { ...confirmed };

  async function print() {
    await queuePaymentPrints(Object.assign(payment, withDocuments(confirmed, snapshot, !wasInKitchen)));
  }
  return { payment, print };
}

/** Loads a paid link's payment. `print` adds its documents to that, and queues them. */
export const loadPaidLink = (link: PendingLinkPayment, life: AbortSignal) =>
  readWithDeadline((signal) => readPaidLink(link, signal), life, READS_IN_A_ROW_MS);
