/*
 * Tests the notices that this device keeps of payments it has begun, with a second device as the
 * other till. Each test calls `payingTable` for a table with two drafts and a started app, then
 * begins, loses or settles a payment and reads which notices staff can see. The app's notice store
 * carries the state from step to step, and calling `start` again shows what outlasts a restart.
 * What this device does itself is mostly expected at once, while news from elsewhere is waited
 * for.
 */
import { createRestaurant } from '@backend/testing/createRestaurant';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Restaurant } from '@/app/session/model/account';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { deferred } from '@/lib/deferred';
import { billIdOf } from '../model/billId';
import { withoutAdditions } from '../testing/withoutAdditions';

const PATIENTLY = { timeout: 15_000, interval: 50 };

/** A table with two tickets, and the till where their payment has begun. */
async function payingTable() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  const table = await seatTable(restaurant, device.register, 'T4');
  const tickets = [await table.addDraft(), await table.addDraft()];

  async function start() {
    // Imported inside the callback, as the device starts, and merged into one object, so that
    // tests reach these modules through `app`.
    const app = await device.startUnlocked(async () => ({
      ...(await import('@/app/session/data/lastingNotices')),
      ...(await import('@/app/session/data/sessionStore')),
      ...(await import('@/ui/notices/showNotices')),
      ...(await import('./begunPayments')),
      ...(await import('./otherTills')),
      ...(await import('./posPayments')),
    }));
    onTestFinished(app.followNotices());
    onTestFinished(app.shareBegunPayments(restaurantId));
    onTestFinished(app.watchBegunPayments(restaurantId));
    // Tests read the notices right after `start`, so it must not return before the kept ones are
    // there.
    await vi.waitUntil(() => app.keptNotices.get());
    return app;
  }
  const app = await start();
  const bar = restaurant.anotherDevice();
  const { staffId } = device.register;
  return {
    device,
    table,
    payTicketElsewhere: (p_tab_id: string) =>
      bar.rpc('complete_pos_external_card_payment', { p_tab_id, p_staff_id: staffId, p_is_test: false }),
    payTicketHere: (tabId: string) =>
      app.completePosPayment({ restaurantId, staffId, tabId, shownTotalMinor: 650, ...app.CARD_TENDER }),
    payElsewhere: () => table.pay(bar),
    app,
    start,
    tickets,
    bill: { id: billIdOf(tickets), name: 'T4' },
    // Leaves out unseen notices, so an empty list may still mean that one is waiting. After a
    // restart, pass the new app: the default is the first.
    shown: ({ noticeStore } = app) =>
      noticeStore.get().flatMap(({ isUnseen, title }) => (isUnseen ? [] : [title])),
    /** Whether a till that opens each ticket is warned. */
    asksElsewhere: () =>
      Promise.all(tickets.map((id) => bar.rpc('has_pos_begun_payment', { p_ticket_ids: [id] }))),
  };
}

it('a payment that was only begun before a power cut is known to the other tills, and here from the restart on', async () => {
  const { device, app, start, bill, tickets, shown, asksElsewhere } = await payingTable();
  app.beginPayment(bill);
  expect(shown()).toEqual([]);
  await expect.poll(asksElsewhere, PATIENTLY).toEqual([true, true]);
  expect(await app.mayBePaidElsewhere(bill.id, new AbortController().signal)).toBe(false);
  device.kill();

  const next = await start();
  expect(shown(next)).toEqual(['Payment not confirmed']);
  // Staff ask again, and find that nobody has paid: the first try stays in doubt.
  next.beginPayment(bill);
  // Changes nothing: `beginPayment` found the earlier notice and added none, and `callOffPayment`
  // dismisses only a notice that is still unseen.
  next.callOffPayment(bill);
  expect(shown(next)).toEqual(['Payment not confirmed']);
  // A notice goes once all its tickets are among those paid. Both are here, and the third id does
  // no harm; one of the two alone would leave the doubt standing.
  next.confirmPayment([...tickets, 'of a table joined since']);
  expect(shown(next)).toEqual([]);
  await expect.poll(asksElsewhere, PATIENTLY).toEqual([false, false]);
});

it('a payment that was left in doubt is news once more when another till has taken the money', async () => {
  const { device, app, bill, shown, payElsewhere } = await payingTable();
  // The second call leaves the checkout at once, which turns the unseen notice into one that staff
  // can read.
  app.beginPayment(bill)();
  expect(shown()).toEqual(['Payment not confirmed']);
  await payElsewhere();
  device.setAppState('inactive');
  device.setAppState('active');
  await expect.poll(shown, PATIENTLY).toEqual(['Payment not recorded']);
  expect(app.noticeStore.get()[0]!.message).toContain('If it was paid twice, refund one payment.');
});

it('a payment that a lock has left is in doubt until its answer comes, which brings the news of it', async () => {
  const { app, bill, shown } = await payingTable();
  const leave = app.beginPayment(bill);
  const { promise, reject } = deferred<never>();
  const paying = app.whileUnconfirmed(bill, false, promise);
  leave();
  // Staff can read the notice, yet the bill is not listed as in doubt, because its id stays in
  // `awaitedIds` until the payment settles.
  expect([shown(), app.billsInDoubt()]).toEqual([['Payment not confirmed'], []]);
  reject(new TypeError('Failed to fetch'));
  await expect(paying).rejects.toThrow();
  // Matches loosely, since the notice's bill now carries `hasFailed` as well.
  expect(app.billsInDoubt()).toMatchObject([bill]);
});

