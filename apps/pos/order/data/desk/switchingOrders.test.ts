import { setTimeout as pause } from 'node:timers/promises';
import { openRegister } from '@local-backend/testing/openRegister';
import { openSampleTab } from '@local-backend/testing/sampleTab';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ConfigurableItem } from '@/menu/model/configurableItem';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';
import { closeStaleDialogs, createOrderDialogs } from '../../view/dialogs/orderDialogs';
import { carouselViewOf } from '../orderCarousel';

it('shows a handed-over ticket as others left it, though an older copy was on the screen', async () => {
  const { desks, state, tab, restaurant, leaveUntilLeaseLapses, openTicket, whenEditable } =
    await withSavedOrder();
  await leaveUntilLeaseLapses();
  await restaurant.sql(`update tabs set note = 'No lemon' where id = $1`, [tab.id]);
  desks.surround({ isActive: true });
  await openTicket(tab);
  await whenEditable();
  expect(state().order.note).toBe('No lemon');
});

it('opens a handed-over ticket after the order on the screen was paid on another screen', async () => {
  const { desk, state, tab, createOrder, retireTabDraft, openTicket } = await withSavedOrder();
  await createOrder(desk(), 'to_go');
  retireTabDraft(state().order.tab!.id);
  await openTicket(tab);
  expect(state().order.tab?.id).toBe(tab.id);
});

it.each(['opens', 'swipes to', 'unlocks the till and opens'])(
  'is back at their own order after a waiter %s one that another till has just paid',
  async (how) => {
    const { desks, lock, queueTabEditRequest, ...app } = await withSavedOrder();
    const { state, tab, restaurant, device, openTicket, swipeTo, getStoredOrder, whenEditable, told } = app;
    const paid = await getStoredOrder((await openSampleTab(restaurant, device.register)).id);
    await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [paid.tab.id]);
    if (how.startsWith('unlocks')) {
      lock();
      await queueTabEditRequest(async () => undefined);
      // The order screen comes up with the ticket waiting, before it has read their own order.
      desks.sitDown(desks.till);
      desks.surround({ isActive: true });
    }
    await (how === 'swipes to' ? swipeTo(paid) : openTicket(paid.tab));
    await whenEditable();
    expect(state().order).toMatchObject({ tab: { id: tab.id }, lines: [{ title: 'Calamari' }] });
    expect(told()).toContain('Could not open ticket');
  },
);

