import { problemSentence } from '@/lib/posErrorMessages';
import { afterPaint } from '@/platform/afterPaint';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { openCashDrawersForCharge } from '@/printing/data/printers/openCashDrawer';
import type { PrintNotify } from '@/printing/data/sender/backgroundNotices';
import { hasFiredOrOnlineTicket, storeTicketInTurn } from '@/printing/data/ticketPrintOutbox';
import { kitchenDedupKey } from '@/printing/model/documents/orderDocuments';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printingWarning } from '../model/paymentDocuments';
import { warnOfPrinting } from './paymentNotices';

/** The trouble of notices that go once no stored print is in trouble any more. */
export const CHECKOUT_PRINTING = 'Checkout printing';

/**
 * Stores an order's documents for printing, and fails with the first problem once all have been tried. A printer that
 * fails later goes to `notify`.
 */
export async function queueOrderPrints(orderId: string, documents: PrintDocument[], notify: PrintNotify) {
  const [ticket] = documents.filter(({ dedupKey }) => dedupKey === kitchenDedupKey(orderId));
  await storeTicketInTurn(async () => {
    const isHere = ticket && (await hasFiredOrOnlineTicket(ticket.restaurantId, orderId));
    const wanted = isHere ? documents.filter((document) => document !== ticket) : documents;
    const stores = wanted.map((document) => preparePaymentPrint(document, notify));
    await Promise.allSettled(stores);
    await Promise.all(stores);
  });
}

/** Staff are told this only once, so it lasts until everything has printed. */
const warnOfPrinter: PrintNotify = (problem) =>
  showNotices([
    { kind: 'error', lasting: true, title: CHECKOUT_PRINTING, message: printingWarning(problem) },
  ]);

export function queuePaymentPrints({ orderId, receiptPrint, kitchenPrint }: CheckoutPayment): Promise<void> {
  const documents = [receiptPrint, kitchenPrint].filter((document) => document !== undefined);
  return queueOrderPrints(orderId, documents, warnOfPrinter);
}

/** A tablet that has been put away, or is just then, draws nothing until it is back, and the kitchen would wait. */
function paintedOrPutAway(): Promise<void> {
  return new Promise((resolve) => {
    const stopFollowingApp = onAppStateChange(goOn);
    function goOn() {
      stopFollowingApp();
      resolve();
    }
    if (isAppActive()) void afterPaint().then(goOn);
    else goOn();
  });
}

/** Lets the confirmation paint first. Tied to no screen, so a lock in between does not cost the kitchen its ticket. */
export async function printAfterPaint(
  payment: CheckoutPayment,
  discharge: (print: () => Promise<void>) => Promise<string>,
): Promise<void> {
  await paintedOrPutAway();
  const problem = await discharge(() => queuePaymentPrints(payment));
  if (problem) warnOfPrinting(problem);
}

export function kickCashDrawers(restaurantId: string): void {
  openCashDrawersForCharge(restaurantId).catch((error: unknown) => {
    const reason = problemSentence(error, 'Drawer unavailable.');
    const message = `${reason} Check the drawer before using Test & diagnostics → Cash drawer.`;
    showLargeFailure('Cash drawer', message);
  });
}
