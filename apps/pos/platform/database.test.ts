import { closeSync, openSync, writeFileSync, writeSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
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

it('starts a damaged file afresh, found at the start or later, and keeps to the new one', async () => {
  const device = testDevice();
  const onLoss = vi.fn();
  async function openNotes() {
    const { openSoundDatabase } = await device.start(() => import('./soundDatabase'));
    const database = await openSoundDatabase(
      'notes.db',
      (file) => file.exec('CREATE TABLE IF NOT EXISTS notes (text TEXT)'),
      onLoss,
    );
    const add = (text: string) => database.run('INSERT INTO notes VALUES (?)', [text]);
    return { add, database, notes: () => database.all('SELECT text FROM notes') };
  }

  await (await openNotes()).add('Soup');
  device.kill();
  writeFileSync(device.databasePath('notes.db'), 'torn '.repeat(5_000));
  const { add, database, notes } = await openNotes();
  expect([await notes(), onLoss.mock.calls.length]).toEqual([[], 1]);

  for (let page = 0; page < 9; page++) await add('x'.repeat(4_000));
  await database.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  const file = openSync(device.databasePath('notes-1.db'), 'r+');
  writeSync(file, Buffer.alloc(30_000, 7), 0, 30_000, 4_096);
  closeSync(file);
  await expect(add('Pie').then(notes)).rejects.toThrow('malformed');
  await add('Cake');
  expect(await (await openNotes()).notes()).toEqual([{ text: 'Cake' }]);
  expect(onLoss).toHaveBeenCalledTimes(2);
});
