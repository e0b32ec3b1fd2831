/*
 * Opens the database and the file storage under one folder, either the given one, which is locked,
 * or a temporary one that is deleted on close. Releases are handed to onClose as soon as there is
 * something to free, so a caller can undo a start that fails partway. The schema is read first and
 * installed once the driver is open, and the database is built on the result.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createDatabase } from './gateway/database/database';
import { openFolderDriver, openMemoryDriver } from './gateway/database/embeddedDriver';
import { dropSchema, installSchema, readSchema } from './gateway/database/schema';
import { openServerDriver } from './gateway/database/serverDriver';
import { lockFolder } from './gateway/folderLock';
import { createStorage } from './gateway/storage';

const SQL_FOLDER = join(import.meta.dirname, 'sql');
const IMAGE_FOLDER = join(import.meta.dirname, '../../.build/database-images');

export interface DataOptions {
  /** Without one, nothing outlives the process. */
  dataFolder?: string;
  /** A PostgreSQL server to use in place of the embedded database. */
  databaseUrl?: string;
  reset?: boolean;
}

export type OnClose = (release: () => unknown) => void;

/** The database and the object storage, locked against a second backend and with the SQL loaded. */
export async function openData({ dataFolder, databaseUrl, reset }: DataOptions, onClose: OnClose) {
  const schema = readSchema(SQL_FOLDER);
  // Storage has its folder in here too, so one is needed even with the database in memory or on a
  // server.
  const folder = dataFolder ?? mkdtempSync(join(tmpdir(), 'korvel-backend-'));
  onClose(dataFolder ? await lockFolder(folder) : () => rmSync(folder, { recursive: true, force: true }));

  const databaseFolder = join(folder, 'database');
  const storageFolder = join(folder, 'storage');

  function openDriver() {
    if (databaseUrl) return openServerDriver(databaseUrl);
    // Files have to go before a driver opens them, whereas a server can only be emptied over an
    // open connection, so that reset comes later.
    if (reset) rmSync(databaseFolder, { recursive: true, force: true });
    return dataFolder ? openFolderDriver(databaseFolder) : openMemoryDriver(schema, IMAGE_FOLDER);
  }

  const driver = await openDriver();
  onClose(driver.close);
  if (reset && databaseUrl) await dropSchema(driver);
  if (reset) rmSync(storageFolder, { recursive: true, force: true });
  await installSchema(driver, schema);
  return { db: await createDatabase(driver), storage: createStorage(storageFolder) };
}
