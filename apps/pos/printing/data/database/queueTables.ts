/*
 * Creates the tables and partial indexes of the print queue, and exports the SQL conditions that
 * those indexes are built on. Queries share the conditions as text, so that SQLite can match them
 * to an index. The script runs at each opening of the database, hence IF NOT EXISTS throughout;
 * columns that came later are added after it, where they are lacking.
 */
import type { SqlSession } from '@/platform/database';
import { addTextColumn } from './migrationSteps';

/**
 * A blocked job is both unsent and unresolved, while a queued one is only unsent.
 */
export const IS_UNSENT = "state IN ('queued', 'blocked')";
/** Tried, and neither known to have printed nor given up. */
export const IS_UNRESOLVED = "state IN ('blocked', 'sending', 'unknown')";

/** A field of a JSON column, or NULL where the column holds no JSON. */
export const jsonField = (column: string, field: string) =>
  `CASE WHEN json_valid(${column}) THEN json_extract(${column}, '$.${field}') END`;

// Jobs are never deleted, and customer copies that nobody asked for stay queued for good. Each resume pass has an
// index of just its own jobs, which SQLite uses only for a query that repeats the condition word for word.
export const AWAITS_AUTOMATIC_PRINT = `${IS_UNSENT} AND parent_id IS NULL AND ${jsonField('profile', 'autoPrint')} = 1`;
/**
 * A document that is not JSON, or has no onlineOrderId, yields NULL and stays out of the index.
 */
export const AWAITS_ONLINE_PRINT = `${IS_UNSENT} AND ${jsonField('document', 'onlineOrderId')} IS NOT NULL`;
/**
 * GLOB is case-sensitive and matches the whole key, so 'pos-fire:7' fits and 'x-pos-fire:7' does
 * not. A job without a key gives NULL and is left out.
 */
export const AWAITS_TICKET_PRINT = `${IS_UNSENT} AND dedup_key GLOB 'pos-fire:*'`;

/**
 * IF NOT EXISTS compares names only. A column or condition changed here does not reach a file that
 * already has the table or index: a new column needs addTextColumn as well, and a changed
 * condition needs its index dropped or renamed. Jobs with a NULL dedup_key never collide, because
 * SQLite's UNIQUE treats NULLs as distinct.
 */
const QUEUE_TABLES = `
  CREATE TABLE IF NOT EXISTS print_migrations (name TEXT PRIMARY KEY);

  CREATE TABLE IF NOT EXISTS print_jobs (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    restaurant_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    reference TEXT NOT NULL,
    dedup_key TEXT,
    document TEXT NOT NULL,
    profile TEXT,
    bytes TEXT,
    encoding TEXT,
    state TEXT NOT NULL DEFAULT 'queued',
    attempts INTEGER NOT NULL DEFAULT 0,
    error TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    parent_id INTEGER,
    reprint_reason TEXT,
    UNIQUE (restaurant_id, dedup_key)
  );
  CREATE INDEX IF NOT EXISTS print_jobs_location ON print_jobs (restaurant_id, id DESC);
  CREATE INDEX IF NOT EXISTS print_jobs_sending ON print_jobs (id) WHERE state = 'sending';
  CREATE INDEX IF NOT EXISTS print_jobs_unresolved ON print_jobs (restaurant_id, id DESC) WHERE ${IS_UNRESOLVED};
  CREATE INDEX IF NOT EXISTS print_jobs_automatic ON print_jobs (restaurant_id, updated_at, id)
    WHERE ${AWAITS_AUTOMATIC_PRINT};
  CREATE INDEX IF NOT EXISTS print_jobs_online ON print_jobs (restaurant_id, updated_at, id)
    WHERE ${AWAITS_ONLINE_PRINT};
  CREATE INDEX IF NOT EXISTS print_jobs_fired ON print_jobs (restaurant_id, updated_at, id)
    WHERE ${AWAITS_TICKET_PRINT};

  CREATE TABLE IF NOT EXISTS print_attempts (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    job_id INTEGER NOT NULL,
    started_at TEXT NOT NULL,
    finished_at TEXT,
    outcome TEXT NOT NULL,
    error TEXT
  );
  CREATE INDEX IF NOT EXISTS print_attempts_sending ON print_attempts (id) WHERE outcome = 'sending';

  -- The jobs made from one document, one for each printer that accepted it.
  CREATE TABLE IF NOT EXISTS print_batches (
    restaurant_id TEXT NOT NULL,
    dedup_key TEXT NOT NULL,
    job_ids TEXT NOT NULL,
    PRIMARY KEY (restaurant_id, dedup_key)
  );

  -- The online orders that this device has claimed, and prints for good.
  CREATE TABLE IF NOT EXISTS online_print_claims (
    restaurant_id TEXT NOT NULL,
    order_id TEXT NOT NULL,
    is_test INTEGER NOT NULL,
    PRIMARY KEY (restaurant_id, order_id, is_test)
  );

  -- Fired tickets that are stored here, while the backend has yet to hear so.
  CREATE TABLE IF NOT EXISTS ticket_print_acknowledgements (
    restaurant_id TEXT NOT NULL,
    order_id TEXT NOT NULL,
    device_key TEXT NOT NULL,
    PRIMARY KEY (restaurant_id, order_id)
  );

  -- The problem that staff were last told of, for each printer or job.
  CREATE TABLE IF NOT EXISTS print_background_notices (
    restaurant_id TEXT NOT NULL,
    notice_key TEXT NOT NULL,
    signature TEXT NOT NULL,
    PRIMARY KEY (restaurant_id, notice_key)
  );`;

/**
 * Has to run before any migrateOnce, which records its work in print_migrations. The indexes are
 * created before the columns below are added, so on an old file an index in the script could not
 * name one of those.
 */
export async function initializeQueueTables(transaction: SqlSession): Promise<void> {
  await transaction.exec(QUEUE_TABLES);
  // The script's table lacks this column, so a new file gets it here too.
  await addTextColumn(transaction, 'online_print_claims', 'batch_key');
  // New files already have it from the script. In older ones, existing jobs get NULL.
  await addTextColumn(transaction, 'print_jobs', 'encoding');
}
