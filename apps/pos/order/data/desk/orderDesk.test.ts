import { expect, it, vi } from 'vitest';
import { CARD_TENDER } from '@/payments/data/posPayments';
import { atTheCounter, NOW, withSavedOrder } from '../../testing/atTheCounter';
import { campaignOf } from '../../testing/campaignOf';
import { spoilNextPrint } from '../../testing/spoilNextPrint';

it('counts taps made while the tab is being opened and claimed', async () => {
  const { state, device, tap, expectSaved } = await atTheCounter();
  device.online.set(false);
  await tap('Calamari');
  await vi.waitUntil(() => state().error === 'Network request failed');
  expect(state().order).toMatchObject({ tab: null, lines: [{ title: 'Calamari' }] });

  device.online.set(true);
  await Promise.all([tap('Calamari'), tap('Calamari')]);
  expect(state().lease.state).toBe('checking');
  await tap('Calamari');
  await expectSaved(3400);
  expect(state().order.lines).toMatchObject([{ quantity: 4 }]);
});

it('opens one tab for the first dish, though the answer to that was lost', async () => {
  const { device, tap, expectSaved } = await atTheCounter();
  device.loseNextAnswer('open_pos_order_tab');
  await tap('Calamari');
  await expectSaved(850);
});

it('takes the tab of an unheard request for one order only', async () => {
  const { desks, device, createQsrTab } = await atTheCounter();
  const { restaurant, register, staff } = desks.till;
  const open = () =>
    createQsrTab({ restaurantId: restaurant.id, registerId: register.id, staffId: staff.id });
  device.loseNextAnswer('open_pos_order_tab');
  await expect(open()).rejects.toThrow();
  const found = await open();
  const endFaults = device.failRequests('open_pos_order_tab');
  await expect(open()).rejects.toThrow();
  endFaults();
  expect((await open()).id).not.toBe(found.id);
});

it.each([
  { work: 'the order is fired', order: 'the next one', lines: ['Burrata'], told: 'Ticket fired' },
  { work: "a table's ticket is fired", order: 'none', lines: [], told: 'Burrata not added T4' },
  { work: 'a new order opens', order: 'the new one', lines: ['Burrata'], told: '' },
  { work: 'a new order fails to open', order: 'the last', lines: ['Calamari', 'Burrata'], told: '' },
  { work: 'the checkout opens', order: 'none', lines: ['Calamari'], told: 'Burrata not added' },
])('a dish tapped while $work is on $order', async ({ work, lines, told }) => {
  const { desk, state, device, tap, fireTicket, createOrder, openCheckout, ...counter } =
    await withSavedOrder();
  if (work.includes('table')) await counter.seatAt('T4');
  if (work.includes('fails')) device.failRequests('open_pos_order_tab');
  const act = {
    'the order is fired': () => fireTicket(desk(), NOW),
    "a table's ticket is fired": () => fireTicket(desk(), NOW),
    'the checkout opens': () => openCheckout(desk()),
  }[work];
  await Promise.all([(act?.() ?? createOrder(desk(), 'to_go')).catch(() => undefined), tap('Burrata')]);
  expect(state().order.lines.map(({ title }) => title)).toEqual(lines);
  expect(counter.told()).toContain(told);
});

it('has a ticket that can be fired, though its last save as a quick tab came after it had got its table', async () => {
  const { desk, state, tab, seatAt, getStoredOrder } = await withSavedOrder();
  await seatAt('T4');
  const stored = await getStoredOrder(tab.id);
  expect(stored.draft.kind).toBe('quick');
  desk().showStored(stored);
  expect(state().priced.draft.kind).toBe('standard');
});

it.each(['left', 'locked'])('saves a change made just before the screen is %s', async (how) => {
  const { desks, lock, tap, whenEditable, expectSaved } = await atTheCounter();
  await tap('Calamari');
  await whenEditable();
  await tap('Burrata');
  if (how === 'left') desks.surround({ isActive: false });
  else lock();
  await expectSaved(1750);
});

it('does not leave behind a line that was removed after its save went unanswered', async () => {
  const { desk, state, device, tap, whenEditable, removeTabItem, createOrder, expectSaved } =
    await atTheCounter();
  await tap('Calamari');
  await whenEditable();
  await desk().flushTabDraft();
  await tap('Burrata');
  device.loseNextAnswer('save_pos_tab_draft');
  await expect(desk().flushTabDraft()).rejects.toThrow();

  removeTabItem(desk(), state().order.lines[1]!.id);
  await createOrder(desk(), 'to_go');
  await expectSaved(850, 0);
});

