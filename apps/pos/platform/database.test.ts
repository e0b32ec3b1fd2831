import { writeFileSync } from 'node:fs';
import Sqlite from 'better-sqlite3';
import { expect, it, onTestFinished } from 'vitest';
import { databaseOver, type SqlSession, whileDatabasesRest } from './database';
import { testDevice } from './testing/testDevice';

async function openLedger(device = testDevice()) {
  const { openDatabase } = await device.start(() => import('./sqlite'));
  const database = await openDatabase('ledger.db');
  await database.exec('CREATE TABLE IF NOT EXISTS entries (name TEXT)');
  const names = async () =>
    (await database.all<{ name: string }>('SELECT name FROM entries')).map((row) => row.name);
  return { device, database, names };
}

const INSERT = 'INSERT INTO entries VALUES (?)';

it('hides an open transaction from readers, and does not roll back a write that waited for it', async () => {
  const { database, names } = await openLedger();
  let seenMeanwhile: string[] | undefined;
  const failing = database.exclusive(async (transaction) => {
    await transaction.run(INSERT, ['half']);
    seenMeanwhile = await names();
    throw new Error('Changed my mind');
  });
  const waiting = database.run(INSERT, ['whole']);

  await expect(failing).rejects.toThrow('Changed my mind');
  await waiting;
  expect(seenMeanwhile).toEqual([]);
  expect(await names()).toEqual(['whole']);
});

it('shows a read what was written before it, though an earlier one goes on', async () => {
  const { device, database } = await openLedger();
  await database.run(INSERT, ['soup']);
  const connection = new Sqlite(device.databasePath('ledger.db'));
  onTestFinished(() => void connection.close());
  // A tablet fetches the first row in one step, and the others in the next.
  async function all(sql: string) {
    const rows = connection.prepare(sql).iterate();
    const { value } = rows.next();
    await new Promise(setImmediate);
    return [value, ...rows];
  }
  const ledger = databaseOver(database, { all } as SqlSession);

  const earlier = ledger.all('SELECT name FROM entries');
  await ledger.run(INSERT, ['cake']);
  expect(await ledger.all('SELECT name FROM entries')).toEqual([{ name: 'soup' }, { name: 'cake' }]);
  await earlier;
});

it('rests once an open transaction has ended, and goes on where it is still needed', async () => {
  const steps: string[] = [];
  const database = databaseOver({ exec: async (sql) => void steps.push(sql) } as SqlSession);
  const open = database.exclusive(() => new Promise(setImmediate));
  const reload = whileDatabasesRest(async () => {
    steps.push('reload');
    await new Promise(setImmediate);
    steps.push('failure');
    throw new Error('No update');
  });
  const next = database.exec('next');
  await expect(reload).rejects.toThrow('No update');
  await Promise.all([open, next]);
  expect(steps).toEqual(['BEGIN EXCLUSIVE', 'COMMIT', 'reload', 'failure', 'next']);
});

it('keeps committed writes, and no others, over a power cut', async () => {
  const { device, database } = await openLedger();
  await database.run(INSERT, ['committed']);
  await new Promise<void>((cut) => {
    void database.exclusive(async (transaction) => {
      await transaction.run(INSERT, ['interrupted']);
      device.kill();
      cut();
    });
  });
  expect(await (await openLedger(device)).names()).toEqual(['committed']);
});

it('starts a damaged file afresh, and keeps to the new one', async () => {
  const device = testDevice();
  async function openNotes() {
    const { openSoundDatabase } = await device.start(() => import('./soundDatabase'));
    const database = await openSoundDatabase('notes.db', (file) =>
      file.exec('CREATE TABLE IF NOT EXISTS notes (text TEXT)'),
    );
    const add = (text: string) => database.run('INSERT INTO notes VALUES (?)', [text]);
    return { add, notes: () => database.all('SELECT text FROM notes') };
  }

  await (await openNotes()).add('Soup');
  device.kill();
  writeFileSync(device.databasePath('notes.db'), 'torn '.repeat(5_000));
  const { add, notes } = await openNotes();
  expect(await notes()).toEqual([]);
  await add('Cake');
  expect(await (await openNotes()).notes()).toEqual([{ text: 'Cake' }]);
});
