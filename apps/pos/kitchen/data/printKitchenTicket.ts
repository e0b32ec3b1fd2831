import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { callRpc } from '@/app/backend/rpc';
import { errorMessage } from '@/lib/errors';
import { printDocument } from '@/printing/data/printDocuments';
import { cancelUnsentTicketPrint } from '@/printing/data/ticketPrintOutbox';
import { onlineOrderDocument } from '@/printing/model/documents/onlineOrderDocument';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { kdsRequest } from '@/tabs/data/kdsRequest';
import { showNotices } from '@/ui/notices/showNotices';
import { findRow } from '../model/feedUpdates';
import type { KitchenOrder } from '../model/kitchenOrders';

/** Read afresh, because the paper says whether the order is paid. */
async function currentDocument(restaurantId: string, { id, raw }: KitchenOrder, staffName: string) {
  const feed = await readWithDeadline((signal) =>
    kdsRequest(restaurantId, raw.is_test === true, signal, undefined, { ids: [id] }),
  );
  const row = findRow(feed, id);
  if (!row) throw new Error('Current order and payment details could not be loaded. Try printing again.');
  return onlineOrderDocument(row, feed, { kind: 'kitchen', transactionId: '', staffName });
}

/** The order's own ticket may still wait for a printer, here or on another device. */
async function standInForWaitingTicket(restaurantId: string, orderId: string) {
  callRpc('mark_pos_ticket_printed', { p_order_id: orderId }).catch((error) =>
    console.warn('[Kitchen] Other devices have not heard of a print', error),
  );
  await cancelUnsentTicketPrint(restaurantId, orderId);
}

/** Prints a new copy at every call, and tells staff what became of it. Never fails. */
export async function printKitchenTicket(restaurantId: string, order: KitchenOrder, staffName: string) {
  try {
    const document = await currentDocument(restaurantId, order, staffName);
    const result = await printDocument({ ...document, dedupKey: `kds:${order.id}:${Date.now()}` });
    if (result.state === 'sent') await standInForWaitingTicket(restaurantId, order.id);
    const title = `Kitchen ticket #${order.number}`;
    const message = jobStatus(result).replaceAll('Receipt', 'Kitchen ticket');
    showNotices([
      result.state === 'sent'
        ? { kind: 'success', title, message }
        : { kind: 'error', size: 'large', title, message },
    ]);
  } catch (error) {
    const message = errorMessage(error, 'Ticket could not be printed.');
    showNotices([{ kind: 'error', size: 'large', title: 'Printing', message }]);
  }
}
