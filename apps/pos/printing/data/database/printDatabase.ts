import { onceSucceeded } from '@/lib/singleFlight';
import type { Database, SqlSession } from '@/platform/database';
import { openSoundDatabase } from '@/platform/soundDatabase';
import { showNotices } from '@/ui/notices/showNotices';
import { jobStatus } from '../../model/jobs/jobStatus';
import type { PrintJob } from '../../model/jobs/printJob';
import { initializePrintErrorLog } from './printErrorLog';
import { initializeQueueTables } from './queueTables';
import { initializeRoleTable } from './roleTable';
import { initializeReceiptSettings } from './settingsTables';

const INTERRUPTED = 'App restarted during a send. Check the paper before reprinting.';

/** Nobody knows how much of an interrupted send reached the paper, so it is left to staff and never sent again by itself. */
async function recoverInterruptedSends(session: SqlSession) {
  const interrupted = await session.all<Pick<PrintJob, 'id' | 'kind' | 'reference'>>(
    "SELECT id, kind, reference FROM print_jobs WHERE state = 'sending'",
  );
  await session.exec(`
    UPDATE print_jobs SET state = 'unknown', error = '${INTERRUPTED}' WHERE state = 'sending';

    UPDATE print_attempts
    SET outcome = 'unknown', error = 'App restarted during a send.'
    WHERE outcome = 'sending';

    -- What staff were told of before the restart has left the screen.
    DELETE FROM print_background_notices;`);
  showNotices(
    interrupted.map(({ reference, ...job }) => ({
      kind: 'error',
      lasting: true,
      title: `${job.kind === 'kitchen' ? 'Kitchen ticket' : 'Receipt'} ${reference}`,
      message: jobStatus({ ...job, state: 'unknown', error: INTERRUPTED }),
    })),
  );
}

const migrate = (database: Database) =>
  database.exclusive(async (transaction) => {
    await initializeQueueTables(transaction);
    await recoverInterruptedSends(transaction);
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
