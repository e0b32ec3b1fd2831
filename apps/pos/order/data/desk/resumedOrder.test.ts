import { setTimeout as pause } from 'node:timers/promises';
import { createRestaurant } from '@backend/testing/createRestaurant';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import type { ConfigurableItem } from '@/item-config/model/configurableItem';
import { whenState } from '@/lib/store';
import type { ItemView } from '@/menu/model/menuViews';
import { CARD_TENDER } from '@/payments/data/posPayments';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { atTheCounter, withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';
import { closeStaleDialogs, createOrderDialogs, type OrderDialog } from '../../view/dialogs/orderDialogs';

it('goes on with its order, and with a dish that staff tap for it, when the first answer after an unlock is lost', async () => {
  const { device, desk, stop, unlockAgain, tap, expectSaved } = await withSavedOrder();
  stop();
  device.answersToLose.push('/rest/v1/tabs?');
  await Promise.all([unlockAgain(), tap('Burrata')]);
  await expectSaved(1750);
  expect(desk.state.get().error).toBe('');
});

it.each([
  ['a counter order', 'opened the next day'],
  ['a counter order', 'begun another order'],
  ['a table’s ticket', 'begun another order'],
])('goes on with %s after a long lock during which another device has %s', async (order, deed) => {
  const counter = await withSavedOrder();
  const { restaurant, tab, stop, unlockAgain, lapseLease } = counter;
  if (order === 'a table’s ticket') await counter.seatAt('T4');
  stop();
  await lapseLease();
  const at = [restaurant.restaurantId];
  if (deed === 'opened the next day') {
    const close = `update pos_register_days set status = 'closed', closed_at = now() where restaurant_id = $1`;
    await restaurant.sql(close, at);
    await restaurant.sql('insert into pos_register_days (restaurant_id, opened_at) values ($1, now())', at);
  }
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  await openSampleTab(restaurant, bar);
  const { desk, whenEditable, tap } = await unlockAgain();
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
  await whenEditable();
  await tap('Burrata');
  await desk.flushTabDraft();
  expect((await counter.saved()).map(({ total_amount }) => total_amount)).toContain(1750);
});

it('adds a dish that is tapped right after an unlock to those that another till has added meanwhile', async () => {
  const { stop, addAtTheBar, unlockAgain, tap, expectSaved } = await withSavedOrder();
  stop();
  await addAtTheBar({ andLeave: true });
  await Promise.all([unlockAgain(), tap('Marinated olives')]);
  await expectSaved(2150);
});

it.each(['the table’s ticket', 'the ticket on a timer'])(
  'comes back after a restart to %s that staff were at, and not to another till’s order',
  async (ticket) => {
    const counter = await withSavedOrder();
    const { device, desk, restaurant, tab } = counter;
    if (ticket.includes('table')) await counter.seatAt('T4');
    else {
      await restaurant.sql(`update tabs set fire_scheduled_at = '2999-01-01' where id = $1`, [tab.id]);
      desk.takeInTab(await counter.getPosTab(tab.id));
      await vi.waitUntil(() => desk.state.get().order.sealedDraft, 15_000);
    }
    await openSampleTab(restaurant, await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' }));
    await pause(100);
    device.kill();
    const { desk: next, noticeStore } = await openDesk(device, restaurant);
    expect(next.state.get().order.tab?.id).toBe(tab.id);
    expect(noticeStore.get()).toEqual([]);
  },
);

it('does not come back to an order that was paid before a restart, though the first answer after that is lost', async () => {
  const { device, restaurant, desk, openCheckout, completePayment } = await withSavedOrder();
  await openCheckout(desk);
  await completePayment(desk, CARD_TENDER);
  await pause(100);
  device.kill();
  device.answersToLose.push('/rest/v1/tabs?');
  const app = await openDesk(device, restaurant);
  expect(app.desk.state.get().order.tab).toBeNull();
});

it.each([
  { start: 'a start during which the backend had an error of its own', dish: false },
  { start: 'a start and a first dish that both failed', dish: true },
])('comes up with the open order by itself after $start', async ({ dish }) => {
  const { restaurant, tab } = await withSavedOrder();
  const device = await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' });
  const passOn = device.fetch;
  let errorsLeft = 2;
  device.fetch = async (url, init) =>
    url.includes('get_active_day_pos_drafts') && errorsLeft-- > 0
      ? Response.json({ code: 'XX000', message: 'internal error' }, { status: 500 })
      : passOn(url, init);
  const { desk, tap, isPosOffline, resumeCurrentTab } = await openDesk(device, restaurant);
  expect(desk.state.get().error).toBe('internal error');
  // Staff may be about to tap a new guest's first dish.
  const changedUnasked = vi.fn();
  onTestFinished(resumeCurrentTab(desk, changedUnasked));
  if (dish) {
    await whenState(desk.state, ({ loading }) => !loading);
    device.online.set(false);
    await tap('Burrata');
    expect(desk.state.get().error).toBe('Network request failed');
    await vi.waitUntil(isPosOffline, { timeout: 10_000 });
    device.online.set(true);
  }
  await vi.waitUntil(() => desk.state.get().order.tab?.id === tab.id, 10_000);
  expect(changedUnasked).toHaveBeenCalledOnce();
});

it('leaves staff at the dish that they are choosing while it asks again for an order to resume', async () => {
  const restaurant = await createRestaurant();
  const device = await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' });
  const { desk, resumeCurrentTab } = await openDesk(device, restaurant);
  device.answersToLose.push('get_active_day_pos_drafts');
  onTestFinished(resumeCurrentTab(desk));
  await vi.waitUntil(() => desk.state.get().error !== '');
  const dialogs = createOrderDialogs();
  onTestFinished(closeStaleDialogs(desk, dialogs));
  const dialog: OrderDialog = { kind: 'itemEditor', item: {} as ConfigurableItem };
  dialogs.set(dialog);
  await vi.waitUntil(() => desk.state.get().error === '' && !desk.state.get().loading, 10_000);
  expect([desk.state.get().order.tab, dialogs.get()]).toEqual([null, dialog]);
});

it('brings up no order after an outage in which the ticket that staff wanted did not open', async () => {
  const { restaurant, tab } = await withSavedOrder();
  const device = await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' });
  const { desk, isPosOffline, openHandedDraft, resumeCurrentTab } = await openDesk(device, restaurant);
  desk.clearOrder();
  device.online.set(false);
  onTestFinished(resumeCurrentTab(desk));
  await vi.waitUntil(() => desk.state.get().error !== '');
  await openHandedDraft(desk, tab);
  await vi.waitUntil(isPosOffline, { timeout: 10_000 });
  device.online.set(true);
  await vi.waitUntil(() => !isPosOffline(), { timeout: 10_000 });
  await pause(2_000);
  expect(desk.state.get()).toMatchObject({
    order: { tab: null },
    astray: { reason: 'Takeaway #1 did not open.' },
  });
});

it.each([
  { left: 'a saved order', lost: [] },
  { left: 'a saved order', lost: ['/rest/v1/tabs?'] },
  { left: 'an unsaved dish', lost: [] },
  { left: 'an unsaved dish', lost: ['/rest/v1/tabs?'] },
  { left: 'an unsaved dish', lost: [], isRestarted: true },
  { left: 'a saved order', lost: [], hasNoPin: true },
  { left: 'an unsaved dish', lost: ['/rest/v1/tabs?'], hasNoPin: true },
  { left: 'a saved order', lost: [], hasNoPin: true, isLit: true },
  { left: 'a saved order', lost: [], isDayOpen: true },
])('does not go on in the morning with $left on the screen from last night (%j)', async (night) => {
  const counter = await withSavedOrder();
  const { restaurant, device, desk, tab, tap, stop, unlockAgain, getPosTab, noticeStore } = counter;
  const timeouts = vi.spyOn(globalThis, 'setTimeout');
  onTestFinished(() => timeouts.mockRestore());
  if (night.hasNoPin) {
    onTestFinished(counter.resumeCurrentTab(desk));
    await whenState(desk.state, ({ loading }) => loading);
    await counter.whenEditable();
  }
  const isUnsaved = night.left === 'an unsaved dish';
  if (isUnsaved) {
    device.online.set(false);
    await tap('Burrata');
    await pause(100);
  }
  if (night.isRestarted) device.kill();
  else if (!night.hasNoPin) stop();
  else if (!night.isLit) device.setAppState('background');
  const close = `update pos_register_days set status = 'closed', closed_at = now() where restaurant_id = $1`;
  if (!night.isDayOpen) await restaurant.sql(close, [restaurant.restaurantId]);
  device.online.set(true);
  device.fetch = datedAnswers(device.fetch, () => 9 * 60 * 60_000);
  if (!night.isRestarted) await getPosTab(tab.id);
  device.answersToLose.push(...night.lost);
  if (night.isLit) timeouts.mock.calls.findLast(([, delayMs]) => delayMs === 4 * 60 * 60_000)?.[0]();
  else device.setAppState('active');
  let next = { noticeStore, desk };
  if (night.isRestarted) next = await openDesk(device, restaurant);
  else if (!night.hasNoPin) next = { noticeStore, ...(await unlockAgain()) };
  await vi.waitFor(() => expect(next.desk.state.get().order).toMatchObject({ tab: null, lines: [] }), 15_000);
  const news = isUnsaved ? [{ message: expect.stringContaining('1x Burrata could not be saved') }] : [];
  await vi.waitFor(() => expect(next.noticeStore.get()).toMatchObject(news), 15_000);
});

it.each(['sent it off', 'lost it to another till', 'restarted the app'])(
  'puts nothing that staff choose right after an unlock on an order that they had not seen, when they had %s',
  async (ending) => {
    const isRestart = ending === 'restarted the app';
    const counter = await (isRestart ? atTheCounter() : withSavedOrder());
    const { restaurant, device, desk, tap, stop, unlockAgain, told } = counter;
    if (ending === 'sent it off') desk.clearOrder();
    stop();
    if (isRestart) desk.update({ interruption: { by: 'power cut', at: 0 } });
    await restaurant.sql(`update tabs set status = 'voided' where restaurant_id = $1`, [
      restaurant.restaurantId,
    ]);
    // After a restart not even this till's own: it may have been at another guest's.
    const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
    await openSampleTab(restaurant, isRestart ? device.register : bar);
    const open: OrderDialog[] = [
      { kind: 'itemEditor', item: {} as ConfigurableItem },
      { kind: 'promotionCode', expectedCode: null },
    ];
    const dialogs = open.map((dialog) => {
      const store = createOrderDialogs();
      onTestFinished(closeStaleDialogs(desk, store));
      store.set(dialog);
      return store;
    });
    await Promise.all([unlockAgain(), tap('Burrata')]);
    expect(dialogs.map((store) => store.get())).toEqual([null, null]);
    expect(desk.state.get().order.lines).toMatchObject([{ title: 'Soup' }]);
    expect(told()).toContain('Burrata was not added');
    if (ending === 'lost it to another till') await expect.poll(told).toContain('Order removed');
    // Nor what they choose later, before they have read whose order it is. After a restart it is the day's first.
    await tap('Calamari');
    expect(desk.state.get().order.lines).toHaveLength(isRestart ? 2 : 1);
  },
);

it.each([
  { chosen: 'has closed elsewhere', mishap: 'a lock' },
  { chosen: 'has closed elsewhere', mishap: 'a restart' },
  { chosen: 'was still opening', mishap: 'a lock' },
  { chosen: 'was still opening', mishap: 'a restart' },
  { chosen: 'was in work at another till', mishap: 'a restart' },
])(
  'after $mishap, takes no dish until staff have read that the order which they had chosen $chosen',
  async ({ chosen, mishap }) => {
    const counter = await withSavedOrder();
    const { restaurant, device, desk, tab, stop, unlockAgain, getStoredOrder } = counter;
    const { id } = await openSampleTab(
      restaurant,
      await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' }),
    );
    const passOn = device.fetch;
    if (chosen === 'was still opening') {
      const other = await getStoredOrder(id);
      device.fetch = (url, init) =>
        url.includes('claim_pos_tab_edit') ? new Promise(() => {}) : passOn(url, init);
      void counter.navigateOrder(desk, other);
    } else if (chosen === 'was in work at another till') {
      const seat = `update tabs set fulfillment_type = 'dine_in', display_name = 'T4' where id = $1`;
      await restaurant.sql(seat, [id]);
      const claim = { p_tab_id: id, p_renew_only: false };
      await restaurant.anotherDevice('bar').rpc('claim_pos_tab_edit', claim);
      await counter.navigateOrder(desk, await getStoredOrder(id));
    } else {
      onTestFinished(desk.carousel.watch(tab, []));
      await vi.waitUntil(() => desk.carousel.data.get().pages.length === 2, 15_000);
      await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [tab.id]);
      await counter.leaveRemovedOrder(desk);
    }
    await pause(100);
    if (mishap === 'a lock') stop();
    else device.kill();
    device.fetch = passOn;
    const next = await (mishap === 'a lock' ? unlockAgain() : openDesk(device, restaurant));
    await vi.waitUntil(() => next.desk.state.get().order.tab !== null, 15_000);
    await next.tap('Burrata');
    expect(next.desk.state.get().order.lines).toHaveLength(1);
  },
);

it('tells after a second lock, too, that the order which staff had chosen was charged by the till that had it', async () => {
  const { restaurant, desk, tap, getStoredOrder, ...counter } = await withSavedOrder();
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  const { id } = await openSampleTab(restaurant, bar);
  const claim = { p_tab_id: id, p_renew_only: false };
  await restaurant.anotherDevice('bar').rpc('claim_pos_tab_edit', claim);
  await counter.navigateOrder(desk, await getStoredOrder(id));
  counter.stop();
  const { stop } = await counter.unlockAgain();
  stop();
  await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [id]);
  await counter.unlockAgain();
  await tap('Burrata');
  expect(counter.told()).toContain('Burrata was not added Takeaway #2 is no longer open.');
});

