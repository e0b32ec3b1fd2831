import type { SqlSession } from '@/platform/database';
import type { PrintDocument } from '../../model/documents/printDocument';
import type { PrintJob, PrintJobSummary } from '../../model/jobs/printJob';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNRESOLVED } from '../database/queueTables';

const LISTED_JOBS = 100;

export async function getJob(restaurantId: string, id: number): Promise<PrintJob> {
  const sql = 'SELECT * FROM print_jobs WHERE restaurant_id = ? AND id = ?';
  const job = await (await printDatabase()).first<PrintJob>(sql, [restaurantId, id]);
  if (!job) throw new Error('Print job not found for this restaurant.');
  return job;
}

/**
 * The newest jobs, without their large columns. A failed job stays listed until it is resolved: a busy hour would
 * otherwise push it out, and this list is the only place where staff can find it.
 */
export async function listJobs(restaurantId: string): Promise<PrintJobSummary[]> {
  return (await printDatabase()).all(
    `SELECT id, restaurant_id, kind, reference, encoding, state, attempts, error, created_at, updated_at,
            parent_id, reprint_reason
     FROM print_jobs
     WHERE id IN (
       SELECT id FROM (SELECT id FROM print_jobs WHERE restaurant_id = ? ORDER BY id DESC LIMIT ${LISTED_JOBS})
       UNION ALL
       SELECT id FROM (
         SELECT id FROM print_jobs INDEXED BY print_jobs_unresolved
         WHERE restaurant_id = ? AND ${IS_UNRESOLVED} ORDER BY id DESC LIMIT ${LISTED_JOBS}
       )
     )
     ORDER BY id DESC`,
    [restaurantId, restaurantId],
  );
}

type NewJob = {
  document: PrintDocument;
  dedupKey: string | null;
  /** As JSON. */
  profile: string | null;
  storedAt?: string;
  reprintOf?: { id: number; reason: string };
};

/** Answers the new job's id. */
export async function insertJob(session: SqlSession, job: NewJob): Promise<number> {
  const { document, storedAt = timestamp(), reprintOf } = job;
  const { lastInsertRowId } = await session.run(
    `INSERT INTO print_jobs
       (restaurant_id, kind, reference, dedup_key, document, profile, created_at, updated_at, parent_id, reprint_reason)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      document.restaurantId,
      document.kind,
      document.reference,
      job.dedupKey,
      JSON.stringify(document),
      job.profile,
      storedAt,
      storedAt,
      reprintOf?.id ?? null,
      reprintOf?.reason ?? null,
    ],
  );
  return lastInsertRowId;
}

export async function jobIdOfKey(session: SqlSession, restaurantId: string, dedupKey: string) {
  const sql = 'SELECT id FROM print_jobs WHERE restaurant_id = ? AND dedup_key = ?';
  return (await session.first<{ id: number }>(sql, [restaurantId, dedupKey]))?.id ?? null;
}

/** The jobs stored under a document's key: its batch, or a job that was stored alone. */
export async function storedJobIds(session: SqlSession, restaurantId: string, dedupKey: string) {
  const sql = 'SELECT job_ids FROM print_batches WHERE restaurant_id = ? AND dedup_key = ?';
  const batch = await session.first<{ job_ids: string }>(sql, [restaurantId, dedupKey]);
  if (batch) return JSON.parse(batch.job_ids) as number[];
  const lone = await jobIdOfKey(session, restaurantId, dedupKey);
  return lone === null ? [] : [lone];
}

/** The key itself or, for a document that must print although its key is taken, the next one that is free. */
export async function unusedDedupKey(restaurantId: string, wanted: string): Promise<string> {
  const database = await printDatabase();
  for (let turn = 1; ; turn++) {
    const key = turn === 1 ? wanted : `${wanted}:${turn}`;
    if ((await storedJobIds(database, restaurantId, key)).length === 0) return key;
  }
}
