import { readWithDeadline } from '@/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { printDocument } from '@/printing/data/printDocuments';
import { replaceWaitingTicket } from '@/printing/data/ticketPrintOutbox';
import { onlineOrderDocument } from '@/printing/model/documents/onlineOrderDocument';
import { displayDedupKey } from '@/printing/model/documents/orderDocuments';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { findRow } from '../model/feedUpdates';
import type { KitchenOrder } from '../model/kitchenOrders';
import { kdsRequest } from './kdsRequest';

/** Read afresh, because the paper says whether the order is paid. */
async function currentDocument(restaurantId: string, { id, raw }: KitchenOrder, staffName: string) {
  const feed = await readWithDeadline((signal) =>
    kdsRequest(restaurantId, raw.is_test === true, signal, undefined, { ids: [id] }),
  );
  const row = findRow(feed, id);
  if (!row) throw new Error('Current order and payment details could not be loaded. Try printing again.');
  return onlineOrderDocument(row, feed, { kind: 'kitchen', transactionId: '', staffName });
}

/** Prints a new copy at every call, and tells staff what became of it. Never fails. */
export async function printKitchenTicket(restaurantId: string, order: KitchenOrder, staffName: string) {
  try {
    const document = await currentDocument(restaurantId, order, staffName);
    const result = await printDocument({
      ...document,
      dedupKey: `${displayDedupKey(order.id)}:${Date.now()}`,
    });
    await replaceWaitingTicket(result, order.id);
    const title = `Kitchen ticket #${order.number}`;
    const message = jobStatus(result);
    showNotices([
      result.state === 'sent'
        ? { kind: 'success', title, message }
        : { kind: 'error', size: 'large', title, message },
    ]);
  } catch (error) {
    const message = errorMessage(error, 'Ticket could not be printed.');
    showLargeFailure('Printing', message);
  }
}
