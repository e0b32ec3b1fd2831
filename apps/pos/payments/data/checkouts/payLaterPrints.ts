import { isUsbPermissionRequired, problemSentence } from '@/lib/posErrorMessages';
import { checkoutDocument, receiptDocument } from '@/printing/model/documents/orderDocuments';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { showNotices } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { CHECKOUT_PRINTING, queueOrderPrints } from '../paymentPrints';

/** With a `trouble`, which other orders may share, it takes the place of theirs: one for each would cover the till. */
export function reportPayLaterPrint(orderNumber: string, problem: string, trouble?: string): void {
  const kind = isUsbPermissionRequired(problem) ? 'info' : 'error';
  const message = `Order ${orderNumber} is in the kitchen. ${problemSentence(problem, 'Unknown error')} Check Print jobs in Settings before reprinting; do not submit the order again.`;
  const title = 'Order saved · printing needs attention';
  showNotices([{ kind, lasting: true, title, message, key: trouble ?? orderNumber }]);
}

/** Queues the ticket and the bill of an order that went to the kitchen unpaid. */
export async function queuePayLaterPrints(
  snapshot: OrderPrintSnapshot,
  order: CheckoutPayment,
): Promise<void> {
  // Without a transaction, the usual key of a receipt would be the same for every such order.
  const bill = { ...receiptDocument(snapshot, order), dedupKey: `pay-later-receipt:${order.orderId}` };
  const documents = [checkoutDocument('kitchen', snapshot, order), bill];
  await queueOrderPrints(order.orderId, documents, (problem) =>
    reportPayLaterPrint(order.orderNumber, problem, CHECKOUT_PRINTING),
  );
}
