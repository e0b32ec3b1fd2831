import { errorMessage } from '@/lib/errors';
import type { Database } from './database';
import { openDatabase } from './sqlite';

const isDamage = (error: unknown) =>
  /file is not a database|database disk image is malformed/i.test(errorMessage(error));

/**
 * Opens a database and prepares its tables. A file that a power cut has damaged would fail for good, so it is left as
 * it is, and the next number takes its place.
 */
export async function openSoundDatabase(
  name: string,
  prepare: (database: Database) => Promise<unknown>,
  number = 0,
): Promise<Database> {
  try {
    const database = await openDatabase(number > 0 ? name.replace(/(?=\.db$)/, `-${number}`) : name);
    await prepare(database);
    return database;
  } catch (error) {
    if (!isDamage(error)) throw error;
    console.warn(`[Storage] ${name} is damaged, and a new file takes its place`);
    return openSoundDatabase(name, prepare, number + 1);
  }
}
