import type { SqlSession } from '@/platform/database';
import type { PrinterProfile, PrinterRole, SavedPrinter } from '../../model/printers/printerProfile';

// A printer is stored as one row of saved_printers and one row of printer_profiles for each of its roles.

type SavedRow = { id: string; name: string; profile: string };

const parsed = ({ id, name, profile }: SavedRow): SavedPrinter => ({
  id,
  name,
  profile: JSON.parse(profile),
});

export async function readSavedPrinters(session: SqlSession, restaurantId: string): Promise<SavedPrinter[]> {
  const sql = 'SELECT id, name, profile FROM saved_printers WHERE restaurant_id = ? ORDER BY rowid';
  return (await session.all<SavedRow>(sql, [restaurantId])).map(parsed);
}

export async function readSavedPrinter(session: SqlSession, restaurantId: string, id: string) {
  const sql = 'SELECT id, name, profile FROM saved_printers WHERE restaurant_id = ? AND id = ?';
  const row = await session.first<SavedRow>(sql, [restaurantId, id]);
  return row && parsed(row);
}

export async function writeSavedPrinter(session: SqlSession, restaurantId: string, printer: SavedPrinter) {
  await session.run(
    `INSERT INTO saved_printers (restaurant_id, id, name, profile) VALUES (?, ?, ?, ?)
     ON CONFLICT (restaurant_id, id) DO UPDATE SET name = excluded.name, profile = excluded.profile`,
    [restaurantId, printer.id, printer.name, JSON.stringify(printer.profile)],
  );
}

export async function readRoleRows(session: SqlSession, restaurantId: string, printerId: string) {
  const rows = await session.all<{ role: PrinterRole; profile: string }>(
    'SELECT role, profile FROM printer_profiles WHERE restaurant_id = ? AND printer_id = ? ORDER BY role',
    [restaurantId, printerId],
  );
  return rows.map(({ role, profile }) => ({ role, profile: JSON.parse(profile) as PrinterProfile }));
}

/** Role rows from before printers had names become saved printers: all of the location's, or one printer's. */
export async function adoptUnsavedPrinters(session: SqlSession, restaurantId: string, printerId?: string) {
  await session.run(
    `INSERT OR IGNORE INTO saved_printers (restaurant_id, id, name, profile)
     SELECT restaurant_id, printer_id, 'Printer', profile FROM printer_profiles
     WHERE restaurant_id = ? AND printer_id = coalesce(?, printer_id) ORDER BY role, rowid`,
    [restaurantId, printerId ?? null],
  );
}

/**
 * Lays the changes over the saved printer and each of its role rows, so that the sender, which reads role rows,
 * and the drawer, which reads the saved printer, agree. A change to `undefined` removes the field.
 */
export async function changePrinter(
  transaction: SqlSession,
  restaurantId: string,
  saved: SavedPrinter,
  changes: Partial<PrinterProfile>,
): Promise<void> {
  await writeSavedPrinter(transaction, restaurantId, { ...saved, profile: { ...saved.profile, ...changes } });
  for (const { role, profile } of await readRoleRows(transaction, restaurantId, saved.id)) {
    await transaction.run(
      'UPDATE printer_profiles SET profile = ? WHERE restaurant_id = ? AND role = ? AND printer_id = ?',
      [JSON.stringify({ ...profile, ...changes }), restaurantId, role, saved.id],
    );
  }
}
