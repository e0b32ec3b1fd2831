import { setTimeout as pause } from 'node:timers/promises';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { deferred } from '@/lib/deferred';
import { CARD_TENDER } from '@/payments/data/posPayments';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { atTheCounter, NOW, withSavedOrder } from '../../testing/atTheCounter';
import { campaignOf } from '../../testing/campaignOf';
import { openDesk } from '../../testing/openDesk';
import { spoilNextPrint } from '../../testing/spoilNextPrint';
import { closeStaleDialogs, createOrderDialogs } from '../../view/dialogs/orderDialogs';

it('counts taps made while the tab is being opened and claimed, and names them if it cannot be', async () => {
  const { desk, device, tap, told, expectSaved } = await atTheCounter();
  device.online.set(false);
  await Promise.all([tap('Calamari'), tap('Burrata')]);
  expect(desk.state.get()).toMatchObject({
    order: { tab: null, lines: [] },
    error: 'Network request failed',
  });
  expect(told()).toContain('1x Calamari, 1x Burrata could not be saved');

  device.online.set(true);
  await Promise.all([tap('Calamari'), tap('Calamari')]);
  expect(desk.state.get().lease.state).toBe('checking');
  await tap('Calamari');
  await expectSaved(2550);
  expect(desk.state.get().order.lines).toMatchObject([{ quantity: 3 }]);
});

it('has a ticket that can be fired, though its last save as a quick tab came after it had got its table', async () => {
  const { desk, tab, seatAt, getStoredOrder } = await withSavedOrder();
  await seatAt('T4');
  const stored = await getStoredOrder(tab.id);
  expect(stored.draft.kind).toBe('quick');
  desk.showStored(stored);
  expect(desk.state.get().priced.draft.kind).toBe('standard');
});

it.each(['left', 'locked'])('saves a change made just before the screen is %s', async (how) => {
  const { desk, stop, tap, whenEditable, expectSaved } = await atTheCounter();
  await tap('Calamari');
  await whenEditable();
  await tap('Burrata');
  if (how === 'left') desk.update({ isActive: false });
  else stop();
  await expectSaved(1750);
});

it('records a void as made by whoever asked for it, though somebody else has unlocked the till since', async () => {
  const { desk, device, restaurant, tap, stop, orderDeskAt, voidCurrentTab } = await withSavedOrder();
  const { manager, server } = restaurant.seeded.team;
  const passOn = device.fetch;
  const saved = deferred();
  const voiders: string[] = [];
  device.fetch = async (url, init) => {
    if (url.includes('save_pos_tab_draft')) await saved.promise;
    if (url.includes('void_pos_draft_tab')) voiders.push(JSON.parse(String(init?.body)).p_staff_id);
    return passOn(url, init);
  };
  await tap('Burrata');
  const voided = voidCurrentTab(desk, 'other');
  stop();
  orderDeskAt({ ...desk.till, staff: { ...desk.till.staff, id: server.id } });
  saved.resolve();
  await voided;
  expect(voiders).toEqual([manager.id]);
});

it('does not leave behind a line that was removed after its save went unanswered', async () => {
  const { desk, device, tap, whenEditable, removeTabItem, createOrder, saved } = await atTheCounter();
  await tap('Calamari');
  await whenEditable();
  await desk.flushTabDraft();
  await tap('Burrata');
  device.answersToLose.push('save_pos_tab_draft');
  await expect(desk.flushTabDraft()).rejects.toThrow();

  removeTabItem(desk, desk.state.get().order.lines[1]!.id);
  await createOrder(desk, 'to_go');
  expect(await saved()).toMatchObject([{ total_amount: 850 }, { total_amount: 0 }]);
});

it.each([
  { failed: 'a checkout', isFirstDish: false },
  { failed: 'a first dish', isFirstDish: true },
])('shows the error of $failed that failed offline until it can be tried again', async ({ isFirstDish }) => {
  const counter = await (isFirstDish ? atTheCounter() : withSavedOrder());
  const { desk, device, tap, openCheckout, isPosOffline } = counter;
  device.online.set(false);
  await (isFirstDish ? tap('Calamari') : openCheckout(desk));
  expect(desk.state.get().error).toBe('Network request failed');
  await vi.waitUntil(isPosOffline, { timeout: 10_000 });
  device.online.set(true);
  await vi.waitUntil(() => desk.state.get().error === '', { timeout: 10_000 });
});

