// Three tills and a handheld serve a day's guests through the app's own data layer, while a script breaks what it can.
//
// The seed fixes the script: every order, the till that takes it, and each fault with the request that it strikes.
// It does not fix how the tills and their background work interleave, for the backend is a real process.
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, vi } from 'vitest';
import { sumBy } from '@/lib/collections';
import { createSerialQueue } from '@/lib/serialQueue';
import { speedUpClock } from '@/platform/testing/speedUpClock';
import { auditOrders, auditPaper, reportedTakings, takingsOf } from './audit';
import { keepBackendInStep, pause, persist } from './clock';
import { startCrashableBackend } from './crashableBackend';
import { readMenuPrices, SERVICE_CHARGE_MINOR } from './menuPrices';
import { watchPrintJobs } from './printWatch';
import { sabotage, type Tally } from './saboteur';
import { type Guest, writeScript } from './script';
import { serve } from './staff/serve';
import { beginVisit, type Station, type Visit } from './staff/visit';
import { setUpTill, type Till } from './till';

const SEED = Number(process.env.SIMULATION_SEED ?? 1);
const ORDERS = Number(process.env.SIMULATION_ORDERS ?? 64);
/** Where each till seats its guests, and where it moves them to. */
const TABLES_OF_TILL = { Counter: ['T1', 'T4'], Bar: ['T2', 'T5'], Terrace: ['T3', 'T6'] };
/** Longer than any outage, and than the rest of a blocked print job. */
const CLEARING_UP_MS = 60_000;
const TIME_LIMIT_MS = 240_000 + ORDERS * 2_000;

async function workShift(station: Station, guests: Guest[]) {
  const printJobs = watchPrintJobs(station.till);
  const visits: Visit[] = [];
  for (const guest of guests) {
    const visit = beginVisit(station, guest);
    visit.struck = await station.saboteur.beset(guest, () => serve(visit));
    visits.push(visit);
    await printJobs.look();
  }
  station.saboteur.leave();
  return { visits, printJobs };
}

it(`serves ${ORDERS} orders under the faults of seed ${SEED}`, { timeout: TIME_LIMIT_MS }, async () => {
  // Background work, and the backend client's renewal, log the failures that they are about to retry.
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const backend = await startCrashableBackend();
  const columns = { service_charge_type: 'amount', service_charge_amount: SERVICE_CHARGE_MINOR };
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'], columns }, backend);
  const priceOf = await readMenuPrices(restaurant);
  speedUpClock();
  keepBackendInStep(restaurant);
  const tills: Till[] = [];
  for (const [name, tables] of Object.entries(TABLES_OF_TILL))
    tills.push(await setUpTill(restaurant, name, tables));
  const till = await setUpTill(restaurant, 'Handheld');

  const script = writeScript(SEED, ORDERS);
  const guestsAt = (place: number) => script.filter((_, index) => index % tills.length === place);
  const tally: Tally = {};
  const handheld = { till, saboteur: sabotage(till, backend, tally), inTurn: createSerialQueue() };
  const shifts = await Promise.all(
    tills.map((till, place) =>
      workShift({ till, saboteur: sabotage(till, backend, tally), priceOf, handheld }, guestsAt(place)),
    ),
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
  const paper = [...tills, handheld.till].flatMap(({ printers }) => printers.printouts());
  const { restaurantId } = restaurant;
  await restaurant.control('settle-refunds').catch(() => 'none');
  const request = { restaurantId, test: false, requestId: crypto.randomUUID() };
  const report = await persist('make the report', () => tills[0]!.use((app) => app.generateReport(request)));
  if (process.env.SIMULATION_SEED) {
    console.log({
      ...tally,
      tickets: paper.filter(({ printer }) => printer === 'kitchen').length,
      'receipts and bills': paper.filter(({ printer }) => printer !== 'kitchen').length,
      'prints to check': sumBy(shifts, ({ printJobs }) => printJobs.countDoubtful()),
      ...takingsOf(visits),
    });
  }

  expect.soft(await auditOrders(restaurant, visits)).toEqual([]);
  expect
    .soft(
      shifts.flatMap((shift) => shift.visits.flatMap((visit) => auditPaper(visit, paper, shift.printJobs))),
    )
    .toEqual([]);
  expect.soft(await reportedTakings(restaurant, report.snapshot)).toEqual(takingsOf(visits));
});
