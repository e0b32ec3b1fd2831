import { deviceDateText } from '@/lib/dateText';
import { customerErrorMessage, isUsbPermissionRequired } from '@/lib/posErrorMessages';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import { jobStatus, jobTitle } from '../../model/jobs/jobStatus';
import { hasFailed, isPrinterAway, PRINTER_NOT_ENABLED, type PrintJob } from '../../model/jobs/printJob';
import {
  type PrinterProfile,
  printerProfileIdentity,
  storedProfile,
} from '../../model/printers/printerProfile';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNRESOLVED } from '../database/queueTables';
import { PRINTS_BY_ITSELF } from '../jobs/dueJobs';

const HALF_A_DAY_MS = 12 * 3_600_000;
/** By then the night's staff have gone home. */
const NIGHT_END_MS = 5 * 3_600_000;

// Staff read one notice for each printer that is in trouble, however many prints wait for it, and one for each print that
// is in doubt. It stays until they dismiss it, or until that is over.

const printerKeyOf = (profile: PrinterProfile | null) =>
  `printer:${profile ? printerProfileIdentity(profile) : 'none'}`;

const noticeKeys = (job: PrintJob) => ({
  printerKey: printerKeyOf(storedProfile(job.profile)),
  jobKey: `job:${job.id}`,
});

/** Whether prints wait for this printer, as far as staff have been told. */
export async function isInTrouble(restaurantId: string, printer: PrinterProfile): Promise<boolean> {
  const sql = 'SELECT 1 FROM print_background_notices WHERE restaurant_id = ? AND notice_key = ?';
  return (await (await printDatabase()).first(sql, [restaurantId, printerKeyOf(printer)])) !== null;
}

async function endTroubles(restaurantId: string, keys: string[]): Promise<void> {
  const sql = `DELETE FROM print_background_notices
    WHERE restaurant_id = ? AND notice_key IN (SELECT value FROM json_each(?))`;
  await (await printDatabase()).run(sql, [restaurantId, JSON.stringify(keys)]);
  withdraw(...keys);
}

/** After a print has gone through, the next problem of that job or printer is news again. */
export async function clearBackgroundNotices(job: PrintJob): Promise<void> {
  const { printerKey, jobKey } = noticeKeys(job);
  await endTroubles(job.restaurant_id, [printerKey, jobKey]);
}

/** Tells staff of a problem once a day, however often the print is tried: those of the morning have not read last night's notice. */
export async function reportBackgroundPrintResult(job: PrintJob): Promise<void> {
  if (!hasFailed(job)) return;

  const { printerKey, jobKey } = noticeKeys(job);
  const database = await printDatabase();
  const printer = await database.first<{ name: string }>(
    "SELECT name FROM saved_printers WHERE restaurant_id = ? AND 'printer:' || id = ?",
    [job.restaurant_id, printerKey],
  );
  // One that is only switched off for such prints goes on with others, which must neither end nor repeat this notice.
  const sharedKey = printer && job.error === PRINTER_NOT_ENABLED ? `off:${printerKey}` : printerKey;
  const isShared = isPrinterAway(job);
  const key = isShared ? sharedKey : jobKey;
  const problem = customerErrorMessage(job.error ?? 'Printer unavailable.');
  const day = deviceDateText(new Date(Date.now() - NIGHT_END_MS));
  const { changes } = await database.run(
    `INSERT INTO print_background_notices (restaurant_id, notice_key, signature) VALUES (?, ?, ?)
     ON CONFLICT (restaurant_id, notice_key) DO UPDATE SET signature = excluded.signature
     WHERE signature <> excluded.signature`,
    [job.restaurant_id, key, `${day}:${job.state}:${problem}`],
  );
  if (changes === 0) return;
  const kind = isUsbPermissionRequired(problem) ? 'info' : 'error';
  const title = isShared ? 'Printing' : jobTitle(job);
  const message = [isShared && printer?.name, jobStatus(job)].filter(Boolean).join(' · ');
  showNotices([{ kind, lasting: true, title, message, key }]);
}

/** Staff have looked at the paper of a print in doubt, and made another. */
const IS_REPRINTED =
  'EXISTS (SELECT 1 FROM print_jobs AS copy WHERE copy.id > print_jobs.id AND copy.parent_id = print_jobs.id)';

/** Ends the troubles that staff have settled themselves: nothing waits any more, or they have seen to the print in doubt. */
async function endSettledTroubles(restaurantId: string): Promise<void> {
  const settled = await (await printDatabase()).all<{ notice_key: string }>(
    `SELECT notice_key FROM print_background_notices AS notice
     WHERE restaurant_id = ? AND NOT EXISTS (
       SELECT 1 FROM print_jobs INDEXED BY print_jobs_unresolved
       WHERE print_jobs.restaurant_id = notice.restaurant_id AND ${IS_UNRESOLVED}
         AND CASE WHEN notice_key GLOB 'job:*' THEN notice_key = 'job:' || id AND NOT ${IS_REPRINTED}
                  ELSE state <> 'unknown' AND ${PRINTS_BY_ITSELF} END
     )`,
    [restaurantId],
  );
  if (settled.length > 0)
    await endTroubles(
      restaurantId,
      settled.map((row) => row.notice_key),
    );
}

/** Keeps the notices true. After a restart it tells anew of the prints that were in doubt, unless they are long past. */
export async function followTroubles(restaurantId: string): Promise<void> {
  await endSettledTroubles(restaurantId);
  const untold = await (await printDatabase()).all<PrintJob>(
    `SELECT * FROM print_jobs INDEXED BY print_jobs_unresolved
     WHERE restaurant_id = ? AND ${IS_UNRESOLVED} AND state = 'unknown' AND updated_at > ? AND NOT EXISTS (
       SELECT 1 FROM print_background_notices AS notice
       WHERE notice.restaurant_id = print_jobs.restaurant_id AND notice_key = 'job:' || id
     ) AND NOT ${IS_REPRINTED}`,
    [restaurantId, timestamp(Date.now() - HALF_A_DAY_MS)],
  );
  for (const job of untold) await reportBackgroundPrintResult(job);
}
