import { problemSentence } from '@/lib/posErrorMessages';
import { afterPaint } from '@/platform/afterPaint';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { openCashDrawersForCharge } from '@/printing/data/printers/openCashDrawer';
import type { PrintDocument } from '@/printing/model/documents/printDocument';
import { showLargeFailure } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { warnOfPrinting } from './paymentNotices';

/** Stores documents for printing, and fails with the first problem once all have been tried. */
export async function queuePrints(documents: PrintDocument[]): Promise<void> {
  const stores = documents.map(preparePaymentPrint);
  await Promise.allSettled(stores);
  await Promise.all(stores);
}

export const queuePaymentPrints = ({ receiptPrint, kitchenPrint }: CheckoutPayment): Promise<void> =>
  queuePrints([receiptPrint, kitchenPrint].filter((document) => document !== undefined));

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
