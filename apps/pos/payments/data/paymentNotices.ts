import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { printingWarning } from '../model/paymentDocuments';

export const showPrintWarning = (message: string): void => showLargeFailure('Receipt', message);

export const warnOfPrinting = (problem: unknown) => showPrintWarning(printingWarning(problem));

const announce = (kind: 'success' | 'error' | 'info', title: string, message: string, key: string) =>
  showNotices([{ kind, lasting: true, title, message, key }]);

/** For staff who have left a payment that they had sent, and may have taken the money for. Its payment takes it back. */
export function announceUnrecordedPayment(billId: string, name: string, problem: string): void {
  const advice =
    'If the customer has paid, record the payment again, or refund it if the bill was paid in another way.';
  announce('error', 'Payment not recorded', `${name}: ${problem} ${advice}`, billId);
}

/** The same for one that went unanswered before a restart, and has not arrived so far. */
export const announceLostPayment = (billId: string, name: string): void =>
  announceUnrecordedPayment(billId, name, 'Its payment has not arrived.');

/** For a payment that staff had no reason to think was made, until they see the confirmation of its bill after all. */
export function announceLatePayment(news: string, printProblem: string, billId: string): void {
  announce('success', 'Payment went through', `${news} Do not charge it again.`, billId);
  if (printProblem) warnOfPrinting(printProblem);
}

/** The same for an order that reached the kitchen unpaid. */
export function announceLateOrder(tabId: string, name: string): void {
  announce('success', 'Order went through', `${name} is in the kitchen. Do not submit it again.`, tabId);
}

/** The same for one that never did. Nobody may have seen its request fail: leaving the app locks it. */
export function announceLostOrder(tabId: string, name: string): void {
  const message = `${name} never reached the kitchen. Submit it again, unless somebody has done so.`;
  announce('error', 'Order not submitted', message, tabId);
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
  announce('error', 'A different amount was recorded', message, orderNumber);
}
