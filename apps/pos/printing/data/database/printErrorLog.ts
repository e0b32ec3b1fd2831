import type { Database } from '@/platform/database';
import { migrateOnce } from './migrationSteps';
import { jsonField } from './queueTables';

const PRINTER_FIELDS = ['transport', 'vendorId', 'productId', 'serial', 'address', 'driver'];

/** The event of the job row with the given name. It holds nothing of the document, and so no customer. */
const insertEventOf = (job: string) => `
  INSERT INTO print_error_events (event_id, restaurant_id, payload)
  SELECT lower(hex(randomblob(16))), ${job}.restaurant_id, json_object(
    'job_id', ${job}.id,
    'reference', substr(${job}.reference, 1, 200),
    'kind', ${job}.kind,
    'state', ${job}.state,
    'error', substr(${job}.error, 1, 2000),
    'attempts', ${job}.attempts,
    'occurred_at', ${job}.updated_at,
    'printer', json_object(${PRINTER_FIELDS.map((name) => `'${name}', ${jsonField(`${job}.profile`, name)}`).join()})
  )`;

const ERROR_LOG = `
  CREATE TABLE IF NOT EXISTS print_error_events (
    event_id TEXT PRIMARY KEY,
    restaurant_id TEXT NOT NULL,
    payload TEXT NOT NULL,
    uploaded INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS print_error_events_pending ON print_error_events (restaurant_id, uploaded);

  CREATE TRIGGER IF NOT EXISTS print_error_capture AFTER UPDATE ON print_jobs
  WHEN NEW.error IS NOT NULL AND (NEW.error IS NOT OLD.error OR NEW.state IS NOT OLD.state)
  BEGIN ${insertEventOf('NEW')}; END;`;

/** The log of print errors that awaits upload. A trigger writes it, so that no failure can be forgotten. */
export function initializePrintErrorLog(database: Database): Promise<void> {
  return database.exclusive(async (transaction) => {
    await transaction.exec(ERROR_LOG);
    const earlierErrors = `${insertEventOf('job')} FROM print_jobs AS job WHERE job.error IS NOT NULL`;
    await migrateOnce(transaction, 'remote-print-errors-v1', earlierErrors);
  });
}
