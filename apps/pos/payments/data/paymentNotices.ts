import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { NamedBill } from '../model/namedBill';
import { printingWarning } from '../model/paymentDocuments';

export const showPrintWarning = (message: string): void => showLargeFailure('Receipt', message);

export const warnOfPrinting = (problem: unknown) => showPrintWarning(printingWarning(problem));

const announce = (kind: 'success' | 'error', title: string, message: string, key: string | string[]) =>
  showNotices([{ kind, lasting: true, title, message, key }]);

/** For staff who have left a payment that is not in the books, and may have taken this amount for it. */
export function announceUnrecordedPayment({ name, ticketIds }: NamedBill, amount: string, reason: string) {
  // Refused because the bill is settled, it says itself what becomes of the money.
  const isSettled = /already .*paid|refund/i.test(reason);
  const advice = ' If the customer has paid, settle any difference and record the payment again.';
  const title = `Payment of ${amount} not ${isSettled ? 'needed' : 'recorded'}`;
  announce('error', title, `${name}: ${reason}${isSettled ? '' : advice}`, ticketIds);
}

/** The same for one that went unanswered, and has not arrived so far. */
export const announceLostPayment = (bill: NamedBill, amount: string): void =>
  announceUnrecordedPayment(bill, amount, 'Its payment has not arrived.');

/** For a payment that staff had no reason to think was made, until they see the confirmation of its bill after all. */
export function announceLatePayment(news: string, printProblem: string, ticketIds: string[]): void {
  announce('success', 'Payment went through', `${news} Do not charge it again.`, ticketIds);
  if (printProblem) warnOfPrinting(printProblem);
}

/** The same for an order that reached the kitchen unpaid. */
export function announceLateOrder(tabId: string, name: string): void {
  announce('success', 'Order went through', `${name} is in the kitchen. Do not submit it again.`, tabId);
}

/** The same for one that never did. Nobody may have seen its request fail: leaving the app locks it. */
export function announceLostOrder({ name, ticketIds }: NamedBill): void {
  const message = `${name} never reached the kitchen. Submit it again, unless somebody has done so.`;
  announce('error', 'Order not submitted', message, ticketIds);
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
