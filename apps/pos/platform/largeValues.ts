import { onceSucceeded } from '@/lib/singleFlight';
import type { Database } from './database';
import type { TextStorage } from './keyValue';
import { openSoundDatabase } from './soundDatabase';

async function createTable(database: Database) {
  // A browser writes page by page, slowly, so the pages are as large as they come.
  await database.exec('PRAGMA page_size = 65536');
  await database.exec(
    'CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL)',
  );
}

const openStore = onceSucceeded(() => openSoundDatabase('korvel-values.db', createTable));

/**
 * For values that grow with the restaurant. On Android `keyValue` accepts a value of more than 2 MB and then cannot
 * read it back, and once it holds 6 MB it refuses everybody's writes. A browser's fills up at about 5 MB.
 */
export const largeValues: TextStorage = {
  async getItem(key) {
    const database = await openStore();
    const entry = await database.first<{ value: string }>('SELECT value FROM entries WHERE key = ?', [key]);
    return entry?.value ?? null;
  },
  async setItem(key, value) {
    const database = await openStore();
    await database.run('INSERT OR REPLACE INTO entries (key, value) VALUES (?, ?)', [key, value]);
  },
  async removeItem(key) {
    const database = await openStore();
    await database.run('DELETE FROM entries WHERE key = ?', [key]);
  },
};
