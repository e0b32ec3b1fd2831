import { type Database, openJournalled } from './database';
import { connectSqlite } from './sqliteConnection';

/** Open each file once a process: the order of writes is kept by the handle. */
export function openDatabase(name: string): Promise<Database> {
  return openJournalled(() => connectSqlite(name));
}