it.each([
  ['at another location', { id: 'elsewhere' } as Restaurant],
  ['at none', null],
])(
  'a payment that fails once the tablet works %s is no news there, and still in doubt on return',
  async (_, selectedRestaurant) => {
    const { app, start, bill, shown } = await payingTable();
    const { promise, reject } = deferred<never>();
    const paying = app.whileUnconfirmed(bill, true, promise);
    // Must come after `whileUnconfirmed` has noted the location and before the failure. The two
    // then differ, so the error is passed on while the notice stays as it was, unseen.
    app.patchSession({ selectedRestaurant });
    reject(new TypeError('Failed to fetch'));
    await expect(paying).rejects.toThrow();
    expect(shown()).toEqual([]);
    expect(shown(await start())).toEqual(['Payment not confirmed']);
  },
);

it.each(['payTicketElsewhere', 'payTicketHere'] as const)(
  'staff who take what is left of a bill that changed after %s are not told that it has already been paid',
  async (payFirst) => {
    // `table` here gathers the remaining helpers, so that `payFirst` can pick one by name; it is
    // not the seated table.
    const { device, app, bill, shown, tickets, ...table } = await payingTable();
    app.beginPayment(bill);
    await table[payFirst](tickets[0]!);
    app.announceStop(bill, 'changed', true);
    expect(shown()).toEqual(['Checkout stopped']);
    // With the first ticket paid elsewhere this device took part of the bill, otherwise all of it.
    // `endDoubt` treats both as the rest being taken, and withdraws the notice without putting
    // another in its place.
    await table.payTicketHere(tickets[1]!);
    device.setAppState('inactive');
    device.setAppState('active');
    await vi.waitUntil(() => !shown().includes('Checkout stopped'), PATIENTLY);
    expect(shown()).toEqual([]);
  },
);

it('staff who have read that a payment is in doubt read that it went through, and never nothing in between', async () => {
  const { device, app, bill, shown, tickets, payTicketHere } = await payingTable();
  app.beginPayment(bill)();
  for (const ticket of tickets) await payTicketHere(ticket);
  device.setAppState('inactive');
  device.setAppState('active');
  // Stops as soon as the old title is seen to be gone, and the next line looks straight away.
  // Polling for the new title instead would hide a gap between the two.
  await vi.waitUntil(() => !shown().includes('Payment not confirmed'), PATIENTLY);
  expect(shown()).toEqual(['Payment went through']);
});

it('a bill that has grown since its payment went unanswered is in doubt once', async () => {
  const { device, app, bill, shown, tickets, table, payElsewhere } = await payingTable();
  app.beginPayment(bill)();
  // A third ticket gives the bill another id, so `beginPayment` does not find the first notice and
  // adds a second, unseen one. Calling that off leaves the first alone.
  const grown = { id: billIdOf([...tickets, await table.addDraft()]), name: 'T4/T5' };
  // Staff who find that nobody has paid it say nothing of the first try.
  app.beginPayment(grown);
  app.callOffPayment(grown);
  expect(shown()).toEqual(['Payment not confirmed']);
  // Leaving withdraws the notices whose tickets all belong to the grown bill, the old one with two
  // of its three included, and adds a single one in their place.
  app.beginPayment(grown)();
  expect(shown()).toEqual(['Payment not confirmed']);
  await payElsewhere();
  device.setAppState('inactive');
  device.setAppState('active');
  await expect.poll(shown, PATIENTLY).toEqual(['Payment not recorded']);
});

it.each([
  { ending: 'called off', shows: [] },
  { ending: 'left', shows: ['Payment not confirmed'] },
  { ending: 'cash unanswered', shows: ['Payment not confirmed'] },
  { ending: 'cash refused', shows: [] },
  { ending: 'card refused', shows: ['Payment not recorded'] },
])('a payment that is $ending shows $shows', async ({ ending, shows }) => {
  const { app, bill, shown } = await payingTable();
  const leave = app.beginPayment(bill);
  // "cash refused" gives "cash" and "refused". The parts matter only to the three endings that
  // send a payment.
  const [tender, end] = ending.split(' ');
  if (ending === 'called off') app.callOffPayment(bill);
  else if (ending === 'left') leave();
  else {
    const problem =
      end === 'refused' ? new Error('The register is closed.') : new TypeError('Failed to fetch');
    await expect(app.whileUnconfirmed(bill, tender === 'card', Promise.reject(problem))).rejects.toThrow();
  }
  // The checkout shows the failure until staff cancel it.
  if (ending !== 'left') expect(shown()).toEqual([]);
  // A failure that was kept has marked the bill `hasFailed`, so this does not dismiss it and
  // `leave` then shows it. Refused cash was already called off, which leaves nothing to show.
  app.callOffPayment(bill);
  leave();
  expect(shown()).toEqual(shows);
});

it('asks a backend that knows nothing of other tills’ payments only once', async () => {
  const { device, app, bill } = await payingTable();
  let asked = 0;
  device.fetch = (url, init) => {
    // Counted before the request is passed on, so that a question which fails counts too.
    if (url.includes('has_pos_begun_payment')) asked += 1;
    return withoutAdditions(url, init);
  };
  for (const _ of [1, 2])
    expect(await app.mayBePaidElsewhere(bill.id, new AbortController().signal)).toBe(false);
  expect(asked).toBe(1);
});
