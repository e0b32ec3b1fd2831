import { foregroundTask } from '@/app/backend/foregroundTask';
import { isConnectionError } from '@/lib/posErrorMessages';
import { LATEST_ARRIVAL_MS, SETTLE_PAUSE_MS } from '@/payments/data/checkouts/settleCheckouts';
import { queuePaymentPrints, showPrintWarning } from '@/payments/data/paymentPrints';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { printingWarning } from '@/payments/model/paymentDocuments';
import { showNotices } from '@/ui/notices/showNotices';
import { isSessionEnded, loadTableBill } from './tableBillApi';
import type { TablePayment } from './tablePayment';

async function recover(payment: CheckoutPayment) {
  const message = `${payment.orderNumber} is paid. Do not charge it again.`;
  showNotices([{ kind: 'success', size: 'large', title: 'Payment went through', message }]);
  if (payment.printWarning) showPrintWarning(payment.printWarning);
  await queuePaymentPrints(payment).catch((problem) => showPrintWarning(printingWarning(problem)));
}

/**
 * For a checkout that closes with a try unanswered: if that try paid the table, its receipt and kitchen ticket still
 * print. It is sent again only once the session has ended, when it can fetch its answer but can charge nothing.
 */
export function settleTablePayment({ bill, pay, unansweredTenders }: TablePayment): void {
  if (unansweredTenders().length === 0) return;
  const deadline = Date.now() + LATEST_ARRIVAL_MS;

  const hasSessionEnded = (life: AbortSignal) =>
    loadTableBill(bill, life).then(
      () => false,
      (error) => (isConnectionError(error) ? Promise.reject(error) : isSessionEnded(error)),
    );

  const task = foregroundTask(async (life) => {
    const [tender] = unansweredTenders();
    if (!tender) task.stop();
    else if (await hasSessionEnded(life)) await recover(await pay(tender));
    else if (Date.now() > deadline) task.stop();
  }, SETTLE_PAUSE_MS);
  task.start();
}
