// Three tills serve a day's guests through the app's own data layer, while a script breaks what it can.
//
// The seed fixes the script: every order, the till that takes it, and each fault with the request that it strikes.
// It does not fix how the tills and their background work interleave, for the backend is a real process.
import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it, vi } from 'vitest';
import { auditOrders, auditTickets, takingsOf } from './audit';
import { pause, persist, speedUpClock } from './clock';
import { type CrashableBackend, startCrashableBackend } from './crashableBackend';
import { watchPrintJobs } from './printWatch';
import { sabotage, type Tally } from './saboteur';
import { type Guest, writeScript } from './script';
import { serve } from './staff/serve';
import type { Visit } from './staff/visit';
import { setUpTill, type Till } from './till';

const SEED = Number(process.env.SIMULATION_SEED ?? 1);
const ORDERS = Number(process.env.SIMULATION_ORDERS ?? 60);
const TABLE_OF_TILL = { Counter: 'T1', Bar: 'T2', Terrace: 'T3' };
/** Longer than any outage, and than the rest of a blocked print job. */
const CLEARING_UP_MS = 45_000;
const TIME_LIMIT_MS = 180_000 + ORDERS * 1_000;

async function workShift(till: Till, guests: Guest[], backend: CrashableBackend, tally: Tally) {
  const saboteur = sabotage(till, backend, tally);
  const printJobs = watchPrintJobs(till);
  const visits: Visit[] = [];
  for (const guest of guests) {
    visits.push(await saboteur.beset(guest, () => serve(till, guest)));
    await printJobs.look();
  }
  saboteur.leave();
  return { visits, printJobs };
}

it(`serves ${ORDERS} orders under the faults of seed ${SEED}`, { timeout: TIME_LIMIT_MS }, async () => {
  // Background work logs the failures that it is about to retry.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const backend = await startCrashableBackend();
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] }, backend);
  speedUpClock();
  const tills: Till[] = [];
  for (const [name, table] of Object.entries(TABLE_OF_TILL))
    tills.push(await setUpTill(restaurant, name, table));

  const script = writeScript(SEED, ORDERS);
  const guestsAt = (place: number) => script.filter((_, index) => index % tills.length === place);
  const tally: Tally = {};
  const shifts = await Promise.all(
    tills.map((till, place) => workShift(till, guestsAt(place), backend, tally)),
  );

  await backend.whenUp();
  await Promise.all(
    shifts.map(async ({ printJobs }) => {
      await pause(1_000).then(printJobs.look);
      await pause(CLEARING_UP_MS);
      await persist('empty the print queue', async () => expect(await printJobs.look()).toBe(false));
    }),
  );

  const visits = shifts.flatMap((shift) => shift.visits);
  const paper = tills.flatMap(({ printers }) => printers.printouts('kitchen'));
  const doubtful = shifts.flatMap(({ printJobs }) => printJobs.doubtfulTickets());
  const { restaurantId } = restaurant;
  const request = { restaurantId, test: false, requestId: crypto.randomUUID() };
  const report = await persist('make the report', () => tills[0]!.use((app) => app.generateReport(request)));
  if (process.env.SIMULATION_SEED) {
    console.log({
      ...tally,
      tickets: paper.length,
      'tickets to check': doubtful.length,
      'print warnings': visits.filter(({ wasWarned }) => wasWarned).length,
      ...takingsOf(visits),
    });
  }

  expect.soft(await auditOrders(restaurant, visits)).toEqual([]);
  for (const shift of shifts)
    expect.soft(await auditTickets(shift.visits, paper, shift.printJobs)).toEqual([]);
  expect.soft(report.snapshot).toMatchObject(takingsOf(visits));
});
