import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { object } from '@/lib/looseValues';
import { hasTicketJob } from '@/printing/data/jobs/orderTickets';
import { printDocument } from '@/printing/data/printDocuments';
import { showPrintTrouble } from '@/printing/data/sender/backgroundNotices';
import { replaceWaitingTicket } from '@/printing/data/ticketPrintOutbox';
import { onlineOrderDocument } from '@/printing/model/documents/onlineOrderDocument';
import { displayDedupKey } from '@/printing/model/documents/orderDocuments';
import { secondTicket } from '@/printing/model/documents/reprintDocument';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { showNotices } from '@/ui/notices/showNotices';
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
  const document = onlineOrderDocument(row, feed, { kind: 'kitchen', transactionId: '', staffName });
  // Of its own tickets this device knows by itself whether they have come out.
  const isElsewhere = object(row).has_ticket === true && !(await hasTicketJob(restaurantId, id));
  return isElsewhere ? secondTicket(document) : document;
}

/**
 * Prints a new copy at every call, and tells staff what became of it. Never fails. Nothing tries again by itself, and the
 * till may have been locked since, so news of a failure stays.
 */
export async function printKitchenTicket(restaurantId: string, order: KitchenOrder, staffName: string) {
  const key = displayDedupKey(order.id);
  // Every table has a ticket #1.
  const tellOfTrouble = (title: string, problem: string) =>
    showPrintTrouble(title, [order.ticketTitle, problem].filter(Boolean).join(': '), key);
  try {
    const document = await currentDocument(restaurantId, order, staffName);
    const result = await printDocument({ ...document, dedupKey: `${key}:${Date.now()}` });
    await replaceWaitingTicket(result, order.id);
    const title = `Kitchen ticket #${order.number}`;
    const message = jobStatus(result).replaceAll('Receipt', 'Kitchen ticket');
    if (result.state !== 'sent') return tellOfTrouble(title, message);
    showNotices([{ kind: 'success', title, message, key }]);
  } catch (error) {
    tellOfTrouble('Printing', errorMessage(error, 'Ticket could not be printed.'));
  }
}
