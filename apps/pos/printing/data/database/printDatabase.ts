import { onceSucceeded } from '@/lib/singleFlight';
import type { SqlSession } from '@/platform/database';
import { openDatabase } from '@/platform/sqlite';
import { initializePrintErrorLog } from './printErrorLog';
import { initializeQueueTables } from './queueTables';
import { initializeRoleTable } from './roleTable';
import { initializeReceiptSettings } from './settingsTables';

// A migration that fails is tried again on the same handle.
const openFile = onceSucceeded(() => openDatabase('korvel-printing.db'));

/** Nobody knows how much of an interrupted send reached the paper, so it is never sent again by itself. */
function recoverInterruptedSends(session: SqlSession) {
  return session.exec(`
    UPDATE print_jobs
    SET state = 'unknown', error = 'App restarted during a send. Check the paper before reprinting.'
    WHERE state = 'sending';

    UPDATE print_attempts
    SET outcome = 'unknown', error = 'App restarted during a send.'
    WHERE outcome = 'sending';`);
}

/** The one handle of the printing database, migrated on first use. All its writes run in call order. */
export const printDatabase = onceSucceeded(async () => {
  const database = await openFile();
  await database.exclusive(async (transaction) => {
    await initializeQueueTables(transaction);
    await recoverInterruptedSends(transaction);
    await initializeRoleTable(transaction);
    await initializeReceiptSettings(transaction);
  });
  // Printing goes on without the log; its upload tries to create it again.
  await initializePrintErrorLog(database).catch(() => undefined);
  return database;
});

export async function inPrintTransaction<Result>(work: (transaction: SqlSession) => Promise<Result>) {
  return (await printDatabase()).exclusive(work);
}

/** Stored times are all of one length, so that their order as text is their order in time. */
export const timestamp = (at = Date.now()) => new Date(at).toISOString();
