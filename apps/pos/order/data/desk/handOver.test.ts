import { setTimeout as pause } from 'node:timers/promises';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { atTheCounter, withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';

/** Maya has the till. `unlockAs` locks it first, and answers what is then to be read about the order. */
function shared<Counter extends Awaited<ReturnType<typeof atTheCounter>>>(counter: Counter) {
  const { desk, restaurant } = counter;
  const maya = desk.till.staff;
  let { stop } = counter;
  return {
    ...counter,
    maya,
    tom: { ...maya, id: restaurant.seeded.team.server.id, fullName: 'Tom Okafor' },
    async unlockAs(staff: typeof maya) {
      stop();
      ({ stop } = await counter.unlockAgain(staff));
      return desk.state.get().astray?.reason;
    },
    dishes: () => desk.state.get().order.lines.map(({ title }) => title),
    /** Answers once another till has got the order, and given it back. */
    async takeAtTheBar(p_tab_id: string) {
      const { rpc } = restaurant.anotherDevice('bar');
      const claim = () => rpc('claim_pos_tab_edit', { p_tab_id, p_renew_only: false });
      await vi.waitUntil(claim, { timeout: 15_000, interval: 200 });
      await rpc('release_pos_tab_edit', { p_tab_id });
    },
  };
}

it('takes no dish for a colleague’s order until whoever unlocks the till has read whose it is, also after a restart', async () => {
  const { device, restaurant, desk, tap, told, expectSaved, ...till } = shared(await withSavedOrder());
  await till.unlockAs(till.tom);
  await tap('Burrata');
  expect(told()).toContain('Burrata was not added Maya Patel was here last, at Takeaway #1.');
  expect(await till.unlockAs(till.maya)).toBeUndefined();
  await tap('Burrata');
  await expectSaved(1750);

  await till.unlockAs(till.tom);
  desk.update({ astray: null });
  await tap('Marinated olives');
  await expectSaved(2150);
  await pause(100);
  device.kill();
  const next = await openDesk(device, restaurant);
  expect(next.desk.state.get().astray?.reason).toBe('Tom Okafor was here last, at Takeaway #1.');
  await till.takeAtTheBar(till.tab.id);
});

it.each(['has just tapped a dish', 'had no connection'])(
  'leaves an order free for its waiter at another till, though the waiter %s at the lock',
  async (event) => {
    const { device, desk, tab, tap, expectSaved, ...till } = shared(await withSavedOrder());
    if (event === 'had no connection') device.online.set(false);
    await tap('Burrata');
    await till.unlockAs(till.tom);
    device.online.set(true);
    await expectSaved(1750);
    await till.takeAtTheBar(tab.id);
    // The colleague may go on with it all the same, once this till has heard that the bar is done.
    desk.update({ astray: null });
    await till.whenEditable();
    await tap('Marinated olives');
    await expectSaved(2150);
  },
);

it('does not take an order back from its waiter, who is at it at another till', async () => {
  const { restaurant, desk, tab, ...till } = shared(await withSavedOrder());
  const { rpc } = restaurant.anotherDevice('bar');
  const claim = () => rpc('claim_pos_tab_edit', { p_tab_id: tab.id, p_renew_only: false });
  await till.lapseLease();
  expect(await claim()).toBe(true);
  await till.unlockAs(till.tom);
  await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
  await pause(300);
  desk.update({ astray: null });
  await rpc('release_pos_tab_edit', { p_tab_id: tab.id });
  // Longer than a till waits before it asks again.
  await pause(3_000);
  expect(await claim()).toBe(true);
});

it.each([
  { begun: 'a first dish', tapped: 'at once' },
  { begun: 'a first dish', tapped: 'later' },
  { begun: 'a new order', tapped: 'at once' },
  { begun: 'a new order beside another', tapped: 'later' },
])('takes no dish $tapped for $begun that a colleague began on a slow line', async ({ begun, tapped }) => {
  const till = shared(await (begun.includes('beside') ? withSavedOrder() : atTheCounter()));
  const { device, desk, tap, told } = till;
  const answered = deferred();
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    const answer = await passOn(url, init);
    if (url.includes('open_pos_order_tab')) await answered.promise;
    return answer;
  };
  void (begun === 'a first dish' ? tap('Calamari') : till.createOrder(desk, 'to_go'));
  await pause(300);
  const unlocked = till.unlockAs(till.tom);
  if (tapped === 'at once') void tap('Burrata');
  answered.resolve();
  await unlocked;
  await vi.waitUntil(() => desk.state.get().order.tab !== null && !desk.state.get().loading, 15_000);
  if (tapped === 'later') await tap('Burrata');
  expect(told()).toContain('Burrata was not added Maya Patel was here last, at ');
  expect(till.dishes()).not.toContain('Burrata');
});

it.each([
  { tapped: 'at once', lastOrder: 'was saved' },
  { tapped: 'at once', lastOrder: 'was still being sent' },
  { tapped: 'later', lastOrder: 'was saved' },
])(
  'takes no dish $tapped for a table’s ticket that a colleague had asked for while the last order $lastOrder',
  async ({ tapped, lastOrder }) => {
    const { restaurant, device, desk, tap, told, ...till } = shared(await withSavedOrder());
    onTestFinished(till.watchPendingLinks(restaurant.restaurantId));
    const stopReceiving = till.receiveOrders(desk);
    const { id } = await openSampleTab(restaurant, device.register);
    const answered = deferred();
    const opening = answered.promise.then(() => till.getPosTab(id));
    const sent = deferred();
    if (lastOrder !== 'was saved') void desk.whileBusy(() => sent.promise);
    void till.openNewDraft('The new ticket', opening, () => false);
    stopReceiving();
    const unlocked = till.unlockAs(till.tom);
    sent.resolve();
    await unlocked;
    onTestFinished(till.receiveOrders(desk));
    if (tapped === 'at once') void tap('Burrata');
    answered.resolve();
    await vi.waitUntil(() => desk.state.get().order.tab?.id === id && !desk.state.get().loading, 15_000);
    await pause(100);
    if (tapped === 'later') await tap('Burrata');
    expect(told()).toContain('Burrata was not added');
    expect(till.dishes()).not.toContain('Burrata');
  },
);