it('neither saves nor charges while the campaigns are unknown', async () => {
  const { desks, desk, state, tap, whenEditable, openCheckout, saved } = await atTheCounter();
  desks.surround({ campaignsReady: false });
  await tap('Calamari');
  await whenEditable();
  await openCheckout(desk());
  expect(state()).toMatchObject({
    checkoutPrices: null,
    error: expect.stringMatching(/^Campaigns are still/),
  });
  expect(await saved()).toMatchObject([{ total_amount: 0 }]);
});

it.each(['checkout', 'fire'])(
  'a %s that is pressed before the campaigns are known waits for them',
  async (press) => {
    const { desks, desk, state, tap, openCheckout, fireTicket, orders } = await withSavedOrder();
    desks.surround({ campaignsReady: false });
    await tap('Burrata');
    const pressed = press === 'fire' ? fireTicket(desk(), NOW) : openCheckout(desk());
    setTimeout(() => desks.surround({ campaignsReady: true }), 500);
    await pressed;
    if (press === 'fire') expect(await orders()).toMatchObject([{ total: 1750 }]);
    else expect(state().checkoutPrices).not.toBeNull();
  },
);

it.each([
  { request: 'save_pos_tab_draft', told: 'Ticket not fired' },
  { request: 'schedule_pos_ticket_fire', told: 'Ticket not confirmed' },
  {
    request: 'schedule_pos_ticket_fire',
    refusal: { code: 'P0001', message: 'No.' },
    told: 'Ticket not fired',
  },
])(
  'still tells on a till that nobody was looking at, after its next PIN: $told',
  async ({ request, refusal, told }) => {
    const { desk, device, lock, tap, fireTicket, patchSession, noticeStore } = await withSavedOrder();
    const { authenticateStaff } = await import('@/session/data/staffActions');
    await tap('Burrata');
    device.failRequests(request, refusal && Response.json(refusal, { status: 400 }));
    await fireTicket(desk(), NOW);
    lock();
    patchSession({ activeStaff: null });
    await authenticateStaff('2580');
    expect(noticeStore.get().map(({ title }) => title)).toEqual([told, 'Staff login']);
  },
);

it('still tells which ticket was not fired, once another has been', async () => {
  const { desk, device, tap, whenEditable, fireTicket, createOrder, noticeStore } = await withSavedOrder();
  await tap('Burrata');
  const endFaults = device.failRequests('save_pos_tab_draft');
  await fireTicket(desk(), NOW);
  endFaults();
  await createOrder(desk(), 'to_go');
  await tap('Marinated olives');
  await whenEditable();
  await fireTicket(desk(), NOW);
  const message = expect.stringContaining('Takeaway #1');
  expect(noticeStore.get()).toMatchObject([
    { title: 'Ticket not fired', message },
    { title: 'Ticket fired' },
  ]);
});

it('fires without paper when the ticket cannot be prepared, and says so', async () => {
  const { desk, device, fireTicket, noticeStore, saved } = await withSavedOrder();
  spoilNextPrint(device);
  await fireTicket(desk(), { ...NOW, print: true });
  expect(noticeStore.get()).toMatchObject([{ title: 'Kitchen print failed' }]);
  expect(await saved()).toMatchObject([{ status: 'closed' }]);
});

it.each([
  { lost: 'answer', opens: false },
  { lost: 'request', opens: true },
])('checks out after a fire whose $lost was lost: $opens', async ({ lost, opens }) => {
  const { desk, state, device, fireTicket, openCheckout } = await withSavedOrder();
  if (lost === 'answer') device.loseNextAnswer('schedule_pos_ticket_fire');
  else device.online.set(false);
  await fireTicket(desk(), NOW);
  device.online.set(true);
  await openCheckout(desk());
  const { checkoutPrices, order } = state();
  expect([checkoutPrices !== null, order.tab !== null]).toEqual([opens, opens]);
});

