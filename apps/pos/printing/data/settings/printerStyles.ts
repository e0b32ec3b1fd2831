/*
 * Ties each saved printer to its own receipt style for each kind, held as style ids in the
 * printer's profile. Choosing a style replaces one id, while ensuring styles fills in missing ones
 * and clears migration leftovers. Both mark the profile as migrated, so that later calls keep live
 * styles. All reads and writes use the caller's transaction.
 */
import type { SqlSession } from '@/platform/database';
import type { DocumentKind } from '../../model/documents/printDocument';
import type { PrinterProfile } from '../../model/printers/printerProfile';
import { migrationLeftovers, originalStyle, STYLE_KINDS } from '../../model/receipt/receiptStyle';
import { adoptUnsavedPrinters, changePrinter, readRoleRows, readSavedPrinter } from '../printers/printerRows';
import { styleShelf } from './styleShelf';

/** Marks a printer that has styles of its own. */
const MIGRATED = 2;

export async function choosePrinterStyle(
  transaction: SqlSession,
  restaurantId: string,
  printerId: string,
  kind: DocumentKind,
  styleId: string,
): Promise<void> {
  const saved = await readSavedPrinter(transaction, restaurantId, printerId);
  if (!saved) throw new Error('Printer is no longer saved. Reopen printer settings.');
  // The ids of the other kinds are copied over, because the whole `receiptStyleIds` object is
  // replaced.
  await changePrinter(transaction, restaurantId, saved, {
    receiptStyleIds: { ...saved.profile.receiptStyleIds, [kind]: styleId },
    receiptStyleMigrationVersion: MIGRATED,
  });
}

/** Whether staff chose one of the printer's styles, rather than an earlier migration. */
async function hasChosenStyle(transaction: SqlSession, restaurantId: string, profile: PrinterProfile) {
  for (const kind of STYLE_KINDS) {
    const shelf = styleShelf(transaction, restaurantId, kind);
    const style = await shelf.find(profile.receiptStyleIds?.[kind]);
    // One kind is enough. A style carrying `legacyTextSize`, or one that is merely the shelf's
    // active style, does not prove a choice.
    if (style && !style.design.legacyTextSize && style.id !== (await shelf.activeId())) return true;
  }
  return false;
}

/**
 * Gives a printer a live style of each kind: where it has none, one that prints as its text size did. Answers the
 * printer's styles, or null when it is not known on this device.
 */
export async function ensurePrinterReceiptStyles(
  transaction: SqlSession,
  restaurantId: string,
  printerId: string,
  given?: PrinterProfile,
): Promise<Partial<Record<DocumentKind, string>> | null> {
  await adoptUnsavedPrinters(transaction, restaurantId, printerId);
  const saved = await readSavedPrinter(transaction, restaurantId, printerId);
  if (!saved) return null;
  const { profile } = saved;
  const isMarked = profile.receiptStyleMigrationVersion === MIGRATED;
  const keepsStyles = isMarked || (await hasChosenStyle(transaction, restaurantId, profile));

  // A function, so role rows are read only when a style must be made and neither profile has a
  // size. With no size in the saved profile and 'large' in `given`, the result is 'large'.
  const formerTextSize = async () =>
    profile.textSize ??
    given?.textSize ??
    (await readRoleRows(transaction, restaurantId, printerId))[0]?.profile.textSize ??
    'small';

  const styleIds = { ...profile.receiptStyleIds };
  let isChanged = !isMarked;
  for (const kind of STYLE_KINDS) {
    const shelf = styleShelf(transaction, restaurantId, kind);
    // Without styles to keep, every kind gets a new one, even where the old id still resolves.
    if (!keepsStyles || !(await shelf.find(styleIds[kind]))) {
      styleIds[kind] = (await shelf.add(originalStyle(saved.name, await formerTextSize()))).id;
      isChanged = true;
    }
    for (const { id } of migrationLeftovers(await shelf.all(), await shelf.activeId()))
      await shelf.remove(id);
  }
  // A marked printer whose styles are all live is not written again.
  if (isChanged) {
    const changes = { receiptStyleIds: styleIds, receiptStyleMigrationVersion: MIGRATED };
    await changePrinter(transaction, restaurantId, saved, changes);
  }
  return styleIds;
}
