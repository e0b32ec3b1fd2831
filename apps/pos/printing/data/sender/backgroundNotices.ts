import { hasPassed } from '@/lib/hasPassed';
import { customerErrorMessage, isUsbPermissionRequired } from '@/lib/posErrorMessages';
import { showNotices } from '@/ui/notices/showNotices';
import { jobStatus } from '../../model/jobs/jobStatus';
import { isDelivered, type PrintJob, printerDefinitelyNotSent } from '../../model/jobs/printJob';
import type { RoutedDocument } from '../../model/printers/documentRouting';
import {
  type PrinterProfile,
  printerProfileIdentity,
  storedProfile,
} from '../../model/printers/printerProfile';
import { printDatabase, timestamp } from '../database/printDatabase';
import { IS_UNRESOLVED } from '../database/queueTables';
import { AUTOMATIC_PRINTS, PRINTS_BY_ITSELF } from '../jobs/dueJobs';
import { isAttached } from '../printers/printerAccess';
import { getDocumentProfiles } from '../printers/printerRoles';

/** `force` marks a problem that staff have not been told of yet. */
export type PrintNotify = (message: string, force?: boolean) => void;

/** Long enough for every device to have asked for what is free to print. */
export const HEAD_START_MS = 15_000;

/** The trouble of the notices about online orders' prints. */
export const ONLINE_PRINTS = 'online prints';

/**
 * Stays until staff dismiss it or its trouble is over, beside those of other troubles with the same title. A printer that
 * only asks for access is not broken.
 */
export function showPrintTrouble(title: string, message: string, trouble?: string): void {
  const kind = isUsbPermissionRequired(message) ? 'info' : 'error';
  showNotices([{ kind, lasting: true, title, message, key: trouble }]);
}

const printerKeyOf = (profile: PrinterProfile) => `printer:${printerProfileIdentity(profile)}`;

function noticeKeys(job: PrintJob) {
  const profile = storedProfile(job.profile);
  const jobKey = `job:${job.id}`;
  return { jobKey, printerKey: profile ? printerKeyOf(profile) : jobKey };
}

/** Whether the last print in the background did not reach this printer. */
async function isOutOfReach(restaurantId: string, printer: PrinterProfile): Promise<boolean> {
  const sql = 'SELECT 1 FROM print_background_notices WHERE restaurant_id = ? AND notice_key = ?';
  return (await (await printDatabase()).first(sql, [restaurantId, printerKeyOf(printer)])) !== null;
}

/** Whether this device has a printer for the document that seems to work. */
export async function canPrint(document: RoutedDocument): Promise<boolean> {
  for (const printer of await getDocumentProfiles(document))
    if ((await isAttached(printer)) && !(await isOutOfReach(document.restaurantId, printer))) return true;
  return false;
}

/**
 * After a print has gone through, the next problem of that job or printer is news again. One that was away is back, and
 * staff may take that for the end of the trouble, so any other that still is becomes news too.
 */
export async function clearBackgroundNotices(job: PrintJob): Promise<void> {
  const { jobKey, printerKey } = noticeKeys(job);
  const database = await printDatabase();
  const { changes } = await database.run(
    'DELETE FROM print_background_notices WHERE restaurant_id = ? AND notice_key IN (?, ?)',
    [job.restaurant_id, printerKey, jobKey],
  );
  if (changes === 0) return;
  await database.run(
    "UPDATE print_background_notices SET signature = '' WHERE restaurant_id = ? AND notice_key GLOB 'printer:*'",
    [job.restaurant_id],
  );
}

/**
 * The kinds of prints whose trouble is over, so that the next is news, also on a printer that is still without paper. None
 * is while anything waits, as one notice may stand for all. A print in doubt, which staff may never settle, keeps its own.
 */
export async function endedPrintTroubles(restaurantId: string) {
  const database = await printDatabase();
  const { fired, paid, online } = AUTOMATIC_PRINTS;
  const left = await database.first<Record<'waiting' | 'fired' | 'paid' | 'online', number | null>>(
    `SELECT max(state <> 'unknown') AS waiting, max(${fired}) AS fired, max(${paid}) AS paid, max(${online}) AS online
     FROM print_jobs INDEXED BY print_jobs_unresolved
     WHERE restaurant_id = ? AND ${IS_UNRESOLVED} AND ${PRINTS_BY_ITSELF}`,
    [restaurantId],
  );
  if (!left || left.waiting) return {};
  const ofPrinters = "print_background_notices WHERE restaurant_id = ? AND notice_key GLOB 'printer:*'";
  if (await database.first(`SELECT 1 FROM ${ofPrinters}`, [restaurantId]))
    await database.run(`DELETE FROM ${ofPrinters}`, [restaurantId]);
  return { fired: !left.fired, paid: !left.paid, online: !left.online };
}

const IN_MIND_MS = 3_600_000;

/** Each notice takes the place of the last, which staff may not have seen: so it names what else has to be checked. */
async function alsoInDoubt({ restaurant_id, id }: PrintJob): Promise<string> {
  const others = await (await printDatabase()).all<{ id: number }>(
    `SELECT id FROM print_jobs INDEXED BY print_jobs_unresolved
     WHERE restaurant_id = ? AND ${IS_UNRESOLVED} AND state = 'unknown' AND ${PRINTS_BY_ITSELF}
       AND id <> ? AND updated_at > ? ORDER BY id`,
    [restaurant_id, id, timestamp(Date.now() - IN_MIND_MS)],
  );
  return others.length > 0 ? ` Check ${others.map((job) => `#${job.id}`).join(', ')} as well.` : '';
}

/**
 * Tells staff of a problem once, however often it is retried: once a printer and hour when it is out of reach, else once a
 * job. Whoever has closed the notice must not miss a whole lunch’s tickets.
 */
export async function reportBackgroundPrintResult(job: PrintJob, notify: PrintNotify): Promise<void> {
  if (isDelivered(job)) return clearBackgroundNotices(job);
  if (job.state !== 'blocked' && job.state !== 'unknown') return;
  // A waiter's tablet may have no printer at all, and its tickets print on others.
  if (!job.profile && !hasPassed(Date.parse(job.created_at), HEAD_START_MS)) return;

  const error = job.error ?? 'Printer unavailable.';
  const isPrinterAway =
    job.state === 'blocked' && (printerDefinitelyNotSent(error) || isUsbPermissionRequired(error));
  const { jobKey, printerKey } = noticeKeys(job);
  const problem = `${job.state}:${customerErrorMessage(error)}`;
  const [key, signature] = isPrinterAway
    ? [printerKey, `${timestamp().slice(0, 13)}:${problem}`]
    : [jobKey, problem];
  const { changes } = await (await printDatabase()).run(
    `INSERT INTO print_background_notices (restaurant_id, notice_key, signature) VALUES (?, ?, ?)
     ON CONFLICT (restaurant_id, notice_key) DO UPDATE SET signature = excluded.signature
     WHERE signature <> excluded.signature`,
    [job.restaurant_id, key, signature],
  );
  if (changes > 0) notify(jobStatus(job) + (await alsoInDoubt(job)), true);
}
