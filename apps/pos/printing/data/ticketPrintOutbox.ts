import { backendNow } from '@/lib/backendTime';
import { type FiredTicketPrint, firedTicketDocument } from '../model/documents/firedTicketDocument';
import type { PrintBatchResult } from '../model/jobs/printJob';
import { printDatabase } from './database/printDatabase';
import { AWAITS_TICKET_PRINT } from './database/queueTables';
import { dueOn, IS_DUE_ON_LINE, JOBS_PER_PASS, type PrinterLine } from './jobs/dueJobs';
import { enqueueDocuments } from './jobs/enqueue';
import { cancelUnsentTicketPrint } from './jobs/orderTickets';
import { sendInBackground, startSending } from './printDocuments';
import { getDocumentProfiles } from './printers/printerRoles';

// The backend hands a fired ticket over until it is acknowledged, and it is acknowledged only once it is stored here.
// Every step can be repeated, so a crash between any two neither loses the ticket nor prints it twice.

const ACKNOWLEDGEMENTS_PER_RUN = 50;
const WAITS_FOR_A_PRINTER_MS = 3_600_000;

/**
 * Answers false for a ticket that no printer here takes: it stays with the backend, for the first till that has one. After an
 * hour it is acknowledged all the same, for the kitchen has cooked without.
 */
export async function saveTicketPrint(print: FiredTicketPrint, restaurantId: string, deviceKey: string) {
  if (print.print_snapshot.restaurantId !== restaurantId) {
    throw new Error('Ticket location does not match this device.');
  }
  const document = firedTicketDocument(print);
  const hasPrinter = (await getDocumentProfiles(document)).length > 0;
  if (hasPrinter) await enqueueDocuments(document);
  else if (backendNow() - Date.parse(print.result.completed_at) < WAITS_FOR_A_PRINTER_MS) return false;
  await (await printDatabase()).run(
    'INSERT OR IGNORE INTO ticket_print_acknowledgements (restaurant_id, order_id, device_key) VALUES (?, ?, ?)',
    [restaurantId, print.order_id, deviceKey],
  );
  return true;
}

/** The stored prints that the backend has yet to hear of. */
export async function ticketPrintAcknowledgements(restaurantId: string, deviceKey: string) {
  return (await printDatabase()).all<{ order_id: string }>(
    `SELECT order_id FROM ticket_print_acknowledgements
     WHERE restaurant_id = ? AND device_key = ? LIMIT ${ACKNOWLEDGEMENTS_PER_RUN}`,
    [restaurantId, deviceKey],
  );
}

export async function finishTicketPrintAcknowledgement(restaurantId: string, orderId: string) {
  await (await printDatabase()).run(
    'DELETE FROM ticket_print_acknowledgements WHERE restaurant_id = ? AND order_id = ?',
    [restaurantId, orderId],
  );
}

/** After staff have printed the order's ticket by hand, its own need not wait for a printer any longer. */
export async function replaceWaitingTicket({ restaurant_id, state }: PrintBatchResult, orderId: string) {
  if (state === 'sent') await cancelUnsentTicketPrint(restaurant_id, orderId);
}

/** Starts the new tickets, in their order, on all printers at once: one that is in trouble must not hold up another's. */
export async function startNewTicketPrints(restaurantId: string) {
  const jobs = await (await printDatabase()).all<{ id: number }>(
    `SELECT id FROM print_jobs INDEXED BY print_jobs_fired
     WHERE restaurant_id = ? AND ${AWAITS_TICKET_PRINT} AND state = 'queued' ORDER BY id`,
    [restaurantId],
  );
  for (const { id } of jobs) startSending({ restaurant_id: restaurantId, id });
}

/** One pass over a line's stored tickets that are due: the new ones first, then the longest untouched. */
export async function deliverSavedTicketPrints(
  restaurantId: string,
  line: PrinterLine,
  stopped: () => boolean,
) {
  const database = await printDatabase();
  // Looked up one by one, as what has waited for a printer is due at once when that prints again.
  for (let sent = 0; sent < JOBS_PER_PASS && !stopped(); sent++) {
    const job = await database.first<{ id: number }>(
      `SELECT id FROM print_jobs INDEXED BY print_jobs_fired
       WHERE restaurant_id = ? AND ${AWAITS_TICKET_PRINT} AND ${IS_DUE_ON_LINE}
       ORDER BY state = 'blocked', updated_at, id LIMIT 1`,
      [restaurantId, ...dueOn(line)],
    );
    if (!job) return;
    await sendInBackground(restaurantId, job.id);
  }
}
