import { createSerialQueue } from '@/lib/serialQueue';
import { type Database, databaseOver } from './database';
import { connectSqlite } from './sqliteConnection';

// The SQLite worker sets up its file system on the first open, and two opens at once both try to.
const inTurn = createSerialQueue();

/**
 * The browser's SQLite has no write-ahead journal, so one connection serves reads and writes. It has room for six
 * files: three databases and their rollback journals.
 */
export async function openDatabase(name: string): Promise<Database> {
  return databaseOver(await inTurn(() => connectSqlite(name)));
}
