import { createSerialQueue } from '@/lib/serialQueue';
import type { PrintDocument } from '../model/documents/printDocument';
import { reprintDocument } from '../model/documents/reprintDocument';
import {
  batchResult,
  CLAIMED_ELSEWHERE,
  mayHavePrinted,
  type PrintBatchResult,
  type PrintJob,
  printFailureText,
} from '../model/jobs/printJob';
import { isSamePrinter, type PrinterProfile, storedProfile } from '../model/printers/printerProfile';
import { enqueueDocument, enqueueDocuments, printerJobKey } from './jobs/enqueue';
import { reprintJob } from './jobs/jobActions';
import { getDocumentProfiles } from './printers/printerRoles';
import { type PrintNotify, reportBackgroundPrintResult } from './sender/backgroundNotices';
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

/** Sends a job that nobody is waiting for. Never fails: a new problem goes to `notify`. */
export async function sendInBackground(
  restaurantId: string,
  jobId: number,
  notify?: PrintNotify,
  onClaimed?: OnClaimed,
) {
  try {
    const job = await sendJob(restaurantId, jobId, onClaimed, false);
    if (notify) await reportBackgroundPrintResult(job, notify);
  } catch (failure) {
    notify?.(printFailureText(failure));
  }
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
export async function preparePaymentPrint(document: PrintDocument, notify?: PrintNotify) {
  for (const job of await enqueueDocuments(document)) {
    if (storedProfile(job.profile)?.autoPrint) void sendInBackground(job.restaurant_id, job.id, notify);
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
  const result = await sendBatch(jobs);
  // Another device has printed it meanwhile. Staff want it here.
  return result.error === CLAIMED_ELSEWHERE ? printReceiptCopy(document) : result;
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