it.each(['a restart', 'a lock'])(
  'names a dish after %s that waited for the second of two swipes',
  async (mishap) => {
    const counter = await withSavedOrder();
    const { desk, device, restaurant, tab, createOrder, whenEditable, getStoredOrder } = counter;
    const first = await getStoredOrder(tab.id);
    await createOrder(desk, 'to_go');
    await whenEditable();
    const second = await getStoredOrder(desk.state.get().order.tab!.id);
    await createOrder(desk, 'to_go');
    await whenEditable();
    const passOn = device.fetch;
    device.fetch = (url, init) =>
      url.includes('claim_pos_tab_edit') ? new Promise(() => {}) : passOn(url, init);
    const { createOrderDialogs, endSwipe, selectItem } = await import('../../view/dialogs/orderDialogs');
    const dialogs = createOrderDialogs();
    for (const page of [second, first]) void endSwipe(desk, dialogs, page.tab.id, page);
    void selectItem(desk, dialogs, { id: 'any', title: 'Burrata', priceMinor: 900 } as unknown as ItemView);
    await pause(300);
    if (mishap === 'a lock') counter.stop();
    else device.kill();
    device.fetch = passOn;
    await pause(300);
    const next =
      mishap === 'a lock'
        ? { ...counter, ...(await counter.unlockAgain()) }
        : await openDesk(device, restaurant);
    await vi.waitUntil(() => next.desk.state.get().order.tab !== null, 15_000);
    const told = next.noticeStore.get().map(({ title, message }) => `${title}: ${message}`);
    expect(told).toEqual(['Burrata was not added: Takeaway #1 did not open.']);
  },
);