it('names an order that could not be paid because another till had closed the day, once a new one is open', async () => {
  const { desk, tab, lock, unlock, restaurant, device, ...counter } = await withSavedOrder();
  const pay = () => counter.completePayment(desk(), counter.cashTender(1000, 0));
  await counter.openCheckout(desk());
  await restaurant.sql(`update pos_register_days set status = 'closed' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  await expect(pay()).rejects.toThrow('open a new day');
  lock();
  await openRegister(restaurant, device.register);
  await unlock();
  expect(counter.told()).toContain('Payment of £8.50 not recorded Takeaway #1: ');

  await counter.openTicket(tab);
  await counter.openCheckout(desk());
  await pay();
  expect(counter.told().trim()).toBe('');
});

it('opens a new order for staff who press that before the ticket they opened has been read', async () => {
  const { desks, desk, state, restaurant, device, createOrder, getPosTab, openHandedDraft, ...counter } =
    await withSavedOrder();
  const ticket = await getPosTab((await openSampleTab(restaurant, device.register)).id);
  openHandedDraft(desks, ticket);
  await createOrder(desk(), 'to_go');
  expect(state().order.tab?.tabNumber).toBe(3);
  await counter.tap('Burrata');
  await counter.expectSaved(850, 650, 900);
});

it('may charge the order that staff swipe to right after a press of "Checkout" on another', async () => {
  const { desks, desk, state, restaurant, device, tab, lock, swipeTo, getStoredOrder, ...counter } =
    await withSavedOrder();
  const other = await getStoredOrder((await openSampleTab(restaurant, device.register)).id);
  lock();
  const claim = device.holdNextAnswer('claim_pos_tab_edit');
  desks.sitDown(desks.till);
  desks.surround({ isActive: true });
  await claim.held;
  const pressed = counter.openCheckout(desk());
  void swipeTo(other);
  claim.release();
  await pressed;
  await counter.whenEditable();
  expect(state()).toMatchObject({ order: { tab: { id: other.tab.id } }, checkoutPrices: null });
});

it('opens the checkout of an order whose waiter has just left two others with a dish to store', async () => {
  const { restaurant, desks, desk, state, device, tab, ...counter } = await withSavedOrder();
  const others = [1, 2].map(() => openSampleTab(restaurant, device.register));
  for (const { id } of await Promise.all(others)) {
    counter.openHandedDraft(desks, await counter.getPosTab(id));
    await counter.tap('Burrata');
  }
  counter.openHandedDraft(desks, tab);
  await counter.openCheckout(desk());
  expect(state()).toMatchObject({ error: '', checkoutPrices: { draft: { items: [{ title: 'Calamari' }] } } });
});

it('charges the tax of a dish that another till has sold before this one heard of it', async () => {
  const { desks, desk, state, tab, device, ...counter } = await withSavedOrder();
  const { priced } = state();
  await counter.createOrder(desk(), 'to_go');
  desks.menu.patch((menu) => ({ ...menu, items: [] }));
  device.beforeRequests('get_pos_menu_snapshot', () => pause(500));
  counter.openHandedDraft(desks, tab);
  await counter.openCheckout(desk());
  expect(state().checkoutPrices).toMatchObject({ taxAmountMinor: priced.taxAmountMinor });
  expect(await counter.getPosTab(tab.id)).toMatchObject({ taxAmount: priced.taxAmountMinor });
});

it('saves the tax of such a dish behind the PIN pad too, after an outage of any length', async () => {
  const { desks, desk, tab, device, ...counter } = await withSavedOrder();
  await counter.createOrder(desk(), 'to_go');
  desks.menu.patch((menu) => ({ ...menu, items: menu.items.filter(({ title }) => title !== 'Calamari') }));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  device.failRequests('get_pos_menu_snapshot');
  await counter.openTicket(tab);
  await counter.tap('Burrata');
  counter.lock();
  device.online.set(false);
  await vi.waitUntil(counter.isPosOffline, 15_000);
  await vi.advanceTimersByTimeAsync(60_000);
  device.endFaults();
  device.online.set(true);
  await counter.expectSaved(1750, 0);
  expect(await counter.getPosTab(tab.id)).toMatchObject({ taxAmount: 292 });
});

it('swipes past an order that it opened once and that another device has taken since', async () => {
  const { desk, state, tab, restaurant, createOrder, whenEditable, swipeTo, getPosTabDraft } =
    await withSavedOrder();
  await createOrder(desk(), 'to_go');
  await whenEditable();
  const taken = state().order.tab!;
  const draft = await getPosTabDraft(tab.id);
  await swipeTo({ tab, draft });
  await restaurant.sql(`insert into pos_tab_edit_occupancy values ($1, $2, 'bar', 'infinity')`, [
    taken.id,
    restaurant.restaurantId,
  ]);

  await swipeTo({ tab: taken, draft });
  await vi.waitUntil(() => state().lease.state === 'taken', 15_000);
  await swipeTo({ tab, draft });
  expect(state().order.tab?.id).toBe(tab.id);
});

it('saves the first dish of an order whose tab is still on its way, as staff open another ticket at once', async () => {
  const { desk, state, tab, tap, openTicket, expectSaved } = await withSavedOrder();
  desk().end();
  void tap('Burrata');
  await openTicket(tab);
  expect(state().order).toMatchObject({ tab: { id: tab.id }, lines: [{ title: 'Calamari' }] });
  await expectSaved(850, 900);
});

it('stores the dish of a ticket that staff leave before it has opened, also when they go on to the next at once', async () => {
  const { restaurant, desks, device, tab, tap, getPosTab, openTicket, expectSaved } = await withSavedOrder();
  const other = await getPosTab((await openSampleTab(restaurant, device.register)).id);
  for (const [ticket, dish] of [
    [other, 'Burrata'],
    [tab, 'Marinated olives'],
  ] as const) {
    void openTicket(ticket);
    await tap(dish);
    desks.surround({ isActive: false });
    desks.surround({ isActive: true });
  }
  desks.surround({ isActive: false });
  await expectSaved(1250, 1550);
});

it.each([
  { ending: 'have left it', status: 'open', totals: [1250, 650], news: '' },
  {
    ending: 'have been paid',
    status: 'closed',
    totals: [850, 650],
    news: 'Marinated olives not added Takeaway #1 has been paid, sent off or voided.',
  },
])(
  'a dish for an order that a colleague has waits until they $ending, once staff are at another',
  async (row) => {
    const { tab, restaurant, device, tap, openTicket, whenEditable, ...counter } = await withSavedOrder();
    const other = await counter.getPosTab((await openSampleTab(restaurant, device.register)).id);
    await openTicket(other);
    await whenEditable();
    const take = `insert into pos_tab_edit_occupancy values ($1, $2, 'bar', 'infinity')`;
    await restaurant.sql(take, [tab.id, restaurant.restaurantId]);

    void openTicket(tab);
    await tap('Marinated olives');
    await openTicket(other);
    await whenEditable();
    expect(counter.told().trim()).toBe('');
    await restaurant.sql('update tabs set status = $2 where id = $1', [tab.id, row.status]);
    await counter.lapseLease();
    await vi.waitFor(() => expect(counter.told()).toContain(row.news), 15_000);
    await counter.expectSaved(...row.totals);
    await whenEditable();
  },
);

it('leaves no dish that staff were choosing for the ticket that they open from another screen', async () => {
  const { desks, desk, state, tab, createOrder, whenEditable, openTicket } = await withSavedOrder();
  await createOrder(desk(), 'to_go');
  await whenEditable();
  const dialogs = createOrderDialogs();
  onTestFinished(closeStaleDialogs(desks, dialogs));
  dialogs.set({ kind: 'itemEditor', item: {} as ConfigurableItem });
  await openTicket(tab);
  expect([state().order.tab?.id, dialogs.get()]).toEqual([tab.id, null]);
});

it('swipes away from an order that was taken over while the screen was hidden', async () => {
  const { desks, desk, state, tab, restaurant, createOrder, whenEditable, swipeTo, getPosTabDraft } =
    await withSavedOrder();
  await createOrder(desk(), 'to_go');
  await whenEditable();
  desks.surround({ isActive: false });
  await restaurant.sql(`update pos_tab_edit_occupancy set device_id = 'bar' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  desks.surround({ isActive: true });
  await vi.waitUntil(() => state().lease.state === 'taken', 15_000);
  await swipeTo({ tab, draft: await getPosTabDraft(tab.id) });
  expect(state().order.tab?.id).toBe(tab.id);
});

it.each([
  { order: 'was paid elsewhere', change: "status = 'closed'", leaves: true },
  {
    order: 'is open from before the day was closed and opened anew',
    change: 'register_day_id = null',
    leaves: false,
  },
])('knows that an order is closed which $order: $leaves', async ({ change, leaves }) => {
  const { desks, tab, restaurant } = await withSavedOrder();
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  const next = await openSampleTab(restaurant, bar);
  await restaurant.sql(`update tabs set ${change} where id = $1`, [tab.id]);
  const stop = desks.carousel.watch(tab, []);
  await vi.waitFor(() => expect(desks.carousel.data.get().pages).toHaveLength(1), 15_000);
  const { ending, pages } = carouselViewOf(desks.carousel.data.get(), tab);
  stop();
  expect({ ending, nextId: pages[0]?.tab.id }).toEqual({ ending: leaves ? 'closed' : null, nextId: next.id });
});

it('stays at the order that staff go back to before the one they chose by mistake has opened', async () => {
  const { restaurant, desks, desk, state, device, tab, tap, getPosTab, openTicket, whenEditable } =
    await withSavedOrder();
  const other = await openSampleTab(restaurant, device.register);
  const claim = device.holdNextRequest('claim_pos');
  // Its lease is asked for again.
  desks.surround({ isActive: false });
  desk().changeOrder({ note: 'No lemon' });
  desks.surround({ isActive: true });
  const mistaken = openTicket(await getPosTab(other.id));
  const meant = openTicket(tab);
  claim.release();
  await Promise.all([mistaken, meant]);
  await whenEditable();
  await tap('Burrata');
  expect(state().order.tab?.id).toBe(tab.id);
});

it.each([
  { ending: 'voided', isSentHere: false, told: 'Order removed' },
  { ending: 'closed', isSentHere: false, told: '' },
  { ending: 'closed', isSentHere: true, told: 'Ticket confirmed' },
] as const)(
  'has an empty screen up after the order was $ending elsewhere, though another is open (sent here: $isSentHere)',
  async ({ ending, isSentHere, told }) => {
    const { desks, desk, state, tab, device, restaurant, ...app } = await withSavedOrder();
    await openSampleTab(restaurant, device.register);
    const stop = desks.carousel.watch(tab, []);
    await vi.waitFor(() => expect(desks.carousel.data.get().pages).toHaveLength(2), 15_000);
    stop();
    if (isSentHere) desk().update({ unconfirmed: 'fire' });
    app.leaveRemovedOrder(desk(), ending);
    expect(state().order.tab).toBeNull();
    expect(app.told()).toContain(told);
  },
);

it('keeps a dish that was not stored yet when the void of its order fails in an outage', async () => {
  const { desks, desk, device, restaurant, ...counter } = await withSavedOrder();
  const other = await counter.getStoredOrder((await openSampleTab(restaurant, device.register)).id);
  device.online.set(false);
  await counter.tap('Burrata');
  counter.navigateOrder(desk(), other);
  const drafts = counter.createDraftList({
    restaurantId: restaurant.restaurantId,
    barOnly: false,
    pageSize: 10,
  });
  await drafts.voidTab(counter.tab.id, desks.till.staff.id);
  device.online.set(true);
  await counter.expectSaved(1750, 650);
});

it('says that a fire had arrived after all, once staff have looked at another order and are back', async () => {
  const { desk, state, device, tab, restaurant, ...counter } = await withSavedOrder();
  const own = await counter.getStoredOrder(tab.id);
  const other = await counter.getStoredOrder((await openSampleTab(restaurant, device.register)).id);
  device.loseNextAnswer('schedule_pos_ticket_fire');
  await counter.fireTicket(desk(), NOW);
  for (const order of [other, own]) await counter.swipeTo(order);
  await vi.waitUntil(() => state().order.tab?.id === other.tab.id, 15_000);
  expect(counter.told()).toContain('Ticket confirmed');
});

it('calls no ticket open that staff have found in the kitchen before its fire fails', async () => {
  const { desk, device, lock, unlock, ...counter } = await withSavedOrder();
  const answer = device.holdNextAnswer('schedule_pos_ticket_fire');
  const fired = counter.fireTicket(desk(), NOW);
  await answer.held;
  lock();
  await unlock();
  device.online.set(false);
  answer.release();
  await fired;
  expect(counter.told().trim()).toMatch(/^Ticket confirmed/);
});

it('lets staff back to their order in an outage that began as they gave up a link', async () => {
  const { desks, desk, state, device, tab, restaurant, ...counter } = await withSavedOrder();
  const linked = await counter.getPosTab((await openSampleTab(restaurant, device.register)).id);
  const own = await counter.getStoredOrder(tab.id);
  device.online.set(false);
  await counter.tap('Burrata');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  void counter.resumeCheckout(desks, { tab: linked } as PendingLinkPayment);
  await vi.advanceTimersByTimeAsync(15_000);
  counter.navigateOrder(desk(), own);
  expect(state().order.tab?.id).toBe(tab.id);
});

it.each(['a lock', 'a look at another order'])(
  'takes the next dish after a fire that went unheard in an outage, and %s',
  async (then) => {
    const { desk, state, device, tab, restaurant, lock, unlock, tap, ...counter } = await withSavedOrder();
    const own = await counter.getStoredOrder(tab.id);
    const other = await counter.getStoredOrder((await openSampleTab(restaurant, device.register)).id);
    device.loseNextAnswer('schedule_pos_ticket_fire');
    await counter.fireTicket(desk(), NOW);
    if (then === 'a lock') {
      lock();
      await unlock();
    } else {
      device.online.set(false);
      for (const order of [other, own]) counter.navigateOrder(desk(), order);
      device.online.set(true);
    }
    await vi.waitUntil(() => state().order.tab === null, 15_000);
    expect(counter.told()).toContain('Ticket confirmed');
    await tap('Burrata');
    await counter.expectSaved(850, 650, 900);
  },
);

describe('a dish that is tapped as staff come back to an order', () => {
  const BOTH = ['Calamari', 'Burrata'];
  it.each([
    { till: 'has added one and left', andLeave: true, lines: [...BOTH, 'Marinated olives'], news: '' },
    { till: 'is just giving back', andLeave: false, lines: [...BOTH, 'Marinated olives'], news: '' },
    {
      till: 'still has',
      andLeave: false,
      lines: BOTH,
      news: 'Marinated olives not added Another station is working on',
    },
  ])('that another till $till goes on it as it is now, or staff read why not', async (row) => {
    const { desks, state, device, addAtTheBar, lapseLease, tap, told } = await withSavedOrder();
    desks.surround({ isActive: false });
    await addAtTheBar(row);
    const claims = device.recordRequests('claim_pos_tab_edit');
    desks.surround({ isActive: true });
    void tap('Marinated olives');
    // It is in sight at once.
    expect(state().shown.tabItems.map(({ title }) => title)).toEqual(['Calamari', 'Marinated olives']);
    await vi.waitUntil(() => state().lease.state !== 'checking', 15_000);
    expect([state().lease.state, claims.length]).toEqual([row.andLeave ? 'owned' : 'taken', 1]);
    if (row.till === 'is just giving back') await lapseLease();
    await vi.waitFor(() => {
      expect(state().order.lines.map(({ title }) => title)).toEqual(row.lines);
      expect(told()).toContain(row.news);
    }, 15_000);
  });
});
