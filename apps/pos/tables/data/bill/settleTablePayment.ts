import { foregroundTask } from '@/app/backend/foregroundTask';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { LATEST_ARRIVAL_MS, SETTLE_PAUSE_MS } from '@/payments/data/checkouts/settleCheckouts';
import { queuePaymentPrints, showPrintWarning } from '@/payments/data/paymentPrints';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { printingWarning } from '@/payments/model/paymentDocuments';
import { showNotices } from '@/ui/notices/showNotices';
import { isSessionEnded, loadTableBill } from './tableBillApi';
import { isRefusal, sendTablePayment } from './tablePayment';
import { recordTablePayment, type TablePaymentRecord, unattendedTablePayments } from './tablePaymentRecords';

async function recover(payment: CheckoutPayment) {
  const message = `${payment.orderNumber} is paid. Do not charge it again.`;
  showNotices([{ kind: 'success', size: 'large', title: 'Payment went through', message }]);
  if (payment.printWarning) showPrintWarning(payment.printWarning);
  await queuePaymentPrints(payment).catch((problem) => showPrintWarning(printingWarning(problem)));
}

function hasSessionEnded({ bill }: TablePaymentRecord, life: AbortSignal): Promise<boolean> {
  return loadTableBill(bill, life).then(
    () => false,
    (error) => isSessionEnded(error) || Promise.reject(error),
  );
}

/** The backend answers the try that paid, if one did, and refuses every other. */
async function replay({ bill, requestId, tenders }: TablePaymentRecord): Promise<CheckoutPayment | null> {
  for (const tender of tenders) {
    try {
      return await sendTablePayment(bill, requestId, tender);
    } catch (error) {
      if (!isRefusal(error)) throw error;
    }
  }
  return null;
}

async function settle(record: TablePaymentRecord, life: AbortSignal) {
  if (await hasSessionEnded(record, life)) {
    const payment = await replay(record);
    // Its tickets could not be read just now: the next turn asks again.
    if (payment?.printWarning && isConnectionError(payment.printWarning)) return;
    if (payment) await recover(payment);
  } else if (Date.now() - record.sentAt < LATEST_ARRIVAL_MS) {
    return;
  }
  await recordTablePayment({ ...record, tenders: [] });
}

/**
 * Prints the table payments that went through unheard, once their checkout has closed or the app has restarted. A try
 * is sent again only after the session has ended, when it can fetch its answer but can charge nothing.
 */
export function watchUnansweredTablePayments(restaurantId: string): Unsubscribe {
  const task = foregroundTask(async (life) => {
    const records = await unattendedTablePayments(restaurantId);
    await Promise.all(records.map((record) => settle(record, life)));
  }, SETTLE_PAUSE_MS);
  task.start();
  return task.stop;
}