it('shows the lines of an order again that staff left while its checkout was opening', async () => {
  const { desk, openCheckout } = await withSavedOrder();
  const opening = openCheckout(desk);
  desk.update({ isActive: false });
  await opening;
  expect(desk.state.get().error).toContain('Wait for this order to reconnect');
  desk.update({ isActive: true });
  await vi.waitUntil(() => desk.state.get().error === '', { timeout: 10_000 });
});

it('neither saves nor charges while the campaigns are unknown', async () => {
  const { desk, tap, whenEditable, openCheckout, saved } = await atTheCounter();
  desk.update({ campaignsReady: false });
  await tap('Calamari');
  await whenEditable();
  await openCheckout(desk);
  expect(desk.state.get()).toMatchObject({
    checkoutQuote: null,
    error: expect.stringMatching(/^Campaigns are still/),
  });
  expect(await saved()).toMatchObject([{ total_amount: 0 }]);
});

it.each([
  { fulfillmentType: 'to_go', lines: [{ title: 'Burrata' }], refusal: undefined },
  { fulfillmentType: 'dine_in', lines: [], refusal: 'It came too late for T4 #1.' },
] as const)(
  'a dish tapped while a $fulfillmentType order is fired begins the next one, unless it was for a table',
  async ({ fulfillmentType, lines, refusal }) => {
    const { desk, seatAt, tap, fireTicket, noticeStore } = await withSavedOrder();
    if (fulfillmentType === 'dine_in') await seatAt('T4');
    await Promise.all([fireTicket(desk, NOW), tap('Burrata')]);
    expect(desk.state.get().order.lines).toMatchObject(lines);
    expect(noticeStore.get().find(({ lasting }) => lasting)?.message).toBe(refusal);
  },
);

it.each([
  { work: 'a fire', totals: [1250, 900], status: 'closed' },
  { work: 'a new order', totals: [1250, 900, 0], status: 'open' },
])(
  'puts a dish on the ticket that staff chose before they tapped it, though $work was still under way',
  async ({ work, totals, status }) => {
    const { desk, tab, tap, createOrder, whenEditable, fireTicket, openHandedDraft, saved, expectSaved } =
      await withSavedOrder();
    await createOrder(desk, 'to_go');
    await whenEditable();
    await tap('Burrata');
    const done = work === 'a fire' ? fireTicket(desk, NOW) : createOrder(desk, 'to_go');
    desk.awaitHandedOrder('Takeaway #1');
    const tapped = tap('Marinated olives');
    await done;
    await openHandedDraft(desk, tab);
    await tapped;
    await expectSaved(...totals);
    expect((await saved())[1]).toMatchObject({ status });
  },
);

it('tells staff of each dish that came too late for the checkout until they have seen it', async () => {
  const { desk, tap, openCheckout, noticeStore } = await withSavedOrder();
  await Promise.all([openCheckout(desk), tap('Burrata'), tap('Burrata')]);
  expect(desk.state.get().priced.totalAmountMinor).toBe(850);
  expect(noticeStore.get()).toMatchObject([{ title: 'Burrata, Burrata were not added', lasting: true }]);
});

it('still tells of a fire that failed on a till that nobody was looking at, after its next PIN', async () => {
  const { desk, device, stop, fireTicket, patchSession, noticeStore } = await withSavedOrder();
  const { authenticateStaff } = await import('@/app/session/data/staffActions');
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    url.includes('schedule_pos_ticket_fire')
      ? Promise.reject(new TypeError('Network request failed'))
      : passOn(url, init);
  await fireTicket(desk, NOW);
  stop();
  patchSession({ activeStaff: null });
  await authenticateStaff('2580');
  expect(noticeStore.get().map(({ title }) => title)).toEqual(['Ticket not confirmed', 'Staff login']);
});

it('tells staff of a fire that failed and of the dish that was tapped meanwhile', async () => {
  const { desk, device, tap, fireTicket, noticeStore } = await withSavedOrder();
  device.fetch = (url, init) =>
    url.includes('schedule_pos_ticket_fire')
      ? Promise.reject(new TypeError('Network request failed'))
      : fetch(url, init);
  await Promise.all([fireTicket(desk, NOW), tap('Burrata')]);
  expect(noticeStore.get().map(({ title }) => title)).toEqual([
    'Ticket not confirmed',
    'Burrata was not added',
  ]);
});

