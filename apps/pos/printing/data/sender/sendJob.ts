import { isPosOffline } from '@/app/backend/posConnection';
import { createKeyedFlights } from '@/lib/singleFlight';
import {
  CLAIMED_ELSEWHERE,
  isUnsent,
  jobDocument,
  type PrintJob,
  printerDefinitelyNotSent,
  printFailureText,
} from '../../model/jobs/printJob';
import { type AttemptOutcome, finishAttempt, holdJob, startAttempt } from '../jobs/attempts';
import { getJob } from '../jobs/jobRows';
import { tookEveryByte } from '../printers/nativePrinter';
import { runPrinterOperation } from '../printers/transportQueues';
import { writeToPrinter } from '../printers/writeToPrinter';
import { clearBackgroundNotices } from './backgroundNotices';
import { claimOnlineOrder, giveBackTicket, type OnClaimed } from './claimOnlineOrder';
import { OrderCalledOff, type PreparedJob, prepareJob, printerOfJob } from './prepareJob';

const sharedByJob = createKeyedFlights<PrintJob>();

async function deliver(
  { document, deviceId, ticket }: PreparedJob,
  onClaimed?: OnClaimed,
): Promise<AttemptOutcome> {
  try {
    if (!(await claimOnlineOrder(document, onClaimed))) {
      return { state: 'cancelled', error: CLAIMED_ELSEWHERE };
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

/** Answers whether the job could be prepared: its printer is there, with or without paper. */
async function send(job: PrintJob, interactive: boolean, onClaimed?: OnClaimed): Promise<boolean> {
  const prepared = await prepareJob(job, interactive, onClaimed).catch((failure: unknown) =>
    holdJob(job, {
      state: failure instanceof OrderCalledOff ? 'cancelled' : 'blocked',
      error: printFailureText(failure),
    }),
  );
  if (!prepared) return false;
  const attempt = await startAttempt(job, prepared.ticket);
  if (attempt) await finishAttempt(attempt, await deliver(prepared, onClaimed));
  return true;
}

const warnOfOthers = (error: unknown) =>
  console.warn('[Printing] Other devices cannot take over a ticket', error);

/** While the printer here is away, another device may have printed the ticket, which then waits no longer. */
async function cancelIfPrintedElsewhere(job: PrintJob, onClaimed?: OnClaimed): Promise<void> {
  if (job.state !== 'blocked' || isPosOffline()) return;
  if (!(await claimOnlineOrder(jobDocument(job), onClaimed)))
    await holdJob(job, { state: 'cancelled', error: CLAIMED_ELSEWHERE });
}

const letOthersPrint = async (job: PrintJob) => giveBackTicket(jobDocument(job));

/**
 * Takes a queued or blocked job to its printer, and answers the job as it is afterwards. Printing problems are
 * recorded in the job, not thrown. A background send (`interactive` false) is sparing with USB prompts.
 */
export async function sendJob(
  restaurantId: string,
  jobId: number,
  onClaimed?: OnClaimed,
  interactive = true,
): Promise<PrintJob> {
  const current = () => getJob(restaurantId, jobId);

  /** Answers as `send` does. */
  async function sendInTurn(): Promise<boolean> {
    // Staff may have cancelled or reassigned it while it waited.
    const waiting = await current();
    return !isUnsent(waiting) || send(waiting, interactive, onClaimed);
  }

  // A job that cannot be read is blocked in its turn, and holds up no other.
  const printer = await printerOfJob(await current()).catch(() => null);
  // Staff may have given it to a printer that need not wait for the silent one.
  return sharedByJob(`${restaurantId}:${jobId}:${printer?.transport}`, async () => {
    const waiting = await current();
    if (!isUnsent(waiting)) return waiting;
    const wasPrepared = await runPrinterOperation(printer, sendInTurn);
    // Not in the printer's turn, which other tickets wait for.
    if (!wasPrepared) await cancelIfPrintedElsewhere(await current(), onClaimed).catch(warnOfOthers);
    const job = await current();
    if (job.state === 'sent') await clearBackgroundNotices(job).catch(() => undefined);
    letOthersPrint(job).catch(warnOfOthers);
    return job;
  });
}
