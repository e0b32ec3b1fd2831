import type { SqlSession } from '@/platform/database';
import { acceptsDocument, documentRole, type RoutedDocument } from '../../model/printers/documentRouting';
import {
  assertPrinterProfile,
  type ExcludablePrintType,
  type PrinterProfile,
  type PrinterRole,
  printerProfileIdentity,
  storedProfile,
} from '../../model/printers/printerProfile';
import { inPrintTransaction, printDatabase } from '../database/printDatabase';

type RoleRow = { role: PrinterRole; printer_id: string; profile: string };

const ROLE_ROW = 'restaurant_id = ? AND role = ? AND printer_id = ?';

/** The printers that serve a role, in the order in which they were added. */
export async function getProfiles(restaurantId: string, role: PrinterRole, transaction?: SqlSession) {
  const rows = await (transaction ?? (await printDatabase())).all<{ profile: string }>(
    'SELECT profile FROM printer_profiles WHERE restaurant_id = ? AND role = ? ORDER BY rowid',
    [restaurantId, role],
  );
  return rows
    .flatMap((row) => storedProfile(row.profile) ?? [])
    .filter((profile) => profile.enabled !== false);
}

export async function getProfile(restaurantId: string, role: PrinterRole): Promise<PrinterProfile | null> {
  return (await getProfiles(restaurantId, role))[0] ?? null;
}

/** The printers that accept a document. The first is its default printer. */
export async function getDocumentProfiles(document: RoutedDocument, transaction?: SqlSession) {
  const profiles = await getProfiles(document.restaurantId, documentRole(document), transaction);
  return profiles.filter((profile) => acceptsDocument(profile, document));
}

/**
 * Answers which printer takes a document now that was stored for one: that one or, once it has been removed, the default one.
 * Null if there is none, or if it is switched off for such documents.
 */
export async function currentPrinters(restaurantId: string) {
  const sql = 'SELECT role, printer_id, profile FROM printer_profiles WHERE restaurant_id = ? ORDER BY rowid';
  const rows = (await (await printDatabase()).all<RoleRow>(sql, [restaurantId])).map((row) => ({
    ...row,
    profile: storedProfile(row.profile),
  }));
  return (document: RoutedDocument, bound: PrinterProfile) => {
    const boundId = printerProfileIdentity(bound);
    const isRemoved = rows.every((row) => row.printer_id !== boundId);
    const taker = rows.find(
      ({ role, printer_id, profile }) =>
        role === documentRole(document) &&
        (isRemoved || printer_id === boundId) &&
        profile &&
        acceptsDocument(profile, document),
    );
    return { isRemoved, printer: taker?.profile ?? null };
  };
}

/** Sets one flag in a role's rows: in that of the given printer, or in all. */
async function setFlag(
  restaurantId: string,
  role: PrinterRole,
  printer: PrinterProfile | null,
  flag: 'enabled' | 'autoPrint' | 'autoPrintOnline',
  on: boolean,
) {
  await (await printDatabase()).run(
    `UPDATE printer_profiles SET profile = json_set(profile, ?, json(?))
     WHERE restaurant_id = ? AND role = ? AND printer_id = coalesce(?, printer_id)`,
    [`$.${flag}`, String(on), restaurantId, role, printer && printerProfileIdentity(printer)],
  );
}

/** A role that is switched off keeps its row, and with it its settings. */
export async function setPrinterRole(
  restaurantId: string,
  role: PrinterRole,
  profile: PrinterProfile,
  on: boolean,
) {
  assertPrinterProfile(profile);
  if (!on) return setFlag(restaurantId, role, profile, 'enabled', false);
  await (await printDatabase()).run(
    `INSERT INTO printer_profiles (restaurant_id, role, profile, printer_id) VALUES (?, ?, ?, ?)
     ON CONFLICT (restaurant_id, role, printer_id) DO UPDATE SET profile = json_set(profile, '$.enabled', json('true'))`,
    [restaurantId, role, JSON.stringify({ ...profile, enabled: true }), printerProfileIdentity(profile)],
  );
}

export function setPrinterOnlineAutomatic(
  restaurantId: string,
  role: PrinterRole,
  profile: PrinterProfile,
  on: boolean,
) {
  return setFlag(restaurantId, role, profile, 'autoPrintOnline', on);
}

/** Automatic printing after a payment is one setting for all the printers of a role. */
export function setRoleAutomatic(restaurantId: string, role: PrinterRole, on: boolean) {
  return setFlag(restaurantId, role, null, 'autoPrint', on);
}

export function setPrinterPrintType(
  restaurantId: string,
  role: PrinterRole,
  profile: PrinterProfile,
  printType: ExcludablePrintType,
  on: boolean,
): Promise<void> {
  const key = [restaurantId, role, printerProfileIdentity(profile)];
  return inPrintTransaction(async (transaction) => {
    const row = await transaction.first<{ profile: string }>(
      `SELECT profile FROM printer_profiles WHERE ${ROLE_ROW}`,
      key,
    );
    if (!row) throw new Error("Enable this printer's print role first.");
    const stored: PrinterProfile = JSON.parse(row.profile);
    const excluded = new Set(stored.excludedPrintTypes);
    if (on) excluded.delete(printType);
    else excluded.add(printType);
    const changed = JSON.stringify({ ...stored, excludedPrintTypes: [...excluded] });
    await transaction.run(`UPDATE printer_profiles SET profile = ? WHERE ${ROLE_ROW}`, [changed, ...key]);
  });
}