it.each([
  { meant: 'the last order', isOpened: true, lines: [] },
  { meant: 'a new order that cannot be opened', isOpened: false, lines: [{ title: 'Calamari' }] },
])('puts a dish for $meant on no other', async ({ isOpened, lines }) => {
  const { desk, device, tap, createOrder, noticeStore } = await withSavedOrder();
  const passOn = device.fetch;
  const answered = deferred();
  device.fetch = async (url, init) => {
    if (url.includes('claim_pos_tab_edit')) await answered.promise;
    return url.includes('open_pos_order_tab') && !isOpened ? Response.error() : passOn(url, init);
  };
  // Back on the screen, the order is claimed anew.
  desk.update({ isActive: false });
  desk.update({ isActive: true });
  const steps = [() => tap('Burrata'), () => createOrder(desk, 'to_go').catch(() => undefined)];
  const taken = (isOpened ? steps : steps.reverse()).map((step) => step());
  answered.resolve();
  await Promise.all(taken);
  expect(desk.state.get().order.lines).toMatchObject(lines);
  expect(noticeStore.get()).toMatchObject([{ title: 'Burrata was not added' }]);
});

it.each([
  { status: 'out_of_stock', reason: 'It is out of stock.' },
  { status: 'disabled', reason: 'This item is no longer available in the active menu.' },
] as const)(
  'takes no dish that is $status by the time its options are chosen',
  async ({ status, reason }) => {
    const { desk, tap, noticeStore } = await withSavedOrder();
    const menu = desk.state.get().menu!;
    const items = menu.items.map((item) => ({ ...item, status }));
    desk.update({ menu: { ...menu, items } });
    await tap('Burrata');
    expect(desk.state.get().order.lines).toHaveLength(1);
    expect(noticeStore.get()).toMatchObject([{ title: 'Burrata was not added', message: reason }]);
  },
);

it('fires without paper when the ticket cannot be prepared, and says so', async () => {
  const { desk, device, fireTicket, noticeStore, saved } = await withSavedOrder();
  spoilNextPrint(device);
  await fireTicket(desk, { ...NOW, print: true });
  expect(noticeStore.get()).toMatchObject([{ title: 'Kitchen print failed' }]);
  expect(await saved()).toMatchObject([{ status: 'closed' }]);
});

it.each([
  { lost: 'answer', opens: false },
  { lost: 'request', opens: true },
])('checks out after a fire whose $lost was lost: $opens', async ({ lost, opens }) => {
  const { desk, device, fireTicket, openCheckout } = await withSavedOrder();
  if (lost === 'answer') device.answersToLose.push('schedule_pos_ticket_fire');
  else device.online.set(false);
  await fireTicket(desk, NOW);
  device.online.set(true);
  await openCheckout(desk);
  const { checkoutQuote, order } = desk.state.get();
  expect([checkoutQuote !== null, order.tab !== null]).toEqual([opens, opens]);
});

it.each([
  { timer: 'fires', hasTicket: false },
  { timer: 'waits', hasTicket: true },
])('prints a ticket for a scheduled order whose timer $timer during checkout: $hasTicket', async (row) => {
  const { desk, restaurant, tab, fireTicket, openHandedDraft, whenEditable, openCheckout, completePayment } =
    await withSavedOrder();
  const scheduledFor = '2999-01-01T00:00:00Z';
  await fireTicket(desk, { ...NOW, print: true, scheduledFor });
  await openHandedDraft(desk, { ...tab, fireScheduledAt: scheduledFor });
  await whenEditable();
  await openCheckout(desk);
  if (row.timer === 'fires')
    await restaurant.sql('select private.fire_ticket(tabs) from tabs where id = $1', [tab.id]);
  const { receiptPrint, kitchenPrint } = await completePayment(desk, CARD_TENDER);
  expect([!!receiptPrint, !!kitchenPrint]).toEqual([true, row.hasTicket]);
});

it('keeps the ticket of an order whose lease comes into doubt during its last save', async () => {
  const { desk, device, tap, completePayment } = await withSavedOrder();
  await tap('Burrata');
  device.fetch = (url, init) => {
    if (url.includes('save_pos_tab_draft')) device.setAppState('background');
    return fetch(url, init);
  };
  const payment = await completePayment(desk, CARD_TENDER);
  expect(payment.kitchenPrint?.checkout?.order.items).toHaveLength(2);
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
  const requests: string[] = [];
  device.fetch = async (url, init) => {
    requests.push(url);
    return (url.includes('schedule_pos_ticket_fire') && answers.pop()) || fetch(url, init);
  };
  await fireTicket(desk, NOW);
  expect(noticeStore.get()).toMatchObject([{ message: expect.stringContaining(row.told) }]);
  expect(requests.filter((url) => url.includes('refresh_token'))).toHaveLength(1);
});

