import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { problemSentence } from '@/lib/posErrorMessages';
import { afterPaint } from '@/platform/afterPaint';
import { isAppActive } from '@/platform/appState';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { openCashDrawersForCharge } from '@/printing/data/printers/openCashDrawer';
import type { PrintNotify } from '@/printing/data/sender/backgroundNotices';
import { hasFiredTicket } from '@/printing/data/ticketPrintOutbox';
import { kitchenDedupKey } from '@/printing/model/documents/orderDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { showLastingNotice, showNotices, withdrawNotices } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printingWarning } from '../model/paymentDocuments';

/** The trouble of notices that go once no stored print is in trouble any more. */
export const CHECKOUT_PRINTING = 'Checkout printing';

export const CHECKOUT_STOPPED = 'Checkout stopped';

export function showPrintWarning(message: string): void {
  showNotices([{ kind: 'error', size: 'large', title: 'Receipt', message }]);
}

const warnOfProblem = (problem: unknown) => showPrintWarning(printingWarning(problem));

/** For staff who may be about to take money for it. */
export function announceStoppedCheckout(message: string): void {
  showNotices([{ kind: 'error', size: 'large', lasting: true, title: CHECKOUT_STOPPED, message }]);
}

/** For a payment that staff had no reason to think was made, until they see the confirmation of its bill after all. */
export function announceLatePayment(news: string, printProblem: string, billId: string): void {
  withdrawNotices([billId]);
  const message = `${news} Do not charge it again.`;
  const title = 'Payment went through';
  showNotices([{ kind: 'success', size: 'large', lasting: true, title, message, trouble: billId }]);
  if (printProblem) warnOfProblem(printProblem);
}

/** The same for an order that reached the kitchen unpaid, or waits for its time to fire. */
export function announceLateOrder(name: string, isTimed = false): void {
  const message = `${name} is ${isTimed ? 'scheduled to fire' : 'in the kitchen'}. Do not submit it again.`;
  showNotices([{ kind: 'success', size: 'large', lasting: true, title: 'Order went through', message }]);
}

/** The same for one that never did. Nobody may have seen its request fail: leaving the app locks it. */
export function announceLostOrder(tabId: string, name: string): void {
  const message = `${name} never reached the kitchen. Submit it again, unless somebody has done so.`;
  showLastingNotice({ kind: 'error', title: 'Order not submitted', message, order: name, trouble: tabId });
}

/** A backend that is not held to the total on the screen records whatever it has stored. */
export function warnOfOtherAmount(
  orderNumber: string,
  currency: string,
  recordedMinor: number,
  shownMinor: number,
) {
  if (recordedMinor === shownMinor) return;
  const [recorded, shown] = [recordedMinor, shownMinor].map((amount) =>
    formatMinorCurrency(amount, currency),
  );
  const message = `Order ${orderNumber} was recorded at ${recorded}, not ${shown}. Check its items and settle the difference.`;
  showNotices([
    { kind: 'error', size: 'large', lasting: true, title: 'A different amount was recorded', message },
  ]);
}

/**
 * Stores an order's documents for printing, and fails with the first problem once all have been tried. A printer that
 * fails later goes to `notify`.
 */
export async function queueOrderPrints(orderId: string, documents: PrintDocument[], notify: PrintNotify) {
  const [ticket] = documents.filter(({ dedupKey }) => dedupKey === kitchenDedupKey(orderId));
  const isFired = ticket && (await hasFiredTicket(ticket.restaurantId, orderId));
  const wanted = isFired ? documents.filter((document) => document !== ticket) : documents;
  const stores = wanted.map((document) => preparePaymentPrint(document, notify));
  await Promise.allSettled(stores);
  await Promise.all(stores);
}

/** Staff are told this only once, so it lasts until everything has printed. */
const warnOfPrinter: PrintNotify = (problem) =>
  showLastingNotice({ kind: 'error', title: CHECKOUT_PRINTING, message: printingWarning(problem) });

export function queuePaymentPrints({ orderId, receiptPrint, kitchenPrint }: CheckoutPayment): Promise<void> {
  const documents = [receiptPrint, kitchenPrint].filter((document) => document !== undefined);
  return queueOrderPrints(orderId, documents, warnOfPrinter);
}

/** Lets the confirmation paint first. Tied to no screen, so a lock in between does not cost the kitchen its ticket. */
export async function printAfterPaint(
  payment: CheckoutPayment,
  discharge: (print: () => Promise<void>) => Promise<string>,
): Promise<void> {
  // A tablet that was put away before the answer came draws nothing until it is back, and the kitchen would wait.
  if (isAppActive()) await afterPaint();
  const problem = await discharge(() => queuePaymentPrints(payment));
  if (problem) warnOfProblem(problem);
}

export function kickCashDrawers(restaurantId: string): void {
  openCashDrawersForCharge(restaurantId).catch((error: unknown) => {
    const reason = problemSentence(error, 'Drawer unavailable.');
    const message = `${reason} Check the drawer before using Test & diagnostics → Cash drawer.`;
    showNotices([{ kind: 'error', size: 'large', title: 'Cash drawer', message }]);
  });
}
