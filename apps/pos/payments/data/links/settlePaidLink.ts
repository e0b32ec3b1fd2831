import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { checkoutDocument } from '../../model/paymentDocuments';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { queuePaymentPrints } from '../paymentPrints';
import { loadPosPaymentLinkConfirmation } from '../posPayments';
import { removePendingLink } from './pendingLinkStore';

export function loadPaidLink(tabId: string, staffName: string, life: AbortSignal): Promise<CheckoutPayment> {
  return readWithDeadline((signal) => loadPosPaymentLinkConfirmation(tabId, staffName, signal), life);
}

async function withQueuedPrints({ tab, printSnapshot }: PendingLinkPayment, confirmed: CheckoutPayment) {
  const payment = { ...confirmed };
  try {
    payment.receiptPrint = checkoutDocument('receipt', printSnapshot, confirmed);
    // The tab may have been fired, or unfired, since its link went out.
    const wasInKitchen = confirmed.wasInKitchen ?? Boolean(tab.deferredOrderId);
    if (!wasInKitchen) payment.kitchenPrint = checkoutDocument('kitchen', printSnapshot, confirmed);
    await queuePaymentPrints(payment);
  } catch (error) {
    payment.printWarning = `Payment completed. Printing needs attention: ${errorMessage(error, 'Unknown error')}`;
  }
  return payment;
}

/**
 * Queues a paid link's receipt and ticket. Only then is its record removed, since nothing else holds what to print.
 * It is safe to repeat: a document is queued once for each payment.
 */
export async function settlePaidLink(
  pending: PendingLinkPayment,
  life: AbortSignal,
): Promise<CheckoutPayment> {
  const { restaurantId, tab, staffName } = pending;
  const confirmed = await loadPaidLink(tab.id, staffName, life);
  const payment = await withQueuedPrints(pending, confirmed);
  await removePendingLink(restaurantId, tab.id).catch((error: unknown) => {
    throw new Error(errorMessage(error, 'Paid link could not be removed from storage.'));
  });
  return payment;
}
