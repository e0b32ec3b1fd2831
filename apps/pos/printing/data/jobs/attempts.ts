import type { PrintJob } from '../../model/jobs/printJob';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { inPrintTransaction, printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';

// Every change here names the state that it expects, so whatever staff did to the job meanwhile stands.

/** A banquet's ticket is some megabytes. Storing and reading them at each retry would hold up the app, so it is drawn anew. */
const MAX_KEPT_BYTES = 1_000_000;

/** A ticket ready for its printer. `encoding` names the settings that it was rendered with. */
export type RenderedTicket = { profile: PrinterProfile; bytes: number[]; encoding: string };

export type Attempt = { id: number; jobId: number; ticket?: RenderedTicket };

export type AttemptOutcome = { state: 'sent' | 'unknown' | 'blocked' | 'cancelled'; error: string | null };

/** For a job that did not come to an attempt. */
export async function holdJob(job: PrintJob, { state, error }: AttemptOutcome): Promise<void> {
  await (await printDatabase()).run(
    `UPDATE print_jobs
     SET state = ?, error = ?, updated_at = ?, bytes = CASE WHEN ? = 'cancelled' THEN NULL ELSE bytes END
     WHERE id = ? AND ${IS_UNSENT}`,
    [state, error, timestamp(), state, job.id],
  );
}

/**
 * Recorded before the first byte leaves, so that a restart finds the job "sending". Null when the job is no
 * longer to be sent.
 */
export function startAttempt(job: PrintJob, ticket?: RenderedTicket): Promise<Attempt | null> {
  return inPrintTransaction(async (transaction) => {
    const now = timestamp();
    const { changes } = await transaction.run(
      `UPDATE print_jobs
       SET state = 'sending', attempts = attempts + 1, error = NULL, updated_at = ?,
           profile = coalesce(?, profile), encoding = ?, bytes = NULL
       WHERE id = ? AND ${IS_UNSENT}`,
      [now, ticket ? JSON.stringify(ticket.profile) : null, ticket?.encoding ?? null, job.id],
    );
    if (changes === 0) return null;
    const { lastInsertRowId } = await transaction.run(
      "INSERT INTO print_attempts (job_id, started_at, outcome) VALUES (?, ?, 'sending')",
      [job.id, now],
    );
    return { id: lastInsertRowId, jobId: job.id, ticket };
  });
}

export function finishAttempt(
  { id, jobId, ticket }: Attempt,
  { state, error }: AttemptOutcome,
): Promise<void> {
  // Only a retry reads the bytes. A page is some hundred kilobytes of them, and jobs are kept for good.
  const isKept = state === 'blocked' && ticket && ticket.bytes.length <= MAX_KEPT_BYTES;
  const bytes = isKept ? JSON.stringify(ticket.bytes) : null;
  return inPrintTransaction(async (transaction) => {
    const now = timestamp();
    await transaction.run('UPDATE print_attempts SET outcome = ?, error = ?, finished_at = ? WHERE id = ?', [
      state,
      error,
      now,
      id,
    ]);
    await transaction.run(
      "UPDATE print_jobs SET state = ?, error = ?, updated_at = ?, bytes = ? WHERE id = ? AND state = 'sending'",
      [state, error, now, bytes, jobId],
    );
  });
}