it('takes dishes after a restart for the order that was opening then, once it has come up', async () => {
  const { device, restaurant, desk, tab, openHandedDraft } = await withSavedOrder();
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    url.includes('claim_pos_tab_edit') ? new Promise(() => {}) : passOn(url, init);
  desk.clearOrder();
  void openHandedDraft(desk, tab);
  await pause(100);
  device.kill();
  device.fetch = passOn;
  const next = await openDesk(device, restaurant);
  await vi.waitUntil(() => next.desk.state.get().order.tab !== null, 15_000);
  await next.tap('Burrata');
  expect(next.desk.state.get().order.lines).toHaveLength(2);
});

it.each([
  'this till',
  'this till, which has given up a link of its own',
  'another till',
  'another till, noted and sent again',
])(
  'comes up empty after a lock while the guest of the only open order, from %s, pays by a link that another has sent',
  async (from) => {
    const isOwn = from.startsWith('this till');
    const { restaurant, desk, stop, unlockAgain, told } = await (isOwn ? withSavedOrder() : atTheCounter());
    const own = desk.state.get().order.tab;
    if (from.includes('given up')) {
      const { savePendingLink } = await import('@/payments/data/links/pendingLinkStore');
      const link = { restaurantId: restaurant.restaurantId, tab: own, delivery: 'qr', printSnapshot: {} };
      await savePendingLink({ ...(link as unknown as PendingLinkPayment), givenUp: true });
    }
    stop();
    const bar = restaurant.anotherDevice('bar');
    const register = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
    const { id } = own ?? (await openSampleTab(bar, register));
    const send = () => bar.api('/api/pos/paylink', { tabId: id, isTest: false, delivery: 'qr' });
    await send();
    if (from.includes('again')) {
      await restaurant.sql(`update tabs set note = 'No lemon' where id = $1`, [id]);
      await send();
    }
    const next = await unlockAgain();
    expect(next.desk.state.get()).toMatchObject({ loading: false, order: { tab: null } });
    expect(told()).toBe(isOwn ? ' Order awaiting payment Takeaway #1 has a payment link.' : '');
  },
);

