import { setTimeout as pause } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { whenState } from '@/lib/store';
import { withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';

type Counter = Awaited<ReturnType<typeof withSavedOrder>>;

/** Unlocks the till as its own staff or a colleague, or starts it again after a power cut. */
async function goOn({ desk, lock, restaurant, device, unlock }: Counter, how: string) {
  if (how !== 'a power cut') {
    lock();
    const { staff } = desk().till;
    return unlock(how === 'a colleague' ? { ...staff, id: restaurant.seeded.team.server.id } : staff);
  }
  device.kill();
  return openDesk(device, restaurant);
}

const shown = ({ state }: Pick<Counter, 'state'>) => {
  const { tab, lines } = state().order;
  return [tab?.tabNumber, ...lines.map(({ title }) => title)];
};

it.each([
  { next: 'the same waiter', order: [1, 'Calamari'] },
  { next: 'a power cut', order: [1, 'Calamari'] },
  { next: 'a colleague', order: [undefined] },
])('after $next, staff have their own order up, or none', async ({ next, order }) => {
  const counter = await withSavedOrder();
  const again = await goOn(counter, next);
  expect(shown(again)).toEqual(order);
  await again.tap('Burrata');
  await counter.expectSaved(...(next === 'a colleague' ? [850, 900] : [1750]));
});

it('has an empty screen up once the order was sent off, though others are open', async () => {
  const counter = await withSavedOrder();
  await counter.createOrder(counter.desk(), 'to_go');
  await counter.whenEditable();
  await counter.tap('Burrata');
  await counter.fireTicket(counter.desk(), { course: null, rush: false, print: false, scheduledFor: null });
  expect(shown(await goOn(counter, 'the same waiter'))).toEqual([undefined]);
});

it.each([
  { last: 'a takeaway', table: null, totals: [850, 900], news: '' },
  { last: 'at a table', table: 'T4', totals: [850], news: 'Burrata not added T4' },
])('puts the first dish of a day on no order that was left open the day before, $last', async (row) => {
  const counter = await withSavedOrder();
  const { desks, device, restaurant, tab, state } = counter;
  if (row.table) await counter.seatAt(row.table);
  counter.lock();
  await restaurant.sql('update tabs set register_day_id = null where id = $1', [tab.id]);
  const ofToday = device.holdNextAnswer('get_active_day_pos_drafts');
  desks.sitDown(desks.till);
  desks.surround({ isActive: true });
  const checked = counter.checkOwnOrder(desks);
  await whenState(desks.state, ({ loading }) => !loading);
  await counter.tap('Burrata');
  expect(state().shown.tabItems.map(({ title }) => title)).toEqual(['Calamari', 'Burrata']);
  ofToday.release();
  await checked;
  expect([state().order.tab?.id === tab.id, counter.told()]).toEqual([
    false,
    expect.stringContaining(row.news),
  ]);
  await counter.expectSaved(...row.totals);
});

it.each(['the same waiter', 'a power cut', 'a colleague'])(
  'saves a dish that was tapped in an outage, after %s',
  async (next) => {
    const counter = await withSavedOrder();
    counter.device.online.set(false);
    await counter.tap('Burrata');
    await expect(counter.desk().flushTabDraft()).rejects.toThrow();
    if (next === 'the same waiter') {
      const again = await goOn(counter, next);
      expect(shown(again)).toEqual([1, 'Calamari', 'Burrata']);
      counter.device.online.set(true);
    } else {
      counter.device.online.set(true);
      await goOn(counter, next);
    }
    await counter.expectSaved(1750);
  },
);

it('charges the fee of the address that another till has entered, though a dish was not stored yet', async () => {
  const counter = await withSavedOrder();
  const { device, restaurant, tab, lapseLease } = counter;
  const details = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };
  await counter.convertOrder(counter.desk(), 'delivery', { ...details, deliveryFeeMinor: 250 });
  device.online.set(false);
  await counter.tap('Burrata');
  await expect(counter.desk().flushTabDraft()).rejects.toThrow();
  await lapseLease();
  const p_details = { ...details, address: '9 Far Lane', deliveryFeeMinor: 400 };
  await restaurant.rpc('update_pos_delivery_details', { p_tab_id: tab.id, p_details });
  device.online.set(true);
  const { state } = await goOn(counter, 'a power cut');
  await counter.expectSaved(2150);
  expect(state().order.tab).toMatchObject({ deliveryDetails: p_details });
});