it('recognises its own draft after a lost answer that was followed by a save that never arrived', async () => {
  const { desk, device, tap, leaveUntilLeaseLapses, expectSaved } = await withSavedOrder();
  await tap('Burrata');
  device.answersToLose.push('save_pos_tab_draft');
  await expect(desk.flushTabDraft()).rejects.toThrow();
  device.online.set(false);
  await tap('Marinated olives');
  await expect(desk.flushTabDraft()).rejects.toThrow();
  await leaveUntilLeaseLapses();

  device.online.set(true);
  desk.update({ isActive: true });
  await expectSaved(2150);
  expect(desk.state.get().lease).toMatchObject({ editable: true });
});

it('takes up what another screen changed while it was hidden, instead of saving over it', async () => {
  const { desk, tab, restaurant, whenEditable } = await withSavedOrder();
  desk.update({ isActive: false });
  await restaurant.sql('update tabs set service_charge_removed = true where id = $1', [tab.id]);
  desk.update({ isActive: true });
  await whenEditable();
  expect(desk.state.get().order.serviceChargeRemoved).toBe(true);
});

it('follows an order that another device took over while the screen was hidden', async () => {
  const { desk, leaveUntilLeaseLapses, addAtTheBar } = await withSavedOrder();
  await leaveUntilLeaseLapses();
  await addAtTheBar({ andLeave: false });
  desk.update({ isActive: true });
  await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
  expect(desk.state.get().priced.totalAmountMinor).toBe(1750);
});

it('goes on with the dishes that another device added while this one slept, though happy hour is over', async () => {
  const { desk, device, addAtTheBar, whenEditable, tap, expectSaved } = await withSavedOrder();
  desk.update({ campaigns: [campaignOf('Happy hour', { rewardValue: 10 })], now: new Date() });
  await expectSaved(765);
  device.setAppState('background');
  await addAtTheBar({ andLeave: true });
  desk.update({ campaigns: [] });
  device.setAppState('active');
  await whenEditable();
  expect(desk.state.get().priced.totalAmountMinor).toBe(1750);
  await tap('Marinated olives');
  await expectSaved(2150);
});

it('saves its price again where another device has opened the order in its happy hour meanwhile', async () => {
  const { desk, tab, restaurant, leaveUntilLeaseLapses, whenEditable, expectSaved } = await withSavedOrder();
  await expectSaved(850);
  await leaveUntilLeaseLapses();
  await restaurant.sql('update tabs set total_amount = 765 where id = $1', [tab.id]);
  desk.update({ isActive: true });
  await whenEditable();
  await expectSaved(850);
});

it('still takes off what staff gave when they look elsewhere between two dishes', async () => {
  const { desk, whenEditable, tap, ...till } = await withSavedOrder();
  till.editOrder(desk, { discount: { mode: 'foc', value: 0, amountMinor: 850, excludeModifiers: false } });
  till.removeTabItem(desk, desk.state.get().order.lines[0]!.id);
  await desk.flushTabDraft();
  desk.update({ isActive: false });
  desk.update({ isActive: true });
  await whenEditable();
  await tap('Burrata');
  expect(desk.state.get().priced.totalAmountMinor).toBe(50);
});

it('does not undo what another device has made of a dish while its editor was open here', async () => {
  const till = await withSavedOrder();
  const { desk, device, addAtTheBar, whenEditable, saveEditedLine, told } = till;
  const quantities = () => desk.state.get().order.lines.map(({ quantity }) => quantity);
  const [opened] = desk.state.get().order.lines;
  device.setAppState('background');
  await addAtTheBar({ andLeave: true, calamari: 3 });
  device.setAppState('active');
  await whenEditable();
  saveEditedLine(desk, opened!, { ...opened!, note: 'Spicy' });
  expect(told()).toContain('Another device has changed Calamari meanwhile.');
  expect(quantities()).toEqual([3]);
  saveEditedLine(desk, desk.state.get().order.lines[0]!, { ...opened!, quantity: 2 });
  expect(quantities()).toEqual([2]);
});

it('keeps the note that another device has written while the sheet for it was open here', async () => {
  const till = await withSavedOrder();
  const { desk, device, restaurant, tab, lapseLease, whenEditable, saveSheet, expectSaved, told } = till;
  const opened = desk.state.get().order;
  device.setAppState('background');
  await lapseLease();
  await restaurant.sql(`update tabs set note = 'Nut allergy' where id = $1`, [tab.id]);
  device.setAppState('active');
  await whenEditable();
  saveSheet(desk, opened, { note: 'No lemon' });
  expect(told()).toContain('Another device has changed the note meanwhile.');
  expect(desk.state.get().order.note).toBe('Nut allergy');
  saveSheet(desk, opened, { discount: { mode: 'foc', value: 0, amountMinor: 850, excludeModifiers: false } });
  await expectSaved(0);
});