it('keeps an order on the screen whose link this till has given up', async () => {
  const { restaurant, tab, desk, device, stop, unlockAgain } = await withSavedOrder();
  await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  const { savePendingLink } = await import('@/payments/data/links/pendingLinkStore');
  const link = { restaurantId: restaurant.restaurantId, tab, delivery: 'qr', printSnapshot: {} };
  await savePendingLink({ ...(link as unknown as PendingLinkPayment), givenUp: true });
  stop();
  desk.update({ ownTabId: null });
  const answered = vi.spyOn(device, 'fetch');
  const next = await unlockAgain();
  const looks = () => answered.mock.calls.filter(([url]) => url.includes('pos_payment_link_status'));
  await vi.waitUntil(() => looks().length > 2, 15_000);
  await pause(200);
  expect(next.desk.state.get().order.tab?.id).toBe(tab.id);
});

it('keeps an order on the screen whose link another till has closed again with a dish', async () => {
  const { restaurant, tab, stop, unlockAgain } = await withSavedOrder();
  stop();
  await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  await restaurant.sql('update tabs set total_amount = 1750 where id = $1', [tab.id]);
  const next = await unlockAgain();
  expect(next.desk.state.get().order.tab?.id).toBe(tab.id);
});

it('keeps an order on the screen that staff have gone on with since its link was sent', async () => {
  const { restaurant, tab, tap, expectSaved, stop, unlockAgain } = await withSavedOrder();
  await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  await tap('Burrata');
  await expectSaved(1750);
  stop();
  const next = await unlockAgain();
  expect(next.desk.state.get().order.tab?.id).toBe(tab.id);
});

