import type { SqlSession } from '@/platform/database';

const SETTINGS_TABLES = `
  -- A deleted setting stays as a NULL value, so that the deletion syncs like any other change.
  CREATE TABLE IF NOT EXISTS receipt_settings_local (
    restaurant_id TEXT NOT NULL,
    scope TEXT NOT NULL,
    key TEXT NOT NULL,
    value TEXT,
    stamp TEXT NOT NULL,
    dirty INTEGER NOT NULL DEFAULT 1,
    PRIMARY KEY (restaurant_id, scope, key)
  );

  -- The locations whose styles have been moved here from the older style tables.
  CREATE TABLE IF NOT EXISTS receipt_settings_migrations (restaurant_id TEXT PRIMARY KEY);

  -- The device's printer backup is due while the two revisions differ.
  CREATE TABLE IF NOT EXISTS printer_settings_revision (
    restaurant_id TEXT PRIMARY KEY,
    revision INTEGER NOT NULL DEFAULT 0,
    synced_revision INTEGER NOT NULL DEFAULT -1
  );

  CREATE TABLE IF NOT EXISTS saved_printers (
    restaurant_id TEXT NOT NULL,
    id TEXT NOT NULL,
    name TEXT NOT NULL,
    profile TEXT NOT NULL,
    PRIMARY KEY (restaurant_id, id)
  );

  CREATE TABLE IF NOT EXISTS receipt_branding_cloud (restaurant_id TEXT PRIMARY KEY, value TEXT NOT NULL);`;

const revisionTrigger = (table: string, operation: string) => `
  CREATE TRIGGER IF NOT EXISTS receipt_sync_${table}_${operation} AFTER ${operation} ON ${table}
  BEGIN
    INSERT INTO printer_settings_revision (restaurant_id, revision)
    VALUES (${operation === 'DELETE' ? 'OLD' : 'NEW'}.restaurant_id, 1)
    ON CONFLICT (restaurant_id) DO UPDATE SET revision = revision + 1;
  END;`;

export function initializeReceiptSettings(session: SqlSession): Promise<void> {
  const triggers = ['saved_printers', 'printer_profiles'].flatMap((table) =>
    ['INSERT', 'UPDATE', 'DELETE'].map((operation) => revisionTrigger(table, operation)),
  );
  return session.exec(SETTINGS_TABLES + triggers.join(''));
}