it('gives away or voids no dish that another device has added since the sheet was opened here', async () => {
  const { desk, tab, confirmSameItems, saveSheet, addAtTheBar, getStoredOrder, told } =
    await withSavedOrder();
  const opened = desk.state.get().order;
  expect(confirmSameItems(desk, opened)).toBe(true);
  desk.update({ isActive: false });
  await addAtTheBar({ andLeave: true });
  desk.showStored(await getStoredOrder(tab.id));
  saveSheet(desk, opened, {
    discount: { mode: 'foc', value: 0, amountMinor: 1750, excludeModifiers: false },
  });
  expect(told()).toContain('Another device has changed the items meanwhile.');
  expect(desk.state.get().priced.totalAmountMinor).toBe(1750);
  expect(confirmSameItems(desk, opened)).toBe(false);
});

it("keeps the lines being checked out off a caller's new tab", async () => {
  const { desk, openCheckout, createOrder, whenEditable, saved } = await withSavedOrder();
  await openCheckout(desk);
  await createOrder(desk, 'pickup', { name: '', phone: '+447700900456', address: '', instructions: '' });
  await whenEditable();
  await desk.flushTabDraft();
  expect(await saved()).toMatchObject([{ total_amount: 850 }, { total_amount: 0 }]);
  expect(desk.state.get().checkoutQuote).toBeNull();
});

it('says that a customer who calls again has an order already', async () => {
  const { desk, tap, createOrder, whenEditable, openCheckout, payLater, told } = await atTheCounter();
  const details = { name: 'Tom Reyes', phone: '+447700900456', address: '', instructions: '' };
  const news = 'Pickup #2 · Tom R has already been ordered';
  await createOrder(desk, 'pickup', details);
  await whenEditable();
  await tap('Burrata');
  await createOrder(desk, 'pickup', details);
  await whenEditable();
  await tap('Calamari');
  await openCheckout(desk);
  await payLater(desk);
  expect(String(told())).not.toContain('already been ordered');
  await createOrder(desk, 'pickup', details);
  await vi.waitFor(() => expect(told()).toContain(news));
});

