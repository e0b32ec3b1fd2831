import { problemSentence } from '@/lib/posErrorMessages';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { openCashDrawersForCharge } from '@/printing/data/printers/openCashDrawer';
import { ticketTitle } from '@/printing/model/documents/orderLabels';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { showNotices } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printingWarning } from '../model/paymentDocuments';
import { forgetCheckout } from './checkouts/checkoutRecords';

export function showPrintWarning(message: string): void {
  showNotices([{ kind: 'error', size: 'large', title: 'Receipt', message }]);
}

/** For a payment that staff had no reason to think was made. */
export function announceLatePayment(snapshot: OrderPrintSnapshot, { orderNumber }: CheckoutPayment): void {
  const message = `Order ${orderNumber} (${ticketTitle(snapshot)}) is paid and in the kitchen. Do not charge it again.`;
  showNotices([{ kind: 'success', size: 'large', title: 'Payment went through', message }]);
}

const warnOfProblem = (problem: unknown) => showPrintWarning(printingWarning(problem));

/**
 * Stores a payment's receipt and ticket for printing, and fails with the first problem once both have been tried.
 * A printer that fails later raises a warning of its own.
 */
export async function queuePaymentPrints({ receiptPrint, kitchenPrint }: CheckoutPayment): Promise<void> {
  const documents = [receiptPrint, kitchenPrint].filter((document) => document !== undefined);
  const outcomes = await Promise.allSettled(
    documents.map((each) => preparePaymentPrint(each, warnOfProblem)),
  );
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failure) throw failure.reason;
  if (kitchenPrint?.checkout) await forgetCheckout(kitchenPrint.checkout.order);
}

/** Lets the confirmation paint first. Tied to no screen, so a lock in between does not cost the kitchen its ticket. */
export function printAfterPaint(payment: CheckoutPayment): void {
  requestAnimationFrame(() => requestAnimationFrame(() => queuePaymentPrints(payment).catch(warnOfProblem)));
}

export function kickCashDrawers(restaurantId: string): void {
  openCashDrawersForCharge(restaurantId).catch((error: unknown) => {
    const reason = problemSentence(error, 'Drawer unavailable.');
    const message = `${reason} Check the drawer before using Test & diagnostics → Cash drawer.`;
    showNotices([{ kind: 'error', size: 'large', title: 'Cash drawer', message }]);
  });
}
