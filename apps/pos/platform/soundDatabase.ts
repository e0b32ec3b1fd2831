import { errorMessage } from '@/lib/errors';
import { onceSucceeded, singleFlight } from '@/lib/singleFlight';
import type { Database } from './database';
import { keyValue } from './keyValue';
import { openDatabase } from './sqlite';

const isDamage = (error: unknown) =>
  /file is not a database|database disk image is malformed/i.test(errorMessage(error));

const openFiles = new Map<string, () => Promise<Database>>();

/** Once a process: the order of writes is kept by the handle. */
function openFile(file: string): Promise<Database> {
  const open = openFiles.get(file) ?? onceSucceeded(() => openDatabase(file));
  openFiles.set(file, open);
  return open();
}

/**
 * Opens a database and prepares its tables. A file that a power cut has damaged would fail for good, after every
 * restart too, so it is left as it is and a new one takes its place. The call that found the damage still fails.
 */
export async function openSoundDatabase(
  name: string,
  prepare: (database: Database) => Promise<unknown>,
  onLoss: () => void,
): Promise<Database> {
  const turnKey = `korvel.database-turn.${name}`;
  let turn = Number(await keyValue.getItem(turnKey)) || 0;

  async function open(): Promise<Database> {
    const database = await openFile(turn > 0 ? name.replace(/(?=\.db$)/, `-${turn}`) : name);
    await prepare(database);
    return database;
  }

  const replace = singleFlight(async () => {
    console.warn(`[Storage] ${name} is damaged, and a new file takes its place`);
    await keyValue.setItem(turnKey, String(turn + 1));
    turn += 1;
    onLoss();
    return open();
  });

  let current = await open().catch((error) => (isDamage(error) ? replace() : Promise.reject(error)));

  async function watched<Result>(work: (database: Database) => Promise<Result>): Promise<Result> {
    const used = current;
    try {
      return await work(used);
    } catch (error) {
      if (isDamage(error) && used === current) current = await replace();
      throw error;
    }
  }

  return {
    exec: (script) => watched((database) => database.exec(script)),
    run: (sql, params) => watched((database) => database.run(sql, params)),
    all: (sql, params) => watched((database) => database.all(sql, params)),
    first: (sql, params) => watched((database) => database.first(sql, params)),
    exclusive: (work) => watched((database) => database.exclusive(work)),
  };
}
