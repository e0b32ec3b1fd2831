import { isUsbPermissionRequired, problemSentence } from '@/lib/posErrorMessages';
import { checkoutDocument, receiptDocument } from '@/printing/model/documents/orderDocuments';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { showNotices } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { queuePrints } from '../paymentPrints';

/** Whatever staff do about the paper, the order itself is in the kitchen. */
export function reportPayLaterPrint(orderNumber: string, problem: string): void {
  const kind = isUsbPermissionRequired(problem) ? 'info' : 'error';
  const message = `Order ${orderNumber} is in the kitchen. ${problemSentence(problem, 'Unknown error')} Check Print jobs in Settings before reprinting; do not submit the order again.`;
  const title = 'Order saved · printing needs attention';
  showNotices([{ kind, lasting: true, title, message, key: orderNumber }]);
}

/** Queues the ticket of an order that went to the kitchen unpaid, and its bill while that is due. */
export async function queuePayLaterPrints(
  snapshot: OrderPrintSnapshot,
  order: CheckoutPayment,
  isBillDue = true,
): Promise<void> {
  // Without a transaction, the usual key of a receipt would be the same for every such order.
  const bill = { ...receiptDocument(snapshot, order), dedupKey: `pay-later-receipt:${order.orderId}` };
  await queuePrints([checkoutDocument('kitchen', snapshot, order), ...(isBillDue ? [bill] : [])]);
}
