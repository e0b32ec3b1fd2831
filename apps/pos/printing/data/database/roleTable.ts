/*
 * Brings the table of printer roles from one printer for each role to several, keyed by printer.
 * The steps build on each other, and each leaves a trace, a migration name or the printer_id
 * column, by which later starts skip it.
 */
import type { SqlSession } from '@/platform/database';
import { printerProfileIdentity } from '../../model/printers/printerProfile';
import { hasColumn, migrateOnce } from './migrationSteps';

// A new file takes the same road as an old one: the table starts in its first form, with one printer a role.
const FIRST_FORM = `
  CREATE TABLE IF NOT EXISTS printer_profiles (
    restaurant_id TEXT NOT NULL,
    role TEXT NOT NULL,
    profile TEXT NOT NULL,
    PRIMARY KEY (restaurant_id, role)
  )`;

/**
 * The order matters: the first update reads the receipt flag that the second clears. Receipt 1 and
 * kitchen 0 become 0 and 1; with receipt 0 the kitchen keeps its own value.
 */
const MOVE_AUTO_PRINT_TO_KITCHEN = `
  UPDATE printer_profiles SET profile = json_set(profile, '$.autoPrint', json('true'))
  WHERE role = 'kitchen' AND restaurant_id IN (
    SELECT restaurant_id FROM printer_profiles WHERE role = 'receipt' AND json_extract(profile, '$.autoPrint') = 1
  );
  UPDATE printer_profiles SET profile = json_set(profile, '$.autoPrint', json('false')) WHERE role = 'receipt';`;

/**
 * OR IGNORE keeps a report row that the same printer already has.
 */
const GIVE_RECEIPT_PRINTERS_THE_REPORTS = `
  INSERT OR IGNORE INTO printer_profiles (restaurant_id, role, profile, printer_id)
  SELECT restaurant_id, 'z-report', json_set(profile, '$.autoPrint', json('false')), printer_id
  FROM printer_profiles WHERE role = 'receipt' ORDER BY rowid`;

/**
 * SQLite cannot change a primary key in place, so the rows move to a new table.
 */
async function keyRowsByPrinter(transaction: SqlSession) {
  await transaction.exec(`
    ALTER TABLE printer_profiles RENAME TO printer_profiles_legacy;
    CREATE TABLE printer_profiles (
      restaurant_id TEXT NOT NULL,
      role TEXT NOT NULL,
      profile TEXT NOT NULL,
      printer_id TEXT NOT NULL,
      PRIMARY KEY (restaurant_id, role, printer_id)
    );`);
  const rows = await transaction.all<{ restaurant_id: string; role: string; profile: string }>(
    'SELECT * FROM printer_profiles_legacy ORDER BY rowid',
  );
  for (const { restaurant_id, role, profile } of rows) {
    // The identity is computed in TypeScript, not SQL, so the rows are copied one by one.
    const printerId = printerProfileIdentity(JSON.parse(profile));
    await transaction.run('INSERT INTO printer_profiles VALUES (?, ?, ?, ?)', [
      restaurant_id,
      role,
      profile,
      printerId,
    ]);
  }
  await transaction.exec('DROP TABLE printer_profiles_legacy');
}

/** The role rows: which printers serve receipts, the kitchen and reports, and with what settings. */
export async function initializeRoleTable(transaction: SqlSession): Promise<void> {
  // Does nothing where the table exists in either form.
  await transaction.exec(FIRST_FORM);
  await migrateOnce(transaction, 'order-auto-print-v1', MOVE_AUTO_PRINT_TO_KITCHEN);
  if (!(await hasColumn(transaction, 'printer_profiles', 'printer_id'))) await keyRowsByPrinter(transaction);
  // Needs the printer_id column, so it has to follow the rebuild.
  await migrateOnce(transaction, 'z-report-role-v1', GIVE_RECEIPT_PRINTERS_THE_REPORTS);
}
