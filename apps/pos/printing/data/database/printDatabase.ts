import { onceSucceeded } from '@/lib/singleFlight';
import type { Database, SqlSession } from '@/platform/database';
import { openSoundDatabase } from '@/platform/soundDatabase';
import { initializePrintErrorLog } from './printErrorLog';
import { initializeQueueTables } from './queueTables';
import { initializeRoleTable } from './roleTable';
import { initializeReceiptSettings } from './settingsTables';

const RECOVER_INTERRUPTED_SENDS = `
  -- Nobody knows how much of them reached the paper, so they are left to staff and never sent again by themselves.
  UPDATE print_jobs
  SET state = 'unknown', error = 'App restarted during a send. Check the paper before reprinting.'
  WHERE state = 'sending';

  UPDATE print_attempts
  SET outcome = 'unknown', error = 'App restarted during a send.'
  WHERE outcome = 'sending';

  -- What staff were told of before the restart has left the screen.
  DELETE FROM print_background_notices;`;

const migrate = (database: Database) =>
  database.exclusive(async (transaction) => {
    await initializeQueueTables(transaction);
    await transaction.exec(RECOVER_INTERRUPTED_SENDS);
    await initializeRoleTable(transaction);
    await initializeReceiptSettings(transaction);
  });

/** The one handle of the printing database, migrated on first use. All its writes run in call order. */
export const printDatabase = onceSucceeded(async () => {
  const database = await openSoundDatabase('korvel-printing.db', migrate);
  // Printing goes on without the log; its upload tries to create it again.
  await initializePrintErrorLog(database).catch(() => undefined);
  return database;
});

export async function inPrintTransaction<Result>(work: (transaction: SqlSession) => Promise<Result>) {
  return (await printDatabase()).exclusive(work);
}

/** Stored times are all of one length, so that their order as text is their order in time. */
export const timestamp = (at = Date.now()) => new Date(at).toISOString();
