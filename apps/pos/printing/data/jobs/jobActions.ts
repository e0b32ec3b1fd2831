import { reprintDocument } from '../../model/documents/reprintDocument';
import { isUnsent, jobDocument, mayHavePrinted, type PrintJob } from '../../model/jobs/printJob';
import { isSamePrinter, storedProfile } from '../../model/printers/printerProfile';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNSENT } from '../database/queueTables';
import { getDocumentProfiles } from '../printers/printerRoles';
import { getJob, insertJob } from './jobRows';

export const MAX_REASON_LENGTH = 160;

/** Staff confirm that the paper printed, or cancel a job that was not sent. */
export async function markJob(restaurantId: string, id: number, state: 'confirmed' | 'cancelled') {
  const job = await getJob(restaurantId, id);
  const isAllowed = state === 'confirmed' ? job.state === 'sent' || job.state === 'unknown' : isUnsent(job);
  if (!isAllowed) throw new Error('This job cannot be changed while sending or after it is resolved.');
  await (await printDatabase()).run(
    'UPDATE print_jobs SET state = ?, updated_at = ?, bytes = NULL WHERE id = ? AND state = ?',
    [state, timestamp(), id, job.state],
  );
}

/** Stores a labelled copy for the same printer, without sending it. */
export async function reprintJob(restaurantId: string, id: number, typedReason: string): Promise<PrintJob> {
  const reason = typedReason.trim();
  if (!reason || typedReason.length > MAX_REASON_LENGTH)
    throw new Error('Enter a reprint reason (1–160 characters).');
  const job = await getJob(restaurantId, id);
  if (!mayHavePrinted(job)) throw new Error('Retry the existing queued job instead of creating a copy.');
  const copyId = await insertJob(await printDatabase(), {
    document: reprintDocument(jobDocument(job), [`Original print job: ${id}`, `Reason: ${reason}`]),
    dedupKey: null,
    profile: job.profile,
    reprintOf: { id, reason },
  });
  return getJob(restaurantId, copyId);
}

/** Binds an unsent job to its printer's current settings, or to the only printer that accepts it now. */
export async function reassignUnsentJob(restaurantId: string, id: number): Promise<void> {
  const job = await getJob(restaurantId, id);
  const candidates = await getDocumentProfiles(jobDocument(job));
  const bound = storedProfile(job.profile);
  const profile =
    candidates.find((candidate) => isSamePrinter(candidate, bound)) ??
    (candidates.length === 1 ? candidates[0] : undefined);
  if (!profile) throw new Error(`Assign a ${job.kind} printer first.`);
  const { changes } = await (await printDatabase()).run(
    `UPDATE print_jobs SET profile = ?, bytes = NULL, encoding = NULL, state = 'queued', error = NULL
     WHERE id = ? AND ${IS_UNSENT}`,
    [JSON.stringify(profile), id],
  );
  if (changes === 0) throw new Error('Only unsent jobs can change printer assignment.');
}

/** Cancels every blocked job, and answers how many there were. */
export async function cancelFailedPrints(restaurantId: string): Promise<number> {
  const { changes } = await (await printDatabase()).run(
    "UPDATE print_jobs SET state = 'cancelled', updated_at = ?, bytes = NULL WHERE restaurant_id = ? AND state = 'blocked'",
    [timestamp(), restaurantId],
  );
  return changes;
}
