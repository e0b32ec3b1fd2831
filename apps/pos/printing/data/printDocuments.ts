import { createSerialQueue } from '@/lib/serialQueue';
import type { PrintDocument } from '../model/documents/printDocument';
import { reprintDocument } from '../model/documents/reprintDocument';
import { batchResult, mayHavePrinted, type PrintBatchResult, type PrintJob } from '../model/jobs/printJob';
import { isSamePrinter, type PrinterProfile, storedProfile } from '../model/printers/printerProfile';
import { enqueueDocument, enqueueDocuments, printerJobKey } from './jobs/enqueue';
import { reprintJob } from './jobs/jobActions';
import { getDocumentProfiles } from './printers/printerRoles';
import { reportBackgroundPrintResult } from './sender/backgroundNotices';
import type { OnClaimed } from './sender/claimOnlineOrder';
import { sendJob } from './sender/sendJob';

// The ways in which the rest of the app prints. What became of a print is in its result: see `jobStatus`.

const storeCopyInTurn = createSerialQueue();
let transactionCopies = 0;

export async function sendBatch(
  jobs: Pick<PrintJob, 'restaurant_id' | 'id'>[],
  onClaimed?: OnClaimed,
  interactive = true,
): Promise<PrintBatchResult> {
  return batchResult(
    await Promise.all(jobs.map((job) => sendJob(job.restaurant_id, job.id, onClaimed, interactive))),
  );
}

/** Sends a job that nobody is waiting for. Staff hear of a new problem by a notice. */
export async function sendInBackground(restaurantId: string, jobId: number, onClaimed?: OnClaimed) {
  await reportBackgroundPrintResult(await sendJob(restaurantId, jobId, onClaimed, false));
}

/** The same for a caller that does not wait for the printer. Whatever fails here, a later pass tries again. */
export function startSending(
  { restaurant_id, id }: Pick<PrintJob, 'restaurant_id' | 'id'>,
  onClaimed?: OnClaimed,
) {
  sendInBackground(restaurant_id, id, onClaimed).catch((error) => console.warn('[Printing] Not sent', error));
}

/** Prints now, on every printer that accepts the document. Asking again retries only what has not printed. */
export async function printDocument(
  document: PrintDocument,
  onClaimed?: OnClaimed,
  extraDocuments: PrintDocument[] = [],
  interactive = true,
): Promise<PrintBatchResult> {
  return sendBatch(await enqueueDocuments(document, extraDocuments), onClaimed, interactive);
}

/** Stores a payment's document. Printers with automatic printing get it in the background. */
export async function preparePaymentPrint(document: PrintDocument) {
  for (const job of await enqueueDocuments(document)) {
    if (storedProfile(job.profile)?.autoPrint) startSending(job);
  }
}

async function copyFor(
  printer: PrinterProfile,
  document: PrintDocument,
  batch: PrintJob[],
): Promise<PrintJob> {
  const storeAs = (dedupKey: string) => enqueueDocument(document, printer, dedupKey);
  let job =
    batch.find((each) => isSamePrinter(printer, storedProfile(each.profile))) ??
    (await storeAs(printerJobKey(document.dedupKey, printer)));
  // A cancelled job never printed. Its replacement is keyed by it, so that the next press finds the same one.
  while (job.state === 'cancelled') job = await storeAs(`${document.dedupKey}:replaces:${job.id}`);
  return mayHavePrinted(job) ? reprintJob(document.restaurantId, job.id, 'Requested copy') : job;
}

/** A print button: the first press prints the document itself, and every later one a labelled copy. */
export async function printReceiptCopy(document: PrintDocument): Promise<PrintBatchResult> {
  const jobs = await storeCopyInTurn(async () => {
    const printers = await getDocumentProfiles(document);
    if (printers.length === 0)
      throw new Error('Enable a printer for this document type in Printer settings.');
    const batch = await enqueueDocuments(document);
    return Promise.all(printers.map((printer) => copyFor(printer, document, batch)));
  });
  return sendBatch(jobs);
}

/** A labelled reprint of a past transaction, which this device may never have printed. */
export async function printTransactionCopy(document: PrintDocument): Promise<PrintBatchResult> {
  const jobs = await storeCopyInTurn(async () => {
    if ((await getDocumentProfiles(document)).length === 0) {
      throw new Error(
        document.kind === 'kitchen'
          ? 'Assign a kitchen ticket printer in Settings first.'
          : 'Assign a customer copy printer in Settings first.',
      );
    }
    transactionCopies += 1;
    const dedupKey = `transaction-copy:${document.dedupKey}:${Date.now()}:${transactionCopies}`;
    return enqueueDocuments({ ...reprintDocument(document), dedupKey });
  });
  return sendBatch(jobs);
}
