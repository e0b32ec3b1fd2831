/*
 * Copies a device's printer tables into one setting, and puts them back after the device has lost
 * them. preparePrinterBackup writes the setting and restorePrinterBackup reads it, both for the
 * scope that the caller passes. The row in printer_settings_revision decides which side wins:
 * tables with changes not yet backed up are written out, and are not overwritten. Once either
 * function has written, it marks the tables as backed up.
 */
import { z } from 'zod';
import { parseJson, sameJson } from '@/lib/json';
import type { SqlSession } from '@/platform/database';
import { printerRoles, storedProfile } from '../../model/printers/printerProfile';
import { writeReceiptSetting } from '../settings/receiptSettings';

const BACKUP_KEY = 'printers';

/**
 * The text is kept as it is, but storedProfile must be able to read it. One unreadable profile
 * fails the whole backup.
 */
const profileText = z.string().refine((text) => storedProfile(text) !== null);
const backupSchema = z.object({
  printers: z.array(z.object({ id: z.string(), name: z.string(), profile: profileText })),
  profiles: z.array(z.object({ role: z.enum(printerRoles), printer_id: z.string(), profile: profileText })),
});

/** The rows of a device's two printer tables. */
type PrinterSettingsBackup = z.infer<typeof backupSchema>;

function sortedBy<Row>(rows: Row[], keyOf: (row: Row) => string): Row[] {
  return [...rows].sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1));
}

/**
 * The queries name no order, so both sides are sorted before they are compared. Profiles are
 * sorted by role and printer together, as one printer's id may stand under several roles.
 */
function inKeyOrder({ printers, profiles }: PrinterSettingsBackup): PrinterSettingsBackup {
  return {
    printers: sortedBy(printers, ({ id }) => id),
    profiles: sortedBy(profiles, ({ role, printer_id }) => role + printer_id),
  };
}

async function readTables(transaction: SqlSession, restaurantId: string): Promise<PrinterSettingsBackup> {
  const read = <Row>(columnsFrom: string) =>
    transaction.all<Row>(`SELECT ${columnsFrom} WHERE restaurant_id = ?`, [restaurantId]);
  return inKeyOrder({
    printers: await read('id, name, profile FROM saved_printers'),
    profiles: await read('role, printer_id, profile FROM printer_profiles'),
  });
}

/** "untouched": no printer was ever changed in this database, which may be a wiped one. */
async function backupState(transaction: SqlSession, restaurantId: string) {
  const row = await transaction.first<{ current: number }>(
    'SELECT revision = synced_revision AS current FROM printer_settings_revision WHERE restaurant_id = ?',
    [restaurantId],
  );
  if (!row) return 'untouched';
  // SQLite answers the comparison with 1 or 0: revision 4 with synced_revision 3 gives 0, which is
  // due.
  return row.current ? 'current' : 'due';
}

function markBackedUp(transaction: SqlSession, restaurantId: string) {
  // On conflict, the bare revision is that of the existing row, so 4 and 3 become 4 and 4. A new
  // row starts with 0 and 0, which also counts as current.
  return transaction.run(
    `INSERT INTO printer_settings_revision (restaurant_id, revision, synced_revision) VALUES (?, 0, 0)
     ON CONFLICT (restaurant_id) DO UPDATE SET synced_revision = revision`,
    [restaurantId],
  );
}

/** Writes changed printer tables as a setting of the device's own scope, which the next push takes along. */
export async function preparePrinterBackup(transaction: SqlSession, restaurantId: string, scope: string) {
  const state = await backupState(transaction, restaurantId);
  if (state === 'current') return;
  const tables = await readTables(transaction, restaurantId);
  // A wiped device must not replace its backup with an empty one.
  if (state === 'untouched' && tables.printers.length + tables.profiles.length === 0) return;
  // Tables that are empty but due get this far, so removing the last printer does reach the
  // backup.
  await writeReceiptSetting(transaction, restaurantId, scope, BACKUP_KEY, tables);
  await markBackedUp(transaction, restaurantId);
}

/** Makes the printer tables what the backend's backup says, unless they have changed since. Answers whether it did. */
export async function restorePrinterBackup(transaction: SqlSession, restaurantId: string, scope: string) {
  // Changes still to be backed up win over the backup, which would undo them.
  if ((await backupState(transaction, restaurantId)) === 'due') return false;
  const setting = await transaction.first<{ value: string | null }>(
    'SELECT value FROM receipt_settings_local WHERE restaurant_id = ? AND scope = ? AND key = ? AND dirty = 0',
    [restaurantId, scope, BACKUP_KEY],
  );
  if (!setting?.value) return false;
  const parsed = backupSchema.safeParse(parseJson(setting.value));
  if (!parsed.success) throw new Error('Invalid printer settings backup.');
  const backup = inKeyOrder(parsed.data);
  if (sameJson(backup, await readTables(transaction, restaurantId))) return false;

  // The rows are replaced and not merged, so a printer that the backup lacks goes away.
  await transaction.run('DELETE FROM saved_printers WHERE restaurant_id = ?', [restaurantId]);
  await transaction.run('DELETE FROM printer_profiles WHERE restaurant_id = ?', [restaurantId]);
  for (const { id, name, profile } of backup.printers) {
    const sql = 'INSERT INTO saved_printers (restaurant_id, id, name, profile) VALUES (?, ?, ?, ?)';
    await transaction.run(sql, [restaurantId, id, name, profile]);
  }
  for (const { role, printer_id, profile } of backup.profiles) {
    const sql = 'INSERT INTO printer_profiles (restaurant_id, role, printer_id, profile) VALUES (?, ?, ?, ?)';
    await transaction.run(sql, [restaurantId, role, printer_id, profile]);
  }
  // Without this, the restored rows could be taken for a change and written out again.
  await markBackedUp(transaction, restaurantId);
  return true;
}
