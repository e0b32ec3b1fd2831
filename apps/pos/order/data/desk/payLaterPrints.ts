import { errorMessage } from '@/lib/errors';
import { isUsbPermissionRequired, problemSentence } from '@/lib/posErrorMessages';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { preparePaymentPrint } from '@/printing/data/printDocuments';
import { kitchenDocument, receiptDocument } from '@/printing/model/documents/orderDocuments';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { showNotices } from '@/ui/notices/showNotices';

export function reportPayLaterPrint({ orderNumber }: CheckoutPayment, problem: string): void {
  showNotices([
    {
      kind: isUsbPermissionRequired(problem) ? 'info' : 'error',
      size: 'large',
      title: 'Order saved · printing needs attention',
      message: `Order ${orderNumber} is in the kitchen. ${problemSentence(problem, 'Unknown error')} Check Print jobs in Settings before reprinting; do not submit the order again.`,
    },
  ]);
}

/** Queues the ticket and the bill of an order that went to the kitchen unpaid. It never fails the order. */
export async function queuePayLaterPrints(
  snapshot: OrderPrintSnapshot,
  order: CheckoutPayment,
  { wasInKitchen = false } = {},
): Promise<void> {
  const report = (problem: string) => reportPayLaterPrint(order, problem);
  try {
    // Without a transaction, the usual key of a receipt would be the same for every such order.
    const bill = { ...receiptDocument(snapshot, order), dedupKey: `pay-later-receipt:${order.orderId}` };
    const documents = wasInKitchen ? [bill] : [kitchenDocument(snapshot, order), bill];
    await Promise.all(
      documents.map((document) =>
        preparePaymentPrint(document, report).catch((error: unknown) =>
          report(errorMessage(error, 'The print job could not be saved.')),
        ),
      ),
    );
  } catch (error) {
    report(errorMessage(error, 'Printing could not be prepared.'));
  }
}