it('charges a scheduled order, though its timer runs out during the checkout', async () => {
  const { desk, restaurant, tab, fireTicket, openTicket, whenEditable, openCheckout, completePayment } =
    await withSavedOrder();
  const scheduledFor = '2999-01-01T00:00:00Z';
  await fireTicket(desk(), { ...NOW, print: true, scheduledFor });
  await openTicket({ ...tab, fireScheduledAt: scheduledFor });
  await whenEditable();
  await openCheckout(desk());
  await restaurant.sql('select private.fire_ticket(tabs) from tabs where id = $1', [tab.id]);
  expect((await completePayment(desk(), CARD_TENDER)).totalAmountMinor).toBe(850);
});

it.each([
  { refusals: 1, message: 'JWT expired', told: 'Sent to the kitchen.' },
  { refusals: 2, message: 'JWT expired', told: 'session is still expired. Check the device date' },
  { refusals: 2, message: 'JWT invalid', told: 'session has ended. Sign in again.' },
])('renews a session once to fire when it is refused $refusals times: $message', async (row) => {
  const { desk, device, tap, whenEditable, fireTicket, noticeStore } = await atTheCounter();
  await tap('Calamari');
  await whenEditable();
  const refuse = () => Response.json({ code: 'PGRST301', message: row.message }, { status: 401 });
  const answers = Array.from({ length: row.refusals }, refuse);
  device.fetch = async (url, init) =>
    (url.includes('schedule_pos_ticket_fire') && answers.pop()) || fetch(url, init);
  const renewals = device.recordRequests('refresh_token');
  await fireTicket(desk(), NOW);
  expect(noticeStore.get()).toMatchObject([{ message: expect.stringContaining(row.told) }]);
  expect(renewals).toHaveLength(1);
});

it('takes a payment from an open checkout, though the lease has just come into doubt', async () => {
  const { desk, state, device, openCheckout, completePayment } = await withSavedOrder();
  await openCheckout(desk());
  device.setAppState('background');
  expect(state().lease.editable).toBe(false);
  expect((await completePayment(desk(), CARD_TENDER)).totalAmountMinor).toBe(850);
});

it('recognises its own draft after a lost answer that was followed by a save that never arrived', async () => {
  const { desks, desk, state, device, tap, leaveUntilLeaseLapses, expectSaved } = await withSavedOrder();
  await tap('Burrata');
  device.loseNextAnswer('save_pos_tab_draft');
  await expect(desk().flushTabDraft()).rejects.toThrow();
  device.online.set(false);
  await tap('Marinated olives');
  await expect(desk().flushTabDraft()).rejects.toThrow();
  await leaveUntilLeaseLapses();

  device.online.set(true);
  desks.surround({ isActive: true });
  await expectSaved(2150);
  expect(state().lease).toMatchObject({ editable: true });
});

it('takes up what another screen changed while it was hidden, instead of saving over it', async () => {
  const { desks, state, tab, restaurant, whenEditable } = await withSavedOrder();
  desks.surround({ isActive: false });
  await restaurant.sql('update tabs set service_charge_removed = true where id = $1', [tab.id]);
  desks.surround({ isActive: true });
  await whenEditable();
  expect(state().order.serviceChargeRemoved).toBe(true);
});

it('follows an order that another device took over while the screen was hidden', async () => {
  const { desks, state, leaveUntilLeaseLapses, addAtTheBar } = await withSavedOrder();
  await leaveUntilLeaseLapses();
  await addAtTheBar({ andLeave: false });
  desks.surround({ isActive: true });
  await vi.waitUntil(() => state().lease.state === 'taken', 15_000);
  expect(state().priced.totalAmountMinor).toBe(1750);
});

it('goes on with the dishes that another device added while this one slept, though happy hour is over', async () => {
  const { desks, state, device, addAtTheBar, whenEditable, tap, expectSaved } = await withSavedOrder();
  desks.surround({ campaigns: [campaignOf('Happy hour', { rewardValue: 10 })], now: new Date() });
  await expectSaved(765);
  device.setAppState('background');
  await addAtTheBar({ andLeave: true });
  desks.surround({ campaigns: [] });
  device.setAppState('active');
  await whenEditable();
  expect(state().priced.totalAmountMinor).toBe(1750);
  await tap('Marinated olives');
  await expectSaved(2150);
});

