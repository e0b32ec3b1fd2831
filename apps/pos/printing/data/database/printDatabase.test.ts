/*
 * Checks that a printing database in its first form reaches the current one, whatever statement
 * the app dies at. Each round builds a fresh old file, kills the app at one database call, then
 * starts it again over the same file and compares the rows. The fatal call moves on by one each
 * round, until a run gets through without reaching it.
 */
import Sqlite from 'better-sqlite3';
import { expect, it, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { type TestDevice, testDevice } from '@/platform/testing/testDevice';

const PROFILE = '{"transport":"usb","vendorId":1,"productId":2,"autoPrint":true}';
/** As the first release left it, with a ticket that was being sent. */
const FIRST_RELEASE = `
  CREATE TABLE print_jobs (
    id INTEGER PRIMARY KEY AUTOINCREMENT, restaurant_id TEXT NOT NULL, kind TEXT NOT NULL, reference TEXT NOT NULL,
    dedup_key TEXT, document TEXT NOT NULL, profile TEXT, bytes TEXT, state TEXT NOT NULL DEFAULT 'queued',
    attempts INTEGER NOT NULL DEFAULT 0, error TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL,
    parent_id INTEGER, reprint_reason TEXT, UNIQUE (restaurant_id, dedup_key)
  );
  INSERT INTO print_jobs (restaurant_id, kind, reference, document, state, created_at, updated_at)
  VALUES ('soho', 'kitchen', '1001', '{}', 'sending', '', '');
  CREATE TABLE printer_profiles (
    restaurant_id TEXT NOT NULL, role TEXT NOT NULL, profile TEXT NOT NULL, PRIMARY KEY (restaurant_id, role)
  );
  INSERT INTO printer_profiles
  VALUES ('soho', 'receipt', '${PROFILE}'), ('soho', 'kitchen', '${PROFILE}');`;

/**
 * Writes the old file straight through better-sqlite3, before any app process has started on the
 * device.
 */
function deviceOfFirstRelease() {
  const device = testDevice();
  new Sqlite(device.databasePath('korvel-printing.db')).exec(FIRST_RELEASE).close();
  return device;
}

/**
 * Starting the device kills its previous process and loads printDatabase anew, so that each call
 * goes through the whole migration again.
 */
async function open(device: TestDevice) {
  const { printDatabase } = await device.start(() => import('./printDatabase'));
  const database = await printDatabase();
  return [
    await database.all(
      `SELECT role, printer_id, json_extract(profile, '$.autoPrint') AS auto FROM printer_profiles`,
    ),
    await database.all('SELECT reference, state, encoding FROM print_jobs'),
  ];
}

it('is brought up to date from the first release, also when the app is killed at any step of that', async () => {
  // Both old rows have autoPrint true. The receipt printer hands it to the kitchen and ends at 0,
  // the kitchen stays at 1, and the report row is copied from the receipt row with 0.
  const printer_id = '[1,2,null]';
  const upToDate = [
    [
      { role: 'receipt', printer_id, auto: 0 },
      { role: 'kitchen', printer_id, auto: 1 },
      { role: 'z-report', printer_id, auto: 0 },
    ],
    [{ reference: '1001', state: 'unknown', encoding: null }],
  ];
  // Unknown until a run completes, so the loop has no bound at first.
  let steps = Number.POSITIVE_INFINITY;
  for (let fatalStep = 1; fatalStep <= steps; fatalStep++) {
    const device = deviceOfFirstRelease();
    const killed = deferred();
    let step = 0;
    // Spied on only after the old file is built, so that building it does not count as a step.
    const spies = (['exec', 'prepare'] as const).map((name) => {
      const work = Sqlite.prototype[name] as (sql: string) => never;
      return vi.spyOn(Sqlite.prototype, name).mockImplementation(function (this: unknown, sql) {
        if (++step === fatalStep) {
          device.kill();
          killed.resolve();
        }
        // The fatal call itself is still carried out, but the process that made it is already
        // dead.
        return work.call(this, sql);
      });
    });
    // Work of a killed process never settles, so open alone would hang here. The killed promise
    // ends the race with undefined instead.
    const opened = await Promise.race([open(device).catch(() => undefined), killed.promise]);
    for (const spy of spies) spy.mockRestore();
    // Rows came back, so fatalStep was never reached. With 30 calls in a run, round 31 gets here
    // and is the last.
    if (opened) steps = fatalStep;
    expect(await open(device), `killed at step ${fatalStep}`).toEqual(upToDate);
  }
  // Guards against spies that miss the calls: the loop would then end after one round and prove
  // nothing.
  expect(steps).toBeGreaterThan(20);
});
