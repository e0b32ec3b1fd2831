import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { isConnectionError, problemSentence } from '@/lib/posErrorMessages';
import { afterPaint } from '@/platform/afterPaint';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { openCashDrawersForCharge } from '@/printing/data/printers/openCashDrawer';
import type { PrintNotify } from '@/printing/data/sender/backgroundNotices';
import { hasFiredTicket } from '@/printing/data/ticketPrintOutbox';
import { kitchenDedupKey } from '@/printing/model/documents/orderDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { showLastingNotice, showNotices, withdrawNotices } from '@/ui/notices/showNotices';
import { type BillProblem, billProblemText } from '../model/billProblem';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printingWarning } from '../model/paymentDocuments';

/** The trouble of notices that go once no stored print is in trouble any more. */
export const CHECKOUT_PRINTING = 'Checkout printing';

const CARD_NOT_RECORDED = 'Card payment not recorded';

export function showPrintWarning(message: string): void {
  showNotices([{ kind: 'error', size: 'large', title: 'Receipt', message }]);
}

const warnOfProblem = (problem: unknown) => showPrintWarning(printingWarning(problem));

/** For staff who may be about to take money for it. */
export function announceStoppedCheckout(message: string): void {
  showNotices([{ kind: 'error', size: 'large', lasting: true, title: 'Checkout stopped', message }]);
}

/** For a payment that staff had no reason to think was made, until they see the confirmation of its bill after all. */
export function announceLatePayment(news: string, printProblem: string, billId?: string): void {
  const message = `${news} Do not charge it again.`;
  const title = 'Payment went through';
  showNotices([{ kind: 'success', size: 'large', lasting: true, title, message, trouble: billId }]);
  if (printProblem) warnOfProblem(printProblem);
}

/** The same for an order that reached the kitchen unpaid. */
export function announceLateOrder(name: string): void {
  const message = `${name} is in the kitchen. Do not submit it again.`;
  showNotices([{ kind: 'success', size: 'large', lasting: true, title: 'Order went through', message }]);
}

/**
 * News that is replaced by later news of the same bill, and taken back once a payment of it is recorded. Until then, or
 * until staff dismiss it, other tills are told as well (`lostPayments.ts`).
 */
function announceUnpaid(billId: string, title: string, message: string) {
  withdrawNotices([billId]);
  showLastingNotice({ kind: 'error', title, message, order: billId, trouble: billId });
}

export const isOfUnpaidBill = ({ order, trouble }: Record<string, unknown>): boolean =>
  Boolean(order) && order === trouble;

/** Staff may never have seen the request fail: leaving the app locks it, and Android may kill it. */
export function announceLostRequest(billId: string, name: string): void {
  const message = `${name} is still unpaid: a try to pay or submit it never got through. If the customer has paid, record the payment again.`;
  announceUnpaid(billId, 'Payment not recorded', message);
}

/** The payment went unanswered and may still arrive. It is followed until that is known. */
export function announceUnconfirmedCard(billId: string, name: string): void {
  const message = `${name}: its card payment has not been confirmed yet. Ask whether the card has been charged before charging it again, and refund it if the bill was paid in another way.`;
  announceUnpaid(billId, 'Card payment not confirmed', message);
}

function announceRefusedCard(billId: string, name: string, refusal: unknown) {
  const reason = problemSentence(refusal, 'The payment could not be completed.');
  const message = `${name}: ${reason} If the card has been charged, record the payment again, or refund it if the bill was paid in another way.`;
  announceUnpaid(billId, CARD_NOT_RECORDED, message);
}

/**
 * Staff charge the card before they record it. The charge screen says why that failed, but only for as long as it is
 * open, and whoever opens the bill next would charge the card again.
 */
export async function announcingLostCard<Answer>(
  { id, name, byCard }: { id: string; name: string; byCard?: boolean },
  paying: Promise<Answer>,
): Promise<Answer> {
  try {
    return await paying;
  } catch (error) {
    if (byCard) (isConnectionError(error) ? announceUnconfirmedCard : announceRefusedCard)(id, name, error);
    throw error;
  }
}

/** Staff may have charged a card on the reader, for a bill that another till has paid or ended since. */
export function announceUnrecordedCard(billId: string, name: string, problem: BillProblem): void {
  const message = billProblemText(name, problem);
  withdrawNotices([billId]);
  showLastingNotice({ kind: 'error', title: CARD_NOT_RECORDED, message, order: billId });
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
  await afterPaint();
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