it('takes the first dish though a colleague’s new order did not open', async () => {
  const { device, desk, tap, ...till } = shared(await atTheCounter());
  const answered = deferred();
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    if (url.includes('open_pos_order_tab')) await answered.promise;
    return passOn(url, init);
  };
  const creating = expect(till.createOrder(desk, 'to_go')).rejects.toThrow();
  const unlocked = till.unlockAs(till.tom);
  answered.reject(new TypeError('Network request failed'));
  await creating;
  device.fetch = passOn;
  await unlocked;
  await tap('Burrata');
  expect(till.dishes()).toEqual(['Burrata']);
});

it('says whose order it is also once that is moved, and to them that it was moved', async () => {
  const { restaurant, desk, tab, tap, getPosTab, ...till } = shared(await withSavedOrder());
  const moveTo = async (table: string, number: number) => {
    const change = 'update tabs set display_name = $2, session_ticket_number = $3 where id = $1';
    await restaurant.sql(change, [tab.id, table, number]);
    desk.takeInTab(await getPosTab(tab.id));
    return desk.state.get().astray?.reason;
  };
  await till.seatAt('T3');
  await till.unlockAs(till.tom);
  expect(await moveTo('T4', 2)).toBe('Maya Patel was here last, at T4 #2.');
  await tap('Burrata');
  expect(till.dishes()).toEqual(['Calamari']);
  expect(await till.unlockAs(till.maya)).toBe('T3 #1 is now T4 #2.');
  expect(await moveTo('T3', 1)).toBeUndefined();
});

it('knows whose order it is after a colleague has only closed the message', async () => {
  const { desk, tap, told, ...till } = shared(await withSavedOrder());
  await till.unlockAs(till.tom);
  await vi.waitUntil(() => desk.state.get().unaskedTabId !== null);
  desk.update({ astray: null });
  const olivia = { ...till.tom, id: 'olivia', fullName: 'Olivia Hart' };
  expect(await till.unlockAs(olivia)).toBe('Maya Patel was here last, at Takeaway #1.');
  await tap('Burrata');
  expect(told()).toContain('Burrata was not added Maya Patel was here last, at Takeaway #1.');
  desk.update({ astray: null });
  expect(await till.unlockAs(till.maya)).toBeUndefined();
  await tap('Burrata');
  expect(till.dishes()).toEqual(['Calamari', 'Burrata']);
});

it('tells staff of an order that had not opened as they left, though a colleague has been at the till since', async () => {
  const { device, desk, tab, createOrder, getStoredOrder, ...till } = shared(await withSavedOrder());
  const first = await getStoredOrder(tab.id);
  await createOrder(desk, 'to_go');
  await till.whenEditable();
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    url.includes('claim_pos_tab_edit') ? new Promise(() => {}) : passOn(url, init);
  void till.navigateOrder(desk, first);
  await till.unlockAs(till.tom);
  device.fetch = passOn;
  await vi.waitUntil(() => desk.state.get().unaskedTabId !== null, 15_000);
  desk.update({ astray: null });
  expect(await till.unlockAs(till.maya)).toBe('Takeaway #1 did not open.');
});

it('tells staff whose table’s order a colleague has left that it is not the one on the screen', async () => {
  const { desk, ...till } = shared(await withSavedOrder());
  await till.seatAt('T3');
  await till.unlockAs(till.tom);
  await vi.waitUntil(() => desk.state.get().unaskedTabId !== null);
  desk.clearOrder();
  expect(await till.unlockAs(till.maya)).toBe('T3 #1 is no longer on this screen.');
});

it.each(['has closed elsewhere', 'is still open when the app restarts'])(
  'knows whose order it was after a colleague has only looked at it, though it %s',
  async (event) => {
    const { restaurant, device, tab, ...till } = shared(await withSavedOrder());
    await openSampleTab(restaurant, await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' }));
    await till.unlockAs(till.tom);
    if (event === 'has closed elsewhere') {
      till.stop();
      await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [tab.id]);
      expect(await till.unlockAs(till.maya)).toBe('Takeaway #1 is no longer open.');
    } else {
      await pause(100);
      device.kill();
      const next = await openDesk(device, restaurant);
      expect(next.desk.state.get()).toMatchObject({ order: { tab: { id: tab.id } }, astray: null });
    }
  },
);

it('says that an order is still open only while it is, also to staff who come back after a colleague', async () => {
  const { desk, restaurant, tab, maya, tom, unlockAs } = shared(await withSavedOrder());
  desk.clearOrder();
  expect(await unlockAs(maya)).toBe('Takeaway #1 is still open.');
  await unlockAs(tom);
  const voided = { p_restaurant_id: restaurant.restaurantId, p_tab_id: tab.id, p_staff_id: tom.id };
  await restaurant.rpc('void_pos_draft_tab', voided);
  desk.clearOrder();
  expect(await unlockAs(maya)).toBeUndefined();
});
