/*
 * Moves a location's styles from the older tables into the shared settings, once, before the work
 * passed to inStyleTransaction runs. The location is first claimed in receipt_settings_migrations,
 * and only the call that gets the claim runs moveOlderStyles. That goes kind by kind:
 * activeVersionId settles which old row was in use, then each row is added to a styleShelf and the
 * one in use is activated. The claim, the move and the caller's work share one transaction.
 */
import type { SqlSession } from '@/platform/database';
import type { DocumentKind } from '../../model/documents/printDocument';
import { normalizeReceiptDesign } from '../../model/receipt/receiptDesign';
import { STYLE_KINDS } from '../../model/receipt/receiptStyle';
import { addTextColumn } from '../database/migrationSteps';
import { inPrintTransaction, timestamp } from '../database/printDatabase';
import { styleShelf } from './styleShelf';

// Earlier versions kept one design a location, and then numbered versions a kind, on the device alone.
const OLDER_TABLES = `
  CREATE TABLE IF NOT EXISTS receipt_designs (restaurant_id TEXT PRIMARY KEY, design TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS receipt_style_versions (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    restaurant_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    version INTEGER NOT NULL,
    created_at TEXT NOT NULL,
    design TEXT NOT NULL,
    UNIQUE (restaurant_id, kind, version)
  );
  CREATE TABLE IF NOT EXISTS receipt_active_styles (
    restaurant_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    style_id INTEGER,
    PRIMARY KEY (restaurant_id, kind)
  );`;

type VersionRow = { id: number; version: number; name: string | null; created_at: string; design: string };

/** The id of the kind's active version. The location's single design, if it has one, becomes version 1. */
async function activeVersionId(transaction: SqlSession, restaurantId: string, kind: DocumentKind) {
  const active = await transaction.first<{ style_id: number | null }>(
    'SELECT style_id FROM receipt_active_styles WHERE restaurant_id = ? AND kind = ?',
    [restaurantId, kind],
  );
  // A row with a null style_id is an answer too: no style was in use, and the single design is not
  // brought in again.
  if (active) return active.style_id;

  const single = await transaction.first<{ design: string }>(
    'SELECT design FROM receipt_designs WHERE restaurant_id = ?',
    [restaurantId],
  );
  const inserted =
    single &&
    (await transaction.run(
      'INSERT INTO receipt_style_versions (restaurant_id, kind, version, created_at, design) VALUES (?, ?, 1, ?, ?)',
      [restaurantId, kind, timestamp(), JSON.stringify(normalizeReceiptDesign(JSON.parse(single.design)))],
    ));
  // Stays null for a location without a single design, and no version row then matches it.
  const id = inserted?.lastInsertRowId ?? null;
  await transaction.run('INSERT INTO receipt_active_styles VALUES (?, ?, ?)', [restaurantId, kind, id]);
  return id;
}

async function moveOlderStyles(transaction: SqlSession, restaurantId: string) {
  await transaction.exec(OLDER_TABLES);
  await addTextColumn(transaction, 'receipt_style_versions', 'name');
  for (const kind of STYLE_KINDS) {
    // Must come before the rows are read, because it may itself insert version 1, which has to be
    // among them.
    const activeId = await activeVersionId(transaction, restaurantId, kind);
    const shelf = styleShelf(transaction, restaurantId, kind, true);
    const rows = await transaction.all<VersionRow>(
      'SELECT * FROM receipt_style_versions WHERE restaurant_id = ? AND kind = ?',
      [restaurantId, kind],
    );
    for (const { id, version, name, created_at, design } of rows) {
      const normalized = normalizeReceiptDesign(JSON.parse(design));
      // A version without a name passes an empty one, which the shelf turns into a name such as
      // Style 3. The shelf also gives out a new id, so the old integer serves only for the
      // comparison below.
      const style = await shelf.add({ version, name: name ?? '', createdAt: created_at, design: normalized });
      if (id === activeId) await shelf.activate(style.id);
    }
  }
}

/** A transaction in which the location's older styles have been moved into the shared settings. */
export function inStyleTransaction<Result>(
  restaurantId: string,
  work: (transaction: SqlSession) => Promise<Result>,
) {
  return inPrintTransaction(async (transaction) => {
    // For a location that is already claimed the insert is ignored and reports 0 changes, so the
    // move is skipped.
    const first = await transaction.run('INSERT OR IGNORE INTO receipt_settings_migrations VALUES (?)', [
      restaurantId,
    ]);
    if (first.changes > 0) await moveOlderStyles(transaction, restaurantId);
    return work(transaction);
  });
}