it('counts a dish and a press of "Checkout" right after an unlock', async () => {
  const { desks, desk, state, lock, tap, openCheckout } = await withSavedOrder();
  lock();
  desks.sitDown(desks.till);
  await tap('Burrata');
  const pressed = openCheckout(desk());
  // The screen itself is the last to come up.
  desks.surround({ isActive: true });
  await pressed;
  expect([state().checkoutPrices?.draft.items.length, state().priced.totalAmountMinor]).toEqual([2, 1750]);
});

it('claims each order once, however quickly two waiters take turns', async () => {
  const { desks, device, restaurant, lock, unlock, tap, ...counter } = await withSavedOrder();
  const waiter = desks.till;
  const colleague = { ...waiter, staff: { ...waiter.staff, id: restaurant.seeded.team.server.id } };
  lock();
  await unlock(colleague.staff);
  await tap('Burrata');
  await counter.expectSaved(850, 900);
  lock();
  const claims = device.recordRequests('claim_pos_tab_edit');
  const first = device.holdNextAnswer('claim_pos_tab_edit');
  for (const next of [waiter, colleague, waiter]) {
    desks.sitDown(next);
    desks.surround({ isActive: true });
    await tap('Marinated olives');
    await first.held;
    lock();
  }
  first.release();
  await counter.expectSaved(1650, 1300);
  expect(claims).toHaveLength(2);
});

it('takes a dish for the next guest after a lock, while a payment is still under way', async () => {
  const { desks, desk, lock, tap, expectSaved, ...counter } = await withSavedOrder();
  await counter.openCheckout(desk());
  const payment = counter.completePayment(desk(), counter.CARD_TENDER);
  lock();
  desks.sitDown(desks.till);
  await tap('Burrata');
  await payment;
  await expectSaved(850, 900);
});

it.each(['the same waiter', 'a colleague'])(
  'adds a dish of an outage to what another till has added since, after %s',
  async (next) => {
    const counter = await withSavedOrder();
    counter.device.online.set(false);
    await counter.tap('Marinated olives');
    await expect(counter.desk().flushTabDraft()).rejects.toThrow();
    counter.lock();
    // The tablet sleeps for long enough to lose its lease.
    counter.device.setAppState('background');
    await counter.addAtTheBar({ andLeave: true });
    counter.device.online.set(true);
    counter.device.setAppState('active');
    await goOn(counter, next);
    await counter.expectSaved(2150);
  },
);

it('opens an order once that two waiters were at as the power went', async () => {
  const counter = await withSavedOrder();
  const { desks, device, restaurant, tab, tap } = counter;
  const save = device.holdNextAnswer('save_pos_tab_draft');
  await tap('Burrata');
  await save.held;
  const colleague = await goOn(counter, 'a colleague');
  counter.openHandedDraft(desks, tab);
  save.release();
  await colleague.whenEditable();
  device.online.set(false);
  await colleague.tap('Marinated olives');
  await pause(50);
  device.kill();
  device.online.set(true);
  const again = await openDesk(device, restaurant);
  await again.tap('Calamari');
  await again.createOrder(again.desk(), 'to_go');
  await whenState(again.unsavedDrafts, (drafts) => drafts.length === 0);
  expect(await counter.saved()).toMatchObject([{ total_amount: 3000 }, {}]);
});

it('calls no dish lost of an order that was paid with it as the power went', async () => {
  const counter = await withSavedOrder();
  const { device, restaurant, tab, desk, tap } = counter;
  device.loseNextAnswer('save_pos_tab_draft');
  await tap('Burrata');
  await expect(desk().flushTabDraft()).rejects.toThrow();
  await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [tab.id]);
  device.kill();
  const again = await openDesk(device, restaurant);
  await whenState(again.unsavedDrafts, (drafts) => drafts.length === 0);
  expect([shown(again), again.noticeStore.get()]).toEqual([[undefined], []]);
});

it.each(['the same waiter', 'a colleague', 'a power cut'])(
  'does not call a change lost that was still being saved, to $0 after a lock',
  async (next) => {
    const counter = await withSavedOrder();
    const { device, tap, desk } = counter;
    const save = device.holdNextAnswer('save_pos_tab_draft');
    await tap('Burrata');
    desk()
      .flushTabDraft()
      .catch(() => undefined);
    await save.held;
    setTimeout(save.release, 500);
    const { unsavedDrafts } = { ...counter, ...(await goOn(counter, next)) };
    await counter.expectSaved(1750);
    await whenState(unsavedDrafts, (drafts) => drafts.length === 0);
    expect(counter.told().trim()).toBe('');
  },
);
