import type { DocumentKind, PrintType } from '../../model/documents/printDocument';
import type { PrintJob } from '../../model/jobs/printJob';
import { isSamePrinter, storedProfile } from '../../model/printers/printerProfile';
import { printDatabase, timestamp } from '../database/printDatabase';
import {
  AWAITS_AUTOMATIC_PRINT,
  AWAITS_ONLINE_PRINT,
  IS_UNRESOLVED,
  jsonField,
} from '../database/queueTables';
import { currentPrinters } from '../printers/printerRoles';

export const JOBS_PER_PASS = 20;
const RETRY_AFTER_MS = 30_000;

/** Queued jobs are due at once, blocked ones after a rest. Takes `restingSpan()` as its parameters. */
const IS_DUE = "(state = 'queued' OR updated_at NOT BETWEEN ? AND ?)";
/** A job touched at a time yet to come has rested: the device's clock was set back. */
const restingSpan = () => [timestamp(Date.now() - RETRY_AFTER_MS), timestamp()] as const;

/** A printer that has just printed takes at once what waited for it, the oldest first. */
export async function endRest({ restaurant_id, profile }: PrintJob): Promise<void> {
  const printer = storedProfile(profile);
  const database = await printDatabase();
  const blocked = await database.all<{ id: number; profile: string | null }>(
    `SELECT id, profile FROM print_jobs INDEXED BY print_jobs_unresolved
     WHERE restaurant_id = ? AND ${IS_UNRESOLVED} AND state = 'blocked'`,
    [restaurant_id],
  );
  const waiting = blocked.filter((job) => printer && isSamePrinter(printer, storedProfile(job.profile)));
  if (waiting.length === 0) return;
  await database.run(
    "UPDATE print_jobs SET updated_at = ? WHERE id IN (SELECT value FROM json_each(?)) AND state = 'blocked'",
    [timestamp(0), JSON.stringify(waiting.map(({ id }) => id))],
  );
}

/** A printer that does not answer holds up every later job of its line, so Bluetooth has one of its own. */
export const printerLines = ['wired', 'bluetooth'] as const;
export type PrinterLine = (typeof printerLines)[number];

/** Due, and bound to a printer of one line. Takes `dueOn(line)` as its parameters. */
export const IS_DUE_ON_LINE = `${IS_DUE} AND (${jsonField('profile', 'transport')} IS 'bluetooth') = ?`;
export const dueOn = (line: PrinterLine) => [...restingSpan(), line === 'bluetooth' ? 1 : 0] as const;

const isOfFamily = (...families: string[]) =>
  `(${families.map((family) => `dedup_key GLOB '${family}:*'`).join(' OR ')})`;
const IS_OF_A_PAYMENT = isOfFamily('cash-kitchen', 'receipt', 'pay-later-receipt', 'table-payment');
/** Unlike what staff print by hand, which nothing tries again. */
export const PRINTS_BY_ITSELF = `(
  ${isOfFamily('pos-fire', 'online')} OR ${IS_OF_A_PAYMENT} AND ${jsonField('profile', 'autoPrint')} = 1
)`;

export type PaymentJob = { id: number; kind: DocumentKind; profile: string; printType: PrintType | null };

/** Answers a test of whether a job's printer, as it is set up now, still prints such a document by itself. */
export async function stillAutomatic(restaurantId: string): Promise<(job: PaymentJob) => boolean> {
  const printerOf = await currentPrinters(restaurantId);
  return ({ kind, profile, printType }) => {
    const document = { restaurantId, kind, printType: printType ?? undefined };
    return printerOf(document, JSON.parse(profile)).printer?.autoPrint === true;
  };
}

/** The payment jobs of one pass over a line, the longest untouched first. */
export async function duePaymentJobs(restaurantId: string, line: PrinterLine): Promise<PaymentJob[]> {
  const jobs = await (await printDatabase()).all<PaymentJob>(
    `SELECT id, kind, profile, ${jsonField('document', 'printType')} AS printType
     FROM print_jobs INDEXED BY print_jobs_automatic
     WHERE restaurant_id = ? AND ${AWAITS_AUTOMATIC_PRINT} AND ${IS_DUE_ON_LINE}
       AND ${IS_OF_A_PAYMENT}
     ORDER BY updated_at, id`,
    [restaurantId, ...dueOn(line)],
  );
  if (jobs.length === 0) return jobs;
  // Counted after the skipping: jobs that no pass touches stay the oldest, and would fill every pass.
  return jobs.filter(await stillAutomatic(restaurantId)).slice(0, JOBS_PER_PASS);
}

export async function dueOnlineJobs(restaurantId: string, isTest: boolean): Promise<{ id: number }[]> {
  return (await printDatabase()).all(
    `SELECT id FROM print_jobs INDEXED BY print_jobs_online
     WHERE restaurant_id = ? AND ${AWAITS_ONLINE_PRINT} AND ${IS_DUE}
       AND coalesce(${jsonField('document', 'onlineIsTest')}, 0) = ?
     ORDER BY updated_at, id LIMIT ${JOBS_PER_PASS}`,
    [restaurantId, ...restingSpan(), isTest ? 1 : 0],
  );
}
