import { randomBase36 } from '@/lib/randomText';
import type { DocumentKind } from '../../model/documents/printDocument';
import { printFailureText } from '../../model/jobs/printJob';
import { feedLines, INITIALISE } from '../../model/printers/escPos';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { finishAttempt, startAttempt } from '../jobs/attempts';
import { enqueueDocument } from '../jobs/enqueue';
import { type PrinterWriteResult, tookEveryByte } from './nativePrinter';
import { reachPrinter } from './printerAccess';
import { runPrinterOperation } from './printerQueues';
import { writeToPrinter } from './writeToPrinter';

const DEFAULT_FEED_LINES = 4;

/** The paper feed button. It stores no job. */
export function feedPrinter(profile: PrinterProfile): Promise<void> {
  return runPrinterOperation(profile, async () => {
    const device = await reachPrinter(profile, { refusal: () => 'USB access was not granted.' });
    const bytes = feedLines(profile.feedLines || DEFAULT_FEED_LINES);
    const result = await writeToPrinter(profile, device.id, bytes);
    if (!tookEveryByte(result, bytes)) throw new Error('Paper advance was incomplete. Check the printer.');
  });
}

export function assertDiagnosticDelivered(result: PrinterWriteResult, bytes: readonly number[]): void {
  if (!tookEveryByte(result, bytes)) {
    throw new Error('Diagnostic delivery was incomplete. Check the paper before reprinting.');
  }
}

/** Runs the caller's own write of a test ticket, and records it as a job so that it shows in the job list. */
export function recordBasicTextTest(
  restaurantId: string,
  kind: DocumentKind,
  profile: PrinterProfile,
  bytes: number[],
  write: () => Promise<PrinterWriteResult>,
): Promise<PrinterWriteResult> {
  return runPrinterOperation(profile, async () => {
    const document = {
      restaurantId,
      kind,
      reference: 'Basic text diagnostic',
      dedupKey: `basic-diagnostic:${Date.now()}:${randomBase36()}`,
      lines: String.fromCharCode(...bytes.slice(INITIALISE.length)).split('\n'),
    };
    const job = await enqueueDocument(document, { ...profile, cut: false, feedLines: 0 });
    const attempt = await startAttempt(job);
    try {
      const result = await write();
      assertDiagnosticDelivered(result, bytes);
      if (attempt) await finishAttempt(attempt, { state: 'sent', error: null });
      return result;
    } catch (error) {
      if (attempt) await finishAttempt(attempt, { state: 'unknown', error: printFailureText(error) });
      throw error;
    }
  });
}
