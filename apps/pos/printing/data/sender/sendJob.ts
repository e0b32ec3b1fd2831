import { createKeyedFlights } from '@/lib/singleFlight';
import {
  isUnsent,
  type PrintJob,
  printerDefinitelyNotSent,
  printFailureText,
} from '../../model/jobs/printJob';
import { type AttemptOutcome, finishAttempt, holdJob, startAttempt } from '../jobs/attempts';
import { endRest } from '../jobs/dueJobs';
import { getJob } from '../jobs/jobRows';
import { tookEveryByte } from '../printers/nativePrinter';
import { runInBackground, runPrinterOperation } from '../printers/printerQueues';
import { writeToPrinter } from '../printers/writeToPrinter';
import { clearBackgroundNotices } from './backgroundNotices';
import { claimOnlineOrder, type OnClaimed } from './claimOnlineOrder';
import { type PreparedJob, PrintUnwanted, prepareJob, printerOfJob } from './prepareJob';

const sharedByJob = createKeyedFlights<PrintJob>();

async function deliver(
  { document, deviceId, ticket }: PreparedJob,
  onClaimed?: OnClaimed,
): Promise<AttemptOutcome> {
  try {
    if (!(await claimOnlineOrder(document, onClaimed))) {
      const error = 'Online receipt already claimed by this POS or no longer eligible for auto-print.';
      return { state: 'cancelled', error };
    }
  } catch (failure) {
    return { state: 'blocked', error: printFailureText(failure) };
  }

  try {
    const result = await writeToPrinter(ticket.profile, deviceId, ticket.bytes);
    if (tookEveryByte(result, ticket.bytes)) return { state: 'sent', error: null };
    return { state: 'unknown', error: 'Printer delivery was incomplete. Check the paper before reprinting.' };
  } catch (failure) {
    // Unless it is certain that nothing left, a retry could print the ticket twice.
    return {
      state: printerDefinitelyNotSent(failure) ? 'blocked' : 'unknown',
      error: printFailureText(failure),
    };
  }
}

async function send(job: PrintJob, interactive: boolean, onClaimed?: OnClaimed): Promise<void> {
  const prepared = await prepareJob(job, interactive).catch((failure: unknown) =>
    holdJob(job, {
      state: failure instanceof PrintUnwanted ? 'cancelled' : 'blocked',
      error: printFailureText(failure),
    }),
  );
  const attempt = prepared && (await startAttempt(job, prepared.ticket));
  if (attempt) await finishAttempt(attempt, await deliver(prepared, onClaimed));
}

/**
 * Takes a queued or blocked job to its printer, and answers the job as it is afterwards. Printing problems are
 * recorded in the job, not thrown. A background send (`interactive` false) is sparing with USB prompts.
 */
export function sendJob(restaurantId: string, jobId: number, onClaimed?: OnClaimed, interactive = true) {
  const current = () => getJob(restaurantId, jobId);

  async function sendInTurn(): Promise<PrintJob> {
    // Staff may have cancelled or reassigned it while it waited.
    const waiting = await current();
    if (!isUnsent(waiting)) return waiting;
    await send(waiting, interactive, onClaimed);
    const job = await current();
    if (job.state === 'sent')
      await Promise.all([endRest(job), clearBackgroundNotices(job)]).catch(() => undefined);
    return job;
  }

  const run = interactive ? runPrinterOperation : runInBackground;
  return sharedByJob(`${restaurantId}:${jobId}`, async () => {
    const job = await current();
    return isUnsent(job) ? run(await printerOfJob(job), sendInTurn) : job;
  });
}
