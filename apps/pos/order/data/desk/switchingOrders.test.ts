import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ConfigurableItem } from '@/menu/model/configurableItem';
import { withSavedOrder } from '../../testing/atTheCounter';
import { closeStaleDialogs, createOrderDialogs } from '../../view/dialogs/orderDialogs';
import { carouselViewOf } from '../orderCarousel';

it('shows a handed-over ticket as others left it, though an older copy was on the screen', async () => {
  const { desk, tab, restaurant, leaveUntilLeaseLapses, openHandedDraft, whenEditable } =
    await withSavedOrder();
  await leaveUntilLeaseLapses();
  await restaurant.sql(`update tabs set note = 'No lemon' where id = $1`, [tab.id]);
  desk.update({ isActive: true });
  await openHandedDraft(desk, tab);
  await whenEditable();
  expect(desk.state.get().order.note).toBe('No lemon');
});

it('opens a handed-over ticket after the order on the screen was paid on another screen', async () => {
  const { desk, tab, createOrder, retireTabDraft, openHandedDraft } = await withSavedOrder();
  await createOrder(desk, 'to_go');
  retireTabDraft(desk.state.get().order.tab!.id);
  await openHandedDraft(desk, tab);
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it('swipes past an order that it opened once and that another device has taken since', async () => {
  const { desk, tab, restaurant, createOrder, whenEditable, navigateOrder, getPosTabDraft } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  const taken = desk.state.get().order.tab!;
  const draft = await getPosTabDraft(tab.id);
  await navigateOrder(desk, { tab, draft });
  await restaurant.sql(`insert into pos_tab_edit_occupancy values ($1, $2, 'bar', 'infinity')`, [
    taken.id,
    restaurant.restaurantId,
  ]);

  await navigateOrder(desk, { tab: taken, draft });
  expect(desk.state.get().lease.state).toBe('taken');
  expect(await navigateOrder(desk, { tab, draft })).toBe(true);
});

it('saves the first dish of an order whose tab is still on its way, as staff open another ticket at once', async () => {
  const { desk, tab, tap, openHandedDraft, expectSaved } = await withSavedOrder();
  desk.clearOrder();
  void tap('Burrata');
  await openHandedDraft(desk, tab);
  expect(desk.state.get().order).toMatchObject({ tab: { id: tab.id }, lines: [{ title: 'Calamari' }] });
  await expectSaved(850, 900);
});

it('leaves no dish that staff were choosing for the ticket that they open from another screen', async () => {
  const { desk, tab, createOrder, whenEditable, openHandedDraft } = await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  const dialogs = createOrderDialogs();
  onTestFinished(closeStaleDialogs(desk, dialogs));
  dialogs.set({ kind: 'itemEditor', item: {} as ConfigurableItem });
  await openHandedDraft(desk, tab);
  expect([desk.state.get().order.tab?.id, dialogs.get()]).toEqual([tab.id, null]);
});

it('swipes away from an order that was taken over while the screen was hidden', async () => {
  const { desk, tab, restaurant, createOrder, whenEditable, navigateOrder, getPosTabDraft } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  desk.update({ isActive: false });
  await restaurant.sql(`update pos_tab_edit_occupancy set device_id = 'bar' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  desk.update({ isActive: true });
  await vi.waitUntil(() => desk.state.get().lease.state === 'taken', 15_000);
  expect(await navigateOrder(desk, { tab, draft: await getPosTabDraft(tab.id) })).toBe(true);
});

it.each([
  { order: 'was paid elsewhere', change: "status = 'closed'", leaves: true },
  {
    order: 'is open from before the day was closed and opened anew',
    change: 'register_day_id = null',
    leaves: false,
  },
])('knows that an order is closed which $order: $leaves', async ({ change, leaves }) => {
  const { desk, tab, restaurant } = await withSavedOrder();
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  const next = await openSampleTab(restaurant, bar);
  await restaurant.sql(`update tabs set ${change} where id = $1`, [tab.id]);
  const stop = desk.carousel.watch(tab, []);
  await vi.waitFor(() => expect(desk.carousel.data.get().pages).toHaveLength(1), 15_000);
  const { ending, pages } = carouselViewOf(desk.carousel.data.get(), tab);
  stop();
  expect({ ending, nextId: pages[0]?.tab.id }).toEqual({ ending: leaves ? 'closed' : null, nextId: next.id });
});

it('stays at the order that staff go back to before the one they chose by mistake has opened', async () => {
  const { restaurant, desk, device, tab, tap, getPosTab, openHandedDraft, whenEditable } =
    await withSavedOrder();
  const other = await openSampleTab(restaurant, device.register);
  const claim = device.holdNextRequest('claim_pos');
  // Its lease is asked for again.
  desk.update({ isActive: false });
  desk.changeOrder({ note: 'No lemon' });
  desk.update({ isActive: true });
  const mistaken = openHandedDraft(desk, await getPosTab(other.id));
  const meant = openHandedDraft(desk, tab);
  claim.release();
  await Promise.all([mistaken, meant]);
  await whenEditable();
  await tap('Burrata');
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it.each([
  { ending: 'voided', isSentHere: false, told: 'Order removed' },
  { ending: 'closed', isSentHere: false, told: '' },
  { ending: 'closed', isSentHere: true, told: 'Ticket confirmed' },
] as const)(
  'has an empty screen up after the order was $ending elsewhere, though another is open (sent here: $isSentHere)',
  async ({ ending, isSentHere, told }) => {
    const { desk, tab, device, restaurant, ...app } = await withSavedOrder();
    await openSampleTab(restaurant, device.register);
    const stop = desk.carousel.watch(tab, []);
    await vi.waitFor(() => expect(desk.carousel.data.get().pages).toHaveLength(2), 15_000);
    stop();
    if (isSentHere) desk.update({ unconfirmed: { tabId: tab.id, by: 'fire' } });
    app.leaveRemovedOrder(desk, ending);
    expect(desk.state.get().order.tab).toBeNull();
    expect(app.told()).toContain(told);
  },
);

describe('a dish that is tapped as staff come back to an order', () => {
  it.each([
    { till: 'has added one and left', andLeave: true, lines: ['Calamari', 'Burrata', 'Marinated olives'] },
    { till: 'still has it', andLeave: false, lines: ['Calamari', 'Burrata'] },
  ])('that another till $till goes on it as it is now, or staff read why not', async (row) => {
    const { desk, addAtTheBar, tap, told } = await withSavedOrder();
    desk.update({ isActive: false });
    await addAtTheBar(row);
    desk.update({ isActive: true });
    void tap('Marinated olives');
    // It is in sight at once.
    expect(desk.state.get().shown.tabItems.map(({ title }) => title)).toEqual([
      'Calamari',
      'Marinated olives',
    ]);
    await vi.waitUntil(() => desk.state.get().lease.state !== 'checking', 15_000);
    expect(desk.state.get().order.lines.map(({ title }) => title)).toEqual(row.lines);
    expect(told()).toContain(row.andLeave ? '' : 'Marinated olives not added Another station is working on');
  });
});
