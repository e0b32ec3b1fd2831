/*
 * Turns a paid link into queued prints, then forgets its stored record. The confirmation names the
 * order, the kitchen feed supplies that order for the snapshot, and the documents are built from
 * both. A failed load rejects and leaves the record in place, so the whole sequence can run again.
 * A failure to build or queue a document only comes back as a warning on the payment.
 */
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { kdsRequest } from '@/kitchen/data/kdsRequest';
import { findRow } from '@/kitchen/model/feedUpdates';
import { errorMessage } from '@/lib/errors';
import { problemSentence } from '@/lib/posErrorMessages';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { paidLinkSnapshot } from '../../model/paidLinkSnapshot';
import { checkoutDocument } from '../../model/paymentDocuments';
import type { IssuedLink } from '../../model/pendingLinkPayment';
import { queuePaymentPrints } from '../paymentPrints';
import { loadPosPaymentLinkConfirmation } from '../posPayments';
import { removePendingLink } from './pendingLinkStore';

async function loadPaidLink(
  { restaurantId, tab, staffName, printSnapshot }: IssuedLink,
  signal: AbortSignal,
) {
  // These requests can't run side by side, because the feed is asked for the order id that the
  // confirmation brings.
  const confirmed = await loadPosPaymentLinkConfirmation(tab.id, staffName, signal);
  const query = { ids: [confirmed.orderId] };
  const feed = await kdsRequest(restaurantId, printSnapshot.isTest, signal, undefined, query);
  const order = findRow(feed, confirmed.orderId);
  // When the feed lacks the order, the snapshot stored with the link is printed as it is.
  return { confirmed, snapshot: order ? paidLinkSnapshot(printSnapshot, order, feed) : printSnapshot };
}

async function withQueuedPrints(
  { tab }: IssuedLink,
  snapshot: OrderPrintSnapshot,
  confirmed: CheckoutPayment,
) {
  const payment = { ...confirmed };
  try {
    payment.receiptPrint = checkoutDocument('receipt', snapshot, confirmed);
    // The tab may have been fired, or unfired, since its link went out.
    const wasInKitchen = confirmed.wasInKitchen ?? Boolean(tab.deferredOrderId);
    // The confirmation's answer wins even when it is false: with false and a deferred order id,
    // the kitchen ticket still prints. The id counts only when the confirmation says nothing.
    if (!wasInKitchen) payment.kitchenPrint = checkoutDocument('kitchen', snapshot, confirmed);
    await queuePaymentPrints(payment);
  } catch (error) {
    payment.printWarning = `Payment completed. Printing needs attention: ${problemSentence(error, 'Unknown error')}`;
  }
  return payment;
}

/** Loads a paid link's payment and queues its prints. It is safe to repeat: a document is queued once for each payment. */
export async function printPaidLink(link: IssuedLink, life: AbortSignal): Promise<CheckoutPayment> {
  const { confirmed, snapshot } = await readWithDeadline((signal) => loadPaidLink(link, signal), life);
  return withQueuedPrints(link, snapshot, confirmed);
}

/** The record goes last, since nothing else says that this device owes the prints. */
export async function settlePaidLink(link: IssuedLink, life: AbortSignal): Promise<CheckoutPayment> {
  const payment = await printPaidLink(link, life);
  // A failed removal rejects although the prints are already queued.
  await removePendingLink(link.restaurantId, link.tab.id).catch((error: unknown) => {
    throw new Error(errorMessage(error, 'Paid link could not be removed from storage.'));
  });
  return payment;
}
