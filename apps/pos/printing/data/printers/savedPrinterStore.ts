import type { SqlSession } from '@/platform/database';
import {
  type PrinterProfile,
  printerProfileIdentity,
  printerRoles,
  type SavedPrinter,
} from '../../model/printers/printerProfile';
import { inPrintTransaction } from '../database/printDatabase';
import { ensurePrinterReceiptStyles } from '../settings/printerStyles';
import { inStyleTransaction } from '../settings/styleMigration';
import {
  adoptUnsavedPrinters,
  changePrinter,
  readSavedPrinter,
  readSavedPrinters,
  writeSavedPrinter,
} from './printerRows';

export const MAX_NAME_LENGTH = 60;

/** The settings that belong to the device, whichever role it serves. */
export type PrinterPaperSettings = Pick<
  PrinterProfile,
  'width' | 'cut' | 'driver' | 'avoidSolidBlack' | 'feedLines' | 'drawerAutoOpen' | 'drawerPin'
>;

/** The location's printers on this device, the first saved first, each with its receipt styles in place. */
export function savedPrinters(restaurantId: string): Promise<SavedPrinter[]> {
  return inStyleTransaction(restaurantId, async (transaction) => {
    await adoptUnsavedPrinters(transaction, restaurantId);
    for (const { id } of await readSavedPrinters(transaction, restaurantId)) {
      await ensurePrinterReceiptStyles(transaction, restaurantId, id);
    }
    return readSavedPrinters(transaction, restaurantId);
  });
}

/** A new printer serves every role, and prints automatically where the role's other printers do. */
async function addRoleRows(transaction: SqlSession, restaurantId: string, { id, profile }: SavedPrinter) {
  for (const role of printerRoles) {
    const oldest = await transaction.first<{ automatic: number | null }>(
      `SELECT json_extract(profile, '$.autoPrint') AS automatic FROM printer_profiles
       WHERE restaurant_id = ? AND role = ? ORDER BY rowid LIMIT 1`,
      [restaurantId, role],
    );
    const autoPrint = oldest ? oldest.automatic === 1 : role === 'kitchen';
    await transaction.run(
      'INSERT OR IGNORE INTO printer_profiles (restaurant_id, role, profile, printer_id) VALUES (?, ?, ?, ?)',
      [restaurantId, role, JSON.stringify({ ...profile, autoPrint }), id],
    );
  }
}

/** Saves a new printer, or renames one that is saved. */
export async function savePrinterDevice(restaurantId: string, typedName: string, profile: PrinterProfile) {
  const name = typedName.trim();
  if (!name || name.length > MAX_NAME_LENGTH) throw new Error('Enter a printer name (1–60 characters).');
  const id = printerProfileIdentity(profile);

  return inPrintTransaction(async (transaction) => {
    const known = await readSavedPrinter(transaction, restaurantId, id);
    // A scan that finds it again knows none of its settings, and its identity has all that tells where it is.
    const printer: SavedPrinter = { id, name, profile: known?.profile ?? profile };
    await writeSavedPrinter(transaction, restaurantId, printer);
    if (!known) await addRoleRows(transaction, restaurantId, printer);
    return printer;
  });
}

export function savePrinterPaper(
  restaurantId: string,
  { id }: SavedPrinter,
  changes: Partial<PrinterPaperSettings>,
) {
  return inPrintTransaction(async (transaction) => {
    const saved = await readSavedPrinter(transaction, restaurantId, id);
    if (!saved) throw new Error('Printer is no longer saved. Discover it again.');
    await changePrinter(transaction, restaurantId, saved, changes);
  });
}

/** Its stored jobs stay as they are. */
export function removePrinterDevice(restaurantId: string, { id }: SavedPrinter) {
  return inPrintTransaction(async (transaction) => {
    await transaction.run('DELETE FROM printer_profiles WHERE restaurant_id = ? AND printer_id = ?', [
      restaurantId,
      id,
    ]);
    await transaction.run('DELETE FROM saved_printers WHERE restaurant_id = ? AND id = ?', [
      restaurantId,
      id,
    ]);
  });
}