it('takes dishes for a takeaway that was a table’s ticket when this till sent it to the kitchen', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] });
  const device = await signedInDevice(restaurant);
  const { desk, stop, unlockAgain, ...app } = await openDesk(device, restaurant);
  const id = await (await seatTable(restaurant, device.register, 'T4')).addDraft();
  await app.openHandedDraft(desk, await app.getPosTab(id));
  await app.whenEditable();
  await app.openCheckout(desk);
  await app.payLater(desk);
  stop();

  const at = { p_restaurant_id: restaurant.restaurantId };
  const p_order_id = await restaurant.sql.value('select id from orders where pos_tab_id = $1', [id]);
  await restaurant.rpc('unfire_pos_ticket', { ...at, p_order_id, p_staff_id: device.register.staffId });
  const takeaway = { p_tab_id: id, p_fulfillment_type: 'to_go', p_delivery_details: null };
  await restaurant.rpc('change_pos_tab_order_type', { ...at, ...takeaway });

  const next = await unlockAgain();
  next.desk.update({ astray: null });
  await next.tap('Burrata');
  expect(next.desk.state.get().order).toMatchObject({ tab: { id }, lines: [{}, { title: 'Burrata' }] });
});

it('takes no dish of the next guests for an order that comes up at an unlock, after a sale, until staff have read of it', async () => {
  const {
    restaurant,
    desk,
    tab,
    createOrder,
    tap,
    openCheckout,
    completePayment,
    leaveChargedOrder,
    stop,
    ...counter
  } = await withSavedOrder();
  await createOrder(desk, 'to_go');
  await tap('Marinated olives');
  await counter.whenEditable();
  await openCheckout(desk);
  const sold = desk.state.get().order.tab!;
  await completePayment(desk, CARD_TENDER);
  leaveChargedOrder(desk, sold.id);
  stop();
  const { desk: next, tap: tapNext } = await counter.unlockAgain();
  expect(next.state.get().order.tab?.id).toBe(tab.id);
  await tapNext('Burrata');
  expect(next.state.get()).toMatchObject({
    astray: { reason: 'Takeaway #1 is still open.' },
    order: { lines: [{ title: 'Calamari' }] },
  });
  // Another till may charge it.
  next.clearOrder();
  expect(next.state.get().astray).toBeNull();
});
