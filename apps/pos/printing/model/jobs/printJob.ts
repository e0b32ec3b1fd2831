import { errorMessage } from '@/lib/errors';
import { isUsbPermissionRequired } from '@/lib/posErrorMessages';
import type { DocumentKind, PrintDocument } from '../documents/printDocument';

/**
 * - "queued": not tried yet. "blocked": tried, and nothing reached the printer. Only these two are ever sent.
 * - "sending": an attempt is running.
 * - "sent": the printer took every byte. "unknown": it may have taken some, and staff must look at the paper.
 * - "confirmed" and "cancelled" are final.
 */
export type PrintJobState = 'queued' | 'blocked' | 'sending' | 'sent' | 'unknown' | 'confirmed' | 'cancelled';

/** A row of `print_jobs`. The document, the profile and the bytes are JSON texts. */
export type PrintJob = {
  id: number;
  restaurant_id: string;
  kind: DocumentKind;
  reference: string;
  dedup_key: string | null;
  document: string;
  /** Null when no printer accepted the document at the time it was stored. */
  profile: string | null;
  /** The rendered ticket, kept for a retry, and the settings that it was rendered with. */
  bytes: string | null;
  encoding: string | null;
  state: PrintJobState;
  attempts: number;
  error: string | null;
  created_at: string;
  updated_at: string;
  /** On a reprint, the job that it copies. */
  parent_id: number | null;
  reprint_reason: string | null;
};

export type PrintJobSummary = Omit<PrintJob, 'dedup_key' | 'document' | 'profile' | 'bytes'>;

/** The job that most needs attention, with all the jobs of its batch. */
export type PrintBatchResult = PrintJob & { jobs: PrintJob[] };

type HasState = Pick<PrintJob, 'state'>;

export const isUnsent = ({ state }: HasState) => state === 'queued' || state === 'blocked';
export const isDelivered = ({ state }: HasState) => state === 'sent' || state === 'confirmed';
export const hasFailed = ({ state }: HasState) => state === 'blocked' || state === 'unknown';
/** Printing such a job again takes a labelled copy. */
export const mayHavePrinted = (job: HasState) => isDelivered(job) || job.state === 'unknown';

export const jobDocument = (job: PrintJob): PrintDocument => JSON.parse(job.document);

export function batchResult(jobs: PrintJob[]): PrintBatchResult {
  const representative = jobs.find((job) => !isDelivered(job)) ?? jobs[0];
  if (!representative) throw new Error('No printers are enabled for this order.');
  return { ...representative, jobs };
}

export const NOT_SENT_MARKER = '[PRINTER_NOT_SENT]';

/** Whether a failure proves that nothing reached the printer, which makes a retry safe. */
export function printerDefinitelyNotSent(failure: unknown): boolean {
  const message = errorMessage(failure);
  return message.includes(NOT_SENT_MARKER) || message.includes('[USB_NOT_SENT]');
}

const NO_PRINTER =
  /no printer is connected|assign a .* printer in settings|assigned printer is disconnected|bluetooth printer unavailable|could not reconnect to the bluetooth printer/i;

export const isPrinterMissing = (problem: string): boolean => NO_PRINTER.test(problem);

export const PRINTER_NOT_ENABLED =
  'This printer is not enabled for this document type. Update Printer settings or reassign this job.';

/** Whether the job waits for its printer, as others on that printer do. */
export const isPrinterAway = ({ state, error }: Pick<PrintJob, 'state' | 'error'>): boolean =>
  state === 'blocked' &&
  error !== null &&
  (error === PRINTER_NOT_ENABLED ||
    isPrinterMissing(error) ||
    printerDefinitelyNotSent(error) ||
    isUsbPermissionRequired(error));

export const printFailureText = (failure: unknown) => errorMessage(failure, 'Printer operation failed.');