it.each([
  { by: 'the other till', isLocked: false },
  { by: 'the other till', isLocked: true },
  { by: 'nobody', isLocked: false },
  { by: 'nobody', isLocked: true },
])(
  'lets go of another till’s order, in work at $by, once its guest gets a link (behind a lock: $isLocked)',
  async ({ by, isLocked }) => {
    const { restaurant, desk, stop, unlockAgain, resumeCurrentTab } = await atTheCounter();
    const bar = restaurant.anotherDevice('bar');
    const { id } = await openSampleTab(bar, await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' }));
    if (by !== 'nobody') await bar.rpc('claim_pos_tab_edit', { p_tab_id: id });
    const stopResuming = resumeCurrentTab(desk);
    onTestFinished(stopResuming);
    await vi.waitUntil(() => !['checking', 'error'].includes(desk.state.get().lease.state), 15_000);
    expect(desk.state.get()).toMatchObject({
      order: { tab: { id } },
      lease: { editable: by === 'nobody' },
    });

    if (isLocked) for (const end of [stopResuming, stop]) end();
    await bar.api('/api/pos/paylink', { tabId: id, isTest: false, delivery: 'qr' });
    if (isLocked) await unlockAgain();
    await vi.waitUntil(() => desk.state.get().order.tab === null, 15_000);
  },
);

/** The bar comes up with the counter's order by itself, and the counter goes on to the next one. */
async function withIdleBar() {
  const counter = await withSavedOrder();
  const first = await counter.getStoredOrder(counter.tab.id);
  const device = await signedInDevice(counter.restaurant, { deviceId: 'bar', name: 'Bar' });
  const bar = await openDesk(device, counter.restaurant);
  expect(bar.desk.state.get().order.tab?.id).toBe(counter.tab.id);
  await counter.createOrder(counter.desk, 'to_go');
  await bar.whenEditable();
  return { counter, bar, device, goBack: () => counter.navigateOrder(counter.desk, first) };
}

it('leaves an order that came up by itself to the till that comes back to it, until staff work on it here', async () => {
  const { counter, bar, goBack } = await withIdleBar();
  await goBack();
  expect(counter.desk.state.get().lease.editable).toBe(true);
  await vi.waitUntil(() => bar.desk.state.get().lease.state === 'locked', 15_000);

  await counter.tap('Burrata');
  await counter.createOrder(counter.desk, 'to_go');
  await bar.whenEditable();
  await bar.openCheckout(bar.desk);
  expect(bar.desk.state.get()).toMatchObject({
    priced: { totalAmountMinor: 1750 },
    checkoutQuote: {},
    lease: { state: 'owned' },
  });
  await goBack();
  expect(counter.desk.state.get().lease.state).toBe('locked');
});

it.each(['left', 'locked'])(
  'saves what was tapped in an outage once that is over, though the screen was %s',
  async (how) => {
    const till = await withSavedOrder();
    const { desk, stop, device, restaurant, tap, startDesk } = till;
    const { restaurantId } = restaurant;
    const { followCampaigns } = await import('./deskCampaigns');
    const { refreshData } = await import('@/app/session/data/dataRefresh');
    await restaurant.sql('delete from marketing_campaigns where restaurant_id = $1', [restaurantId]);
    stop();
    const lock = startDesk(desk, () => followCampaigns(desk));
    desk.update({ isActive: true });
    await till.loadCurrentTab(desk);
    await till.whenEditable();

    device.online.set(false);
    await expect(refreshData(restaurantId, 'campaigns')).rejects.toThrow();
    await tap('Burrata');
    if (how === 'left') desk.update({ isActive: false });
    else lock();
    expect(desk.state.get().campaignsReady).toBe(false);
    device.online.set(true);
    await till.expectSaved(1750);
  },
);

it('keeps an order from no other till for a dish that the backend refuses to save behind a lock', async () => {
  const { desk, restaurant, tab, tap, stop, unlockAgain, told } = await withSavedOrder();
  await restaurant.sql(`update tabs set fire_scheduled_at = '2999-01-01' where id = $1`, [tab.id]);
  await tap('Burrata');
  stop();
  // From then on, it waits for the next unlock.
  await vi.waitUntil(() => desk.state.get().loading, 15_000);
  expect(desk.state.get().lease.state).toBe('checking');
  await unlockAgain();
  await vi.waitFor(() => expect(told()).toContain('Burrata'), 15_000);
});

it('keeps the price of a campaign over a lock, though it cannot be read again in an outage', async () => {
  const { desk, stop, device, tap, startDesk } = await atTheCounter();
  const { followCampaigns } = await import('./deskCampaigns');
  const total = () => desk.state.get().priced.totalAmountMinor;
  stop();
  const lock = startDesk(desk, () => followCampaigns(desk));
  desk.update({ isActive: true, loading: false, nextOrder: null });
  await tap('Margherita');
  await vi.waitUntil(() => total() === 800, 15_000);
  device.online.set(false);
  lock();
  onTestFinished(startDesk(desk, () => followCampaigns(desk)));
  expect(total()).toBe(800);
});

it.each([
  { order: 'a new order', how: 'left' },
  { order: 'a new order', how: 'locked' },
  { order: 'one that came up by itself', how: 'left' },
  { order: 'one that came up by itself', how: 'locked' },
])('saves a dish that is tapped on $order just before the screen is $how', async ({ order, how }) => {
  const { counter, bar } = await withIdleBar();
  if (order === 'a new order') bar.desk.clearOrder();
  const added = bar.tap('Burrata');
  if (how === 'left') bar.desk.update({ isActive: false });
  else bar.stop();
  await added;
  await counter.expectSaved(...(order === 'a new order' ? [850, 0, 900] : [1750, 0]));
});

it.each(['left', 'locked'])(
  'saves a dish that waits for the lease, though the screen is %s before that is back',
  async (how) => {
    const { desk, tap, stop, expectSaved } = await withSavedOrder();
    desk.update({ isActive: false });
    desk.update({ isActive: true });
    const added = tap('Burrata');
    expect(desk.state.get().waitingDishes).toHaveLength(1);
    if (how === 'left') desk.update({ isActive: false });
    else stop();
    await added;
    await expectSaved(1750);
  },
);

it('fires an order that came up by itself, though staff go to another screen at once', async () => {
  const { counter, bar } = await withIdleBar();
  const firing = bar.fireTicket(bar.desk, NOW);
  bar.desk.update({ isActive: false });
  await firing;
  expect(await counter.orders()).toMatchObject([{ dishes: ['Calamari'] }]);
});

it.each(['charges', 'voids', 'converts'] as const)(
  'never %s an order that came up by itself before staff have seen what another till has added to it',
  async (deed) => {
    const { counter, bar, device, goBack } = await withIdleBar();
    const passOn = device.fetch;
    const unheard = new Promise<never>(() => {});
    // From its next look on. One under way could still find the order in use.
    const looked = deferred();
    device.fetch = (url, init) => {
      if (!url.includes('occupancy')) return passOn(url, init);
      looked.resolve();
      return unheard;
    };
    await counter.restaurant.sql('update tabs set updated_at = now() where id = $1', [counter.tab.id]);
    await looked.promise;
    await goBack();
    await counter.tap('Burrata');
    await counter.createOrder(counter.desk, 'to_go');
    const leases = `select from pos_tab_edit_occupancy where tab_id = $1`;
    await vi.waitFor(async () => expect(await counter.restaurant.sql(leases, [counter.tab.id])).toEqual([]));

    const dialogs = createOrderDialogs();
    onTestFinished(closeStaleDialogs(bar.desk, dialogs));
    dialogs.set({ kind: 'convert' });
    const { desk } = bar;
    const acts = {
      charges: () => bar.openCheckout(desk),
      voids: () => bar.voidCurrentTab(desk, 'other'),
      converts: () =>
        bar.convertOrder(desk, 'dine_in').catch(({ message }) => desk.update({ error: message })),
    };
    await acts[deed]();
    const news = [desk.state.get().error, ...bar.noticeStore.get().map(({ message }) => message)];
    expect(news.join()).toContain('changed elsewhere');
    expect(desk.state.get()).toMatchObject({ order: { lines: [{}, {}] }, checkoutQuote: null });
    expect(dialogs.get()).not.toBeNull();
  },
);

it('voids no order from under a dish that waits for it to come up', async () => {
  const { restaurant, stop, lapseLease } = await withSavedOrder();
  stop();
  await lapseLease();
  const device = await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' });
  const passOn = device.fetch;
  const looked = deferred();
  device.fetch = async (url, init) => {
    if (url.includes('occupancy')) await looked.promise;
    return passOn(url, init);
  };
  const bar = await openDesk(device, restaurant);
  const added = bar.tap('Burrata');
  await bar.voidCurrentTab(bar.desk, 'other');
  expect(bar.noticeStore.get()).toMatchObject([{ title: 'Could not void tab' }]);
  looked.resolve();
  await added;
  expect(bar.desk.state.get().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
});

it('tells at once of a dish that is tapped right after an unlock, on an order that another till is at by now', async () => {
  const { restaurant, device, tab, tap, stop, lapseLease, unlockAgain, told } = await withSavedOrder();
  stop();
  await lapseLease();
  const bar = await openDesk(await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' }), restaurant);
  await bar.openHandedDraft(bar.desk, tab);
  const passOn = device.fetch;
  const tapped = deferred();
  device.fetch = async (url, init) => {
    if (url.includes('claim_pos_tab_edit')) await tapped.promise;
    return passOn(url, init);
  };
  await unlockAgain();
  await tap('Burrata');
  tapped.resolve();
  await vi.waitFor(() => expect(told()).toContain('1x Burrata could not be saved'), 15_000);
});

it('gets the order of a till that fell silent a minute ago, though its own clock is behind', async () => {
  const { counter, bar, device, goBack } = await withIdleBar();
  await goBack();
  counter.stop();
  await vi.waitUntil(() => bar.desk.state.get().lease.state === 'locked', 15_000);
  await counter.restaurant.advanceClock(61_000);
  device.fetch = datedAnswers(device.fetch, () => 61_000);
  await bar.whenEditable();
});

it('fires no order long after staff have locked the till', async () => {
  const { counter, bar, device } = await withIdleBar();
  const passOn = device.fetch;
  const claimed = deferred();
  device.fetch = async (url, init) => {
    if (url.includes('claim_pos_tab_edit')) await claimed.promise;
    return passOn(url, init);
  };
  const fired = bar.fireTicket(bar.desk, NOW);
  bar.stop();
  await fired;
  expect(bar.noticeStore.get()).toMatchObject([{ title: 'Ticket not confirmed' }]);
  claimed.resolve();
  await bar.unlockAgain();
  expect(await counter.orders()).toEqual([]);
});

it('keeps the next order on the screen when a link is only sent once staff have gone on', async () => {
  const { desk, tab, openCheckout, createOrder, leaveChargedOrder } = await withSavedOrder();
  await openCheckout(desk);
  await createOrder(desk, 'to_go');
  leaveChargedOrder(desk, tab.id);
  expect(desk.state.get().order.tab).toMatchObject({ tabNumber: 2 });
});

it('leaves an order to the other tills as soon as its guest has been sent a link, and no sooner', async () => {
  const { desk, device, tab, restaurant, openCheckout, prepareLinkSnapshot, leaveLinkedOrder } =
    await withSavedOrder();
  const { pendingLinks, startLinkPayment, watchPendingLinks } = await import(
    '@/payments/data/links/pendingLinks'
  );
  onTestFinished(watchPendingLinks(restaurant.restaurantId));
  await vi.waitUntil(() => pendingLinks.get().ready, 15_000);
  const [asked, sending] = [deferred(), deferred()];
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    if (url.includes('/api/pos/paylink')) {
      asked.resolve();
      await sending.promise;
    }
    return passOn(url, init);
  };

  await openCheckout(desk);
  const printSnapshot = await prepareLinkSnapshot(desk);
  const phone = '+447700900123';
  const at = { restaurantId: restaurant.restaurantId, staffName: '', taxLabel: '' };
  await startLinkPayment({ ...at, tab, totalAmountMinor: 850, delivery: 'sms', phone, printSnapshot });
  void leaveLinkedOrder(desk, tab.id);
  await asked.promise;
  await pause(300);
  const claimAtTheBar = () => restaurant.anotherDevice('bar').rpc('claim_pos_tab_edit', { p_tab_id: tab.id });
  expect(await claimAtTheBar()).toBe(false);
  sending.resolve();
  await vi.waitUntil(claimAtTheBar, 15_000);
});

it('opens a new order for a call that came during the confirmation of a payment', async () => {
  const { desk, openCheckout, completePayment, createOrder } = await withSavedOrder();
  await openCheckout(desk);
  await completePayment(desk, CARD_TENDER);
  await createOrder(desk, 'pickup', { name: 'Tom', phone: '+447700900456', address: '', instructions: '' });
  expect(desk.state.get()).toMatchObject({
    order: { lines: [], tab: { tabNumber: 2 } },
    checkoutQuote: null,
  });
});

it("opens a caller's pickup only after the delivery that was still being opened at the last lock", async () => {
  const { desk, device, stop, unlockAgain, createOrder } = await atTheCounter();
  const passOn = device.fetch;
  const arrival = deferred();
  device.fetch = async (url, init) => {
    if (url.includes('open_pos_order_tab')) await arrival.promise;
    return passOn(url, init);
  };
  const guest = { phone: '+447700900456', instructions: '' };
  const delivery = createOrder(desk, 'delivery', { ...guest, name: 'Tom', address: '1 Lantern Row' });
  stop();
  const unlocked = unlockAgain();
  const openPickup = () => createOrder(desk, 'pickup', { ...guest, name: 'Bo', address: '' });
  await expect(openPickup()).rejects.toThrow('Wait for the current tab');
  arrival.resolve();
  await delivery;
  const next = await unlocked;
  await openPickup();
  expect(next.desk.state.get().order.tab).toMatchObject({ deliveryDetails: { name: 'Bo', address: '' } });
});

it('takes no lines for a ticket that waits for its timer, until it is taken back from the kitchen', async () => {
  const { desk, restaurant, tab, tap, fireTicket, getPosTab, openHandedDraft } = await withSavedOrder();
  await fireTicket(desk, { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' });
  await openHandedDraft(desk, tab);
  await tap('Burrata');
  expect(desk.state.get()).toMatchObject({
    order: { lines: [{ title: 'Calamari' }] },
    error: expect.stringMatching(/scheduled to fire/),
  });
  await restaurant.sql('update tabs set fire_scheduled_at = null where id = $1', [tab.id]);
  desk.takeInTab(await getPosTab(tab.id));
  await tap('Burrata');
  expect(desk.state.get().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
});

it('takes no new address for a delivery that waits for its timer: its kitchen ticket has the old one', async () => {
  const { desk, tab, convertOrder, fireTicket, openHandedDraft, editDelivery, getPosTab } =
    await withSavedOrder();
  const details = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane', instructions: '' };
  await convertOrder(desk, 'delivery', details);
  await fireTicket(desk, { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' });
  await openHandedDraft(desk, tab);
  const change = editDelivery(desk, { ...details, address: '2 Mill Lane' });
  await expect(change).rejects.toThrow('scheduled to fire and can no longer be changed');
  expect(await getPosTab(tab.id)).toMatchObject({ deliveryDetails: { address: '1 Mill Lane' } });
});
