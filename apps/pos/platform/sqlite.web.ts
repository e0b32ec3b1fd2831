import { createSerialQueue } from '@/lib/serialQueue';
import { onceSucceeded } from '@/lib/singleFlight';
import { type Database, databaseOver } from './database';
import { connectSqlite } from './sqliteConnection';

const RETRY_MS = 50;

/** SQLite's worker holds its files for itself, so while it lives nobody else can write to them. */
async function isFree(file: FileSystemFileHandle): Promise<boolean> {
  try {
    await (await file.createWritable()).abort();
    return true;
  } catch (error) {
    return (error as DOMException).name !== 'NoModificationAllowedError';
  }
}

/**
 * After a reload, the worker of the page before may live a moment longer. A new one that finds a single file taken
 * would be without SQLite until the next reload.
 */
const untilFilesAreFree = onceSucceeded(async () => {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle('expo-sqlite', { create: true });
  for await (const file of folder.values()) {
    while (!(await isFree(file as FileSystemFileHandle))) {
      await new Promise((next) => setTimeout(next, RETRY_MS));
    }
  }
});

// The SQLite worker sets up its file system on the first open, and two opens at once both try to.
const inTurn = createSerialQueue();

/**
 * The browser's SQLite has no write-ahead journal, so one connection serves reads and writes. It has room for six
 * files: three databases and their rollback journals.
 */
export async function openDatabase(name: string): Promise<Database> {
  const connection = await inTurn(async () => {
    await untilFilesAreFree();
    return connectSqlite(name);
  });
  return databaseOver(connection);
}
