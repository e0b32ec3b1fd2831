import { sameJson } from '@/lib/json';
import { isConnectionError } from '@/lib/posErrorMessages';
import { orderDocument } from '../../model/documents/orderDocuments';
import type { PrintDocument } from '../../model/documents/printDocument';
import { jobDocument, NOT_SENT_MARKER, PRINTER_NOT_ENABLED, type PrintJob } from '../../model/jobs/printJob';
import { hasOtherSerial } from '../../model/printers/printerDevice';
import { isSamePrinter, type PrinterProfile, storedProfile } from '../../model/printers/printerProfile';
import { printDatabase } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';
import type { RenderedTicket } from '../jobs/attempts';
import { PRINTS_BY_ITSELF } from '../jobs/dueJobs';
import { orderPrintMetadata } from '../orders/orderPrintMetadata';
import { isForgotten, isUnwantedByNow, orderIdOf } from '../orders/unwantedPrints';
import { requirePrinterModule } from '../printers/nativePrinter';
import { printerAccessDiagnostics, reachPrinter } from '../printers/printerAccess';
import { currentPrinters, getDocumentProfiles } from '../printers/printerRoles';
import { renderTicket } from './renderTicket';

export type PreparedJob = { document: PrintDocument; deviceId: string; ticket: RenderedTicket };

/** The printer that the job was stored for or, if there was none or it has been removed, its document's default one. */
export async function printerOfJob(job: PrintJob): Promise<PrinterProfile | null> {
  const document = jobDocument(job);
  const bound = storedProfile(job.profile);
  if (!bound) return (await getDocumentProfiles(document))[0] ?? null;
  const { isRemoved, printer } = (await currentPrinters(job.restaurant_id))(document, bound);
  return isRemoved ? printer : bound;
}

/** Whether the printer was given the job's document in another job. A labelled reprint has no key, and is always wanted. */
async function hasOwnCopy(job: PrintJob, printer: PrinterProfile): Promise<boolean> {
  const documentKey = job.dedup_key && jobDocument(job).dedupKey;
  // A document's jobs have its key, or begin with that and a colon, which ";" comes after.
  const copies = await (await printDatabase()).all<{ profile: string | null }>(
    `SELECT profile FROM print_jobs WHERE restaurant_id = ? AND kind = ? AND id <> ? AND state <> 'cancelled'
       AND dedup_key BETWEEN ? AND ? || ';'`,
    [job.restaurant_id, job.kind, job.id, documentKey, documentKey],
  );
  return copies.some(({ profile }) => isSamePrinter(printer, storedProfile(profile)));
}

/** Whether staff have printed the order's ticket there since. A waiting one is called off only once all printers have theirs. */
async function isPrintedByHand(job: PrintJob, printer: PrinterProfile): Promise<boolean> {
  const copies = await (await printDatabase()).all<{ profile: string | null }>(
    `SELECT profile FROM print_jobs
     WHERE restaurant_id = ? AND id > ? AND kind = ? AND instr(dedup_key, ?) AND state = 'sent'
       AND NOT ${PRINTS_BY_ITSELF}`,
    [job.restaurant_id, job.id, job.kind, orderIdOf(job)],
  );
  return copies.some(({ profile }) => isSamePrinter(printer, storedProfile(profile)));
}

async function roleRowOf(profile: PrinterProfile, document: PrintDocument) {
  return (await getDocumentProfiles(document)).find((each) => isSamePrinter(each, profile));
}

/** Nobody wants the print any more. */
export class PrintUnwanted extends Error {}

/** Rebuilds a payment's document with what the backend says of its order now. Offline, the snapshot prints. */
async function refreshOrder(job: PrintJob, document: PrintDocument): Promise<PrintDocument> {
  if (!document.checkout) return document;
  const { order, payment } = document.checkout;
  const details = await orderPrintMetadata(job.restaurant_id, payment.orderId).catch((error: unknown) => {
    if (!isConnectionError(error)) throw error;
  });
  const checkout = { order: { ...order, ...(details ?? {}) }, payment };
  const { rows, lines } = orderDocument(job.kind, checkout.order, payment);
  // A printer without paper is tried all evening, and drawing the same page each time would slow the tablet down.
  if (sameJson(rows, document.rows)) return document;
  const refreshed = { ...document, rows, lines, checkout };
  await (await printDatabase()).run(
    `UPDATE print_jobs SET document = ?, bytes = NULL, encoding = NULL WHERE id = ? AND ${IS_UNSENT}`,
    [JSON.stringify(refreshed), job.id],
  );
  return refreshed;
}

/** Everything that can fail without a byte having left. */
export async function prepareJob(job: PrintJob, interactive: boolean): Promise<PreparedJob> {
  requirePrinterModule();
  const stored = jobDocument(job);
  if (!interactive && isForgotten(job)) throw new PrintUnwanted('The order is of another day.');
  const profile = await printerOfJob(job);
  if (!profile) throw new Error(`Assign a ${job.kind} printer in Settings, then retry this job.`);
  if (!isSamePrinter(profile, storedProfile(job.profile)) && (await hasOwnCopy(job, profile)))
    throw new PrintUnwanted('The printer that would take it has its own copy.');
  if (!interactive && (await isPrintedByHand(job, profile)))
    throw new PrintUnwanted('Staff have printed it there by hand.');
  if (stored.printType && !(await roleRowOf(profile, stored))) throw new Error(PRINTER_NOT_ENABLED);

  const device = await reachPrinter(profile, {
    automatic: !interactive,
    refusal: async ({ id }) =>
      `${NOT_SENT_MARKER} [USB_PERMISSION_REQUIRED] USB_ACCESS=${await printerAccessDiagnostics(id)}`,
  });
  if (hasOtherSerial(device, profile)) {
    throw new Error('Printer identity changed. Reassign the printer before printing.');
  }

  if (await isUnwantedByNow(job, interactive))
    throw new PrintUnwanted('The order was ready, called off or of another day before this could print.');
  const document = await refreshOrder(job, stored);
  const cached = document === stored ? job : { ...job, bytes: null };
  const ticket = await renderTicket(cached, document, profile, await roleRowOf(profile, document));
  return { document, deviceId: device.id, ticket };
}
