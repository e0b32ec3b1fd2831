import { READS_IN_A_ROW_MS, readWithDeadline } from '@/backend/readWithDeadline';
import { atCurrentTable } from '@/printing/data/atCurrentTable';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { withDocuments } from '../../model/paymentDocuments';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { queuePaymentPrints } from '../paymentPrints';
import { boughtSnapshot } from '../placedOrders';
import { loadPosPaymentLinkConfirmation } from '../posPayments';

async function readPaidLink(link: PendingLinkPayment, signal: AbortSignal) {
  const { tab, staffName } = link;
  const confirmed = await loadPosPaymentLinkConfirmation(tab.id, staffName, signal);
  const snapshot = await atCurrentTable(
    await boughtSnapshot(link.printSnapshot, confirmed.orderId, signal),
    signal,
  );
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
