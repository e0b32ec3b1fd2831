import { isPosOffline } from '@/app/backend/posConnection';
import { hasPassed } from '@/lib/hasPassed';
import { sameJson } from '@/lib/json';
import { isConnectionError } from '@/lib/posErrorMessages';
import { isCalledOff } from '@/payments/model/placedOrder';
import { markedRows } from '../../model/documents/documentRows';
import { orderDocument } from '../../model/documents/orderDocuments';
import { type PrintDocument, rowLines, rowsOf } from '../../model/documents/printDocument';
import { secondTicket } from '../../model/documents/reprintDocument';
import { jobDocument, NOT_SENT_MARKER, type PrintJob } from '../../model/jobs/printJob';
import { hasOtherSerial } from '../../model/printers/printerDevice';
import { isSamePrinter, type PrinterProfile, storedProfile } from '../../model/printers/printerProfile';
import type { ReceiptRow } from '../../model/receipt/receiptRow';
import { printDatabase } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';
import type { RenderedTicket } from '../jobs/attempts';
import { hasPrintedTicket } from '../jobs/orderTickets';
import { orderPrintMetadata } from '../orders/orderPrintMetadata';
import {
  broughtUpToDate,
  isOldFire,
  mayBeCooked,
  ordersOfWaitingTicket,
  WAITING_MS,
} from '../orders/waitingTickets';
import { requirePrinterModule } from '../printers/nativePrinter';
import { printerAccessDiagnostics, reachPrinter } from '../printers/printerAccess';
import { getDocumentProfiles } from '../printers/printerRoles';
import { claimOnlineOrder, type OnClaimed } from './claimOnlineOrder';
import { renderTicket } from './renderTicket';

export type PreparedJob = { document: PrintDocument; deviceId: string; ticket: RenderedTicket };

/** The printer that the job was stored for, or its document's default one. */
export async function printerOfJob(job: PrintJob): Promise<PrinterProfile | null> {
  return storedProfile(job.profile) ?? (await getDocumentProfiles(jobDocument(job)))[0] ?? null;
}

async function roleRowOf(profile: PrinterProfile, document: PrintDocument) {
  return (await getDocumentProfiles(document)).find((each) => isSamePrinter(each, profile));
}

export class OrderCalledOff extends Error {}

/**
 * What was made from the order itself, whose title it then has, needs no refreshing unless it has had to wait. A draft
 * knows neither when it was sent off nor for when.
 */
const isFresh = ({ onlineOrderId, checkout }: PrintDocument) =>
  Boolean(onlineOrderId || (checkout?.payment.paymentStatus === 'unpaid' && checkout.order.ticketTitle));

/** A printer without paper is tried all evening, and drawing the same page each time would slow the tablet down. */
async function withRows(
  job: PrintJob,
  document: PrintDocument,
  rows: ReceiptRow[],
  checkout = document.checkout,
) {
  if (sameJson(rows, document.rows)) return document;
  const refreshed = { ...document, rows, lines: rowLines(rows), checkout };
  await (await printDatabase()).run(
    `UPDATE print_jobs SET document = ?, bytes = NULL, encoding = NULL WHERE id = ? AND ${IS_UNSENT}`,
    [JSON.stringify(refreshed), job.id],
  );
  return refreshed;
}

/**
 * Whoever finds a second ticket at the printer may not be who asked for it, and would cook it again. Only now is it
 * certain: both may have waited for the same printer. In an outage another device may have one that was given back.
 */
async function markedIfSecond(job: PrintJob, document: PrintDocument): Promise<PrintDocument> {
  const { checkout, dedupKey, isForTill } = document;
  if (job.kind !== 'kitchen' || !checkout) return document;
  const isInDoubt = isForTill && isPosOffline();
  if (!isInDoubt && !(await hasPrintedTicket(job.restaurant_id, checkout.payment.orderId, dedupKey)))
    return document;
  const marked = secondTicket(document);
  return withRows(job, document, rowsOf(marked), marked.checkout);
}

/** Rebuilds a document with what the backend says of its order now. Offline, the snapshot prints. */
async function refreshOrder(job: PrintJob, document: PrintDocument): Promise<PrintDocument> {
  const { checkout: made, orderIds } = document;
  const orders = await ordersOfWaitingTicket(job, document);
  if (orders.length > 0 && orders.every(isCalledOff))
    throw new OrderCalledOff('The order was called off before its ticket printed.');
  if (orderIds && orders.some(mayBeCooked)) return withRows(job, document, markedRows(rowsOf(document)));
  const [now] = orders;
  if (!made || (!now && isFresh(document))) return document;
  const { order, payment } = now ? await broughtUpToDate(made, now) : made;
  const details = await orderPrintMetadata(job.restaurant_id, payment.orderId).catch((error: unknown) => {
    if (!isConnectionError(error)) throw error;
  });
  const checkout = { order: { ...order, ...(details ?? {}) }, payment };
  return withRows(job, document, rowsOf(orderDocument(job.kind, checkout.order, payment)), checkout);
}

/** Everything that can fail without a byte having left. */
export async function prepareJob(
  job: PrintJob,
  interactive: boolean,
  onClaimed?: OnClaimed,
): Promise<PreparedJob> {
  requirePrinterModule();
  const stored = jobDocument(job);
  if (!interactive && isOldFire(job, stored)) throw new OrderCalledOff('The order is of another day.');
  const profile = await printerOfJob(job);
  if (!profile) throw new Error(`Assign a ${job.kind} printer in Settings, then retry this job.`);
  // A whole table's ticket has no type.
  if ((stored.printType || stored.orderIds) && !(await roleRowOf(profile, stored))) {
    throw new Error(
      'This printer is not enabled for this document type. Update Printer settings or reassign this job.',
    );
  }

  const device = await reachPrinter(profile, {
    automatic: !interactive,
    refusal: async ({ id }) =>
      `${NOT_SENT_MARKER} [USB_PERMISSION_REQUIRED] USB_ACCESS=${await printerAccessDiagnostics(id)}`,
  });
  if (hasOtherSerial(device, profile)) {
    throw new Error('Printer identity changed. Reassign the printer before printing.');
  }

  const marked = await markedIfSecond(job, stored);
  // While it waited another device may have printed it, which its order tells for certain only once it is claimed here.
  if (hasPassed(Date.parse(job.created_at), WAITING_MS)) await claimOnlineOrder(marked, onClaimed);
  const document = await refreshOrder(job, marked);
  const cached = document === stored ? job : { ...job, bytes: null };
  const ticket = await renderTicket(cached, document, profile, await roleRowOf(profile, document));
  return { document, deviceId: device.id, ticket };
}