it('saves its price again where another device has opened the order in its happy hour meanwhile', async () => {
  const { desks, tab, restaurant, leaveUntilLeaseLapses, whenEditable, expectSaved } = await withSavedOrder();
  await expectSaved(850);
  await leaveUntilLeaseLapses();
  await restaurant.sql('update tabs set total_amount = 765 where id = $1', [tab.id]);
  desks.surround({ isActive: true });
  await whenEditable();
  await expectSaved(850);
});

it('still takes off what staff gave when they look elsewhere between two dishes', async () => {
  const { desks, desk, state, whenEditable, tap, ...till } = await withSavedOrder();
  till.editOrder(desk(), { discount: { mode: 'foc', value: 0, amountMinor: 850, excludeModifiers: false } });
  till.removeTabItem(desk(), state().order.lines[0]!.id);
  await desk().flushTabDraft();
  desks.surround({ isActive: false });
  desks.surround({ isActive: true });
  await whenEditable();
  await tap('Burrata');
  expect(state().priced.totalAmountMinor).toBe(50);
});

it('leaves the price alone that a payment link was sent with, though happy hour ends meanwhile', async () => {
  const { desks, desk, openCheckout, queueTabEditRequest, saved, expectSaved } = await withSavedOrder();
  desks.surround({ campaigns: [campaignOf('Happy hour', { rewardValue: 10 })], now: new Date() });
  await expectSaved(765);
  await openCheckout(desk());
  desks.surround({ campaigns: [] });
  desk().end();
  await queueTabEditRequest(async () => undefined);
  expect(await saved()).toMatchObject([{ total_amount: 765 }]);
});

it("keeps the lines being checked out off a caller's new tab", async () => {
  const { desk, state, openCheckout, createOrder, whenEditable, saved } = await withSavedOrder();
  await openCheckout(desk());
  await createOrder(desk(), 'pickup', { name: '', phone: '+447700900456', address: '', instructions: '' });
  await whenEditable();
  await desk().flushTabDraft();
  expect(await saved()).toMatchObject([{ total_amount: 850 }, { total_amount: 0 }]);
  expect(state().checkoutPrices).toBeNull();
});

it('opens a new order for a call that came during the confirmation of a payment', async () => {
  const { desk, state, openCheckout, completePayment, createOrder } = await withSavedOrder();
  await openCheckout(desk());
  await completePayment(desk(), CARD_TENDER);
  await createOrder(desk(), 'pickup', { name: 'Tom', phone: '+447700900456', address: '', instructions: '' });
  expect(state()).toMatchObject({
    order: { lines: [], tab: { tabNumber: 2 } },
    checkoutPrices: null,
  });
});

it('takes no lines for a ticket that waits for its timer, until it is taken back from the kitchen', async () => {
  const { desk, state, restaurant, tab, tap, told, fireTicket, getPosTab, openTicket } =
    await withSavedOrder();
  await fireTicket(desk(), { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' });
  await openTicket(tab);
  await tap('Burrata');
  expect(state().order.lines).toMatchObject([{ title: 'Calamari' }]);
  expect(told()).toContain('Burrata not added This ticket is scheduled to fire');
  await restaurant.sql('update tabs set fire_scheduled_at = null where id = $1', [tab.id]);
  desk().takeInTab(await getPosTab(tab.id));
  await tap('Burrata');
  expect(state().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
});

it('takes no new address for a delivery that waits for its timer: its kitchen ticket has the old one', async () => {
  const { desk, tab, convertOrder, fireTicket, openTicket, editDelivery, getPosTab } = await withSavedOrder();
  const details = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };
  await convertOrder(desk(), 'delivery', details);
  await fireTicket(desk(), { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' });
  await openTicket(tab);
  const change = editDelivery(desk(), { ...details, address: '2 Mill Lane' });
  await expect(change).rejects.toThrow('scheduled to fire and can no longer be changed');
  expect(await getPosTab(tab.id)).toMatchObject({ deliveryDetails: { address: '1 Mill Lane' } });
});

it('says that a new delivery address was not saved, also to staff who have locked the till by then', async () => {
  const { desk, convertOrder, editDelivery, device, lock, unlock, told } = await withSavedOrder();
  const details = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };
  await convertOrder(desk(), 'delivery', details);
  device.failRequests('update_pos_delivery_details');
  const change = editDelivery(desk(), { ...details, address: '2 Mill Lane' });
  lock();
  await expect(change).rejects.toThrow();
  await unlock();
  expect(told()).toContain('The new delivery details were not saved.');
});
