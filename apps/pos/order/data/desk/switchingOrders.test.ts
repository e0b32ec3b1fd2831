import { setTimeout as pause } from 'node:timers/promises';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import type { ConfigurableItem } from '@/item-config/model/configurableItem';
import { deferred } from '@/lib/deferred';
import type { ItemView } from '@/menu/model/menuViews';
import { CARD_TENDER } from '@/payments/data/posPayments';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { isPersistent } from '@/ui/notices/notice';
import { noticeStore } from '@/ui/notices/showNotices';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';
import { closeStaleDialogs, createOrderDialogs, endSwipe, selectItem } from '../../view/dialogs/orderDialogs';
import { carouselViewOf } from '../orderCarousel';

it('shows a handed-over ticket as others left it, though an older copy was on the screen', async () => {
  const { desk, tab, restaurant, leaveUntilLeaseLapses, openHandedDraft } = await withSavedOrder();
  await leaveUntilLeaseLapses();
  await restaurant.sql(`update tabs set note = 'No lemon' where id = $1`, [tab.id]);
  desk.update({ isActive: true });
  await openHandedDraft(desk, tab);
  expect(desk.state.get()).toMatchObject({ order: { note: 'No lemon' }, lease: { editable: true } });
});

it('lets others at a handed-over order as soon as its screen is left and its changes are saved, but not at a lock', async () => {
  const counter = await withSavedOrder();
  const { desk, tab, tap, stop, restaurant, openHandedDraft, expectSaved, whenEditable } = counter;
  const leases = () =>
    restaurant.sql('select tab_id from pos_tab_edit_occupancy where tab_id = $1', [tab.id]);
  await openHandedDraft(desk, tab);
  await tap('Burrata');
  desk.update({ isActive: false });
  await vi.waitFor(async () => expect(await leases()).toEqual([]), 15_000);
  await expectSaved(1750);

  desk.update({ isActive: true });
  await whenEditable();
  stop();
  await counter.queueTabEditRequest(async () => undefined);
  expect(await leases()).toHaveLength(1);
});

it('opens a handed-over ticket after the order on the screen was paid on another screen', async () => {
  const { desk, tab, createOrder, retireTabDraft, openHandedDraft } = await withSavedOrder();
  await createOrder(desk, 'to_go');
  retireTabDraft(desk.state.get().order.tab!.id);
  await openHandedDraft(desk, tab);
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it.each(['a new tab', 'the saved order', 'another screen'])(
  'lets staff leave a conflict for %s',
  async (way) => {
    const { desk, tab, restaurant, tap, leaveUntilLeaseLapses, whenEditable, ...app } =
      await withSavedOrder();
    desk.update({ campaignsReady: false });
    await tap('Burrata');
    await leaveUntilLeaseLapses();
    await restaurant.sql(`update tabs set note = 'No lemon' where id = $1`, [tab.id]);
    desk.update({ isActive: true, campaignsReady: true });
    await vi.waitUntil(() => desk.state.get().lease.state === 'lost', 15_000);

    if (way === 'a new tab') await app.createOrder(desk, 'to_go');
    else if (way === 'the saved order') await app.openHandedDraft(desk, tab);
    else {
      desk.update({ isActive: false });
      await vi.waitUntil(() => desk.state.get().order.note === 'No lemon', 15_000);
      desk.update({ isActive: true });
    }
    await whenEditable();
    expect(desk.state.get().order.note).toBe(way === 'a new tab' ? '' : 'No lemon');
    expect(await app.getPosTabDraft(tab.id)).toMatchObject({
      note: 'No lemon',
      items: [{ title: 'Calamari' }],
    });
  },
);

it('has each dish on the order on which the panel came to rest, though swipes and taps wait for no answer', async () => {
  const { desk, device, tab, createOrder, whenEditable, getStoredOrder, expectSaved } =
    await withSavedOrder();
  const pages = [await getStoredOrder(tab.id)];
  for (const _ of [2, 3]) {
    await createOrder(desk, 'to_go');
    await whenEditable();
    pages.push(await getStoredOrder(desk.state.get().order.tab!.id));
  }
  const dialogs = createOrderDialogs();
  const { items } = desk.state.get().menu!;
  const tap = (dish: string) => {
    const item = items.find(({ title }) => title === dish)!;
    return selectItem(desk, dialogs, { ...item, priceMinor: item.price_cents } as unknown as ItemView);
  };
  const swipe = (page: (typeof pages)[0]) => endSwipe(desk, dialogs, page.tab.id, page);
  dialogs.isGliding.set(true);
  const begun = [tap('Marinated olives'), swipe(pages[1]!)];
  await pause(10);
  begun.push(tap('Burrata'), swipe(pages[0]!), swipe(pages[2]!), tap('Burrata'));
  await Promise.all(begun);
  expect(desk.state.get().order.tab?.id).toBe(pages[2]!.tab.id);
  await expectSaved(850, 1300, 900);

  // A dish with choices, on a slow line: its editor comes up once the next swipe is over.
  const queued = [swipe(pages[1]!), swipe(pages[0]!), tap('Ribeye'), swipe(pages[2]!), tap('Sea bass')];
  await Promise.all(queued);
  expect(dialogs.get()).toMatchObject({ kind: 'itemEditor' });
  expect(desk.state.get().order.lines.map(({ title }) => title)).not.toContain('Sea bass');
  const unopened = { title: 'Sea bass was not added', message: 'Takeaway #3 did not open.' };
  expect(noticeStore.get()).toContainEqual(expect.objectContaining(unopened));
  dialogs.set(null);

  device.fetch = () => new Promise(() => {});
  void swipe(pages[1]!);
  void swipe(pages[0]!);
  const added = tap('Burrata');
  await pause(10);
  desk.awaitHandedOrder('T4 #1');
  await added;
  const missed = { title: 'Burrata was not added', message: 'Takeaway #1 did not open.' };
  expect(noticeStore.get()).toContainEqual(expect.objectContaining(missed));
});

it.each(['came before its lease', 'went unanswered', 'found it closed by another till'])(
  'takes no dish for the order that is left after a swipe which %s',
  async (why) => {
    const { desk, device, tab, tap, createOrder, whenEditable, navigateOrder, getStoredOrder, told } =
      await withSavedOrder();
    const target = await getStoredOrder(tab.id);
    await createOrder(desk, 'to_go');
    await whenEditable();
    if (why === 'went unanswered') device.answersToLose.push('claim_pos_tab_edit');
    else if (why === 'came before its lease') {
      desk.update({ isActive: false });
      desk.update({ isActive: true });
    }
    const isClosed = why.includes('closed');
    expect(await navigateOrder(desk, isClosed ? undefined : target)).toBe(false);
    await tap('Burrata');
    const title = isClosed ? 'That order' : 'Takeaway #1';
    expect(told()).toContain(`Burrata was not added ${title} did not open.`);
    await whenEditable();
    expect(await navigateOrder(desk, target)).toBe(true);
    await tap('Burrata');
    expect(desk.state.get().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
  },
);

it('adds a dish that waits for its order, though staff fail to swipe away from that meanwhile', async () => {
  const { desk, tap, navigateOrder } = await withSavedOrder();
  desk.update({ isActive: false });
  desk.update({ isActive: true });
  const added = tap('Burrata');
  expect(await navigateOrder(desk, undefined)).toBe(false);
  await added;
  expect(desk.state.get().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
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
  expect(desk.state.get().lease.state).toBe('locked');
  expect(await navigateOrder(desk, { tab, draft })).toBe(true);
});

it('has a dish on the order that it opens as one is tapped', async () => {
  const { desk, tab, tap, createOrder, whenEditable, navigateOrder, getPosTabDraft, noticeStore } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  const dialogs = createOrderDialogs();
  onTestFinished(closeStaleDialogs(desk, dialogs));
  const moved = navigateOrder(desk, { tab, draft: await getPosTabDraft(tab.id) });
  dialogs.set({ kind: 'itemEditor', item: {} as ConfigurableItem });
  await Promise.all([moved, tap('Burrata')]);
  expect(dialogs.get()).not.toBeNull();
  expect(desk.state.get().order.lines).toMatchObject([{ title: 'Calamari' }, { title: 'Burrata' }]);
  expect(noticeStore.get()).toEqual([]);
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

it('gets the order of another till that goes to its own at the same moment', async () => {
  const { restaurant, desk, tab, whenEditable, navigateOrder, getStoredOrder } = await withSavedOrder();
  const bar = await openDesk(await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' }), restaurant);
  await bar.createOrder(bar.desk, 'to_go');
  await bar.whenEditable();
  const others = await getStoredOrder(bar.desk.state.get().order.tab!.id);
  const own = await getStoredOrder(tab.id);
  await Promise.all([navigateOrder(desk, others), bar.navigateOrder(bar.desk, own)]);
  await Promise.all([whenEditable(), bar.whenEditable()]);
  expect(bar.desk.state.get().order.tab?.id).toBe(tab.id);
});

it('swipes away from an order that was taken over while the screen was hidden, unless edits wait for it', async () => {
  const { desk, tab, restaurant, createOrder, whenEditable, navigateOrder, getPosTabDraft } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  desk.update({ isActive: false });
  await restaurant.sql(`update pos_tab_edit_occupancy set device_id = 'bar' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  desk.update({ isActive: true });
  await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
  const neighbour = { tab, draft: await getPosTabDraft(tab.id) };

  desk.changeOrder({ note: 'Not saved' });
  expect(await navigateOrder(desk, neighbour)).toBe(false);
  desk.changeOrder({ note: '' });
  expect(await navigateOrder(desk, neighbour)).toBe(true);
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

it.each([
  { meanwhile: 'nothing has happened', comesUp: true },
  { meanwhile: 'its guest has got a link', comesUp: false },
  { meanwhile: 'staff choose a dish for a new one', comesUp: false },
])(
  'comes up with the next order after one that was voided elsewhere ($comesUp) if $meanwhile',
  async ({ meanwhile, comesUp }) => {
    const { restaurant, desk, tab, leaveRemovedOrder } = await withSavedOrder();
    const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
    const { id } = await openSampleTab(restaurant.anotherDevice('bar'), bar);
    if (meanwhile.includes('link'))
      await restaurant.api('/api/pos/paylink', { tabId: id, isTest: false, delivery: 'qr' });
    onTestFinished(desk.carousel.watch(tab, []));
    await vi.waitUntil(() => desk.carousel.data.get().pages.length === 2, 15_000);
    await restaurant.sql(`update tabs set status = 'voided' where id = $1`, [tab.id]);
    expect(await leaveRemovedOrder(desk, () => meanwhile.includes('dish'))).toBe(comesUp);
    expect(desk.state.get().order.tab?.id).toBe(comesUp ? id : undefined);
  },
);

it.each([
  { order: 'that staff had before them', landsOn: 'none', told: 'Takeaway #1 is no longer open.' },
  { order: 'that had come up by itself', landsOn: 'the next', told: '' },
  { order: 'that was paid here, though unheard', landsOn: 'a new one', told: '' },
])('after an order $order has closed, the next dish is on $landsOn', async ({ order, landsOn, told }) => {
  const counter = await withSavedOrder();
  const { restaurant, desk, device, tab, leaveRemovedOrder } = counter;
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  const next = await openSampleTab(restaurant.anotherDevice('bar'), bar);
  onTestFinished(desk.carousel.watch(tab, []));
  await vi.waitUntil(() => desk.carousel.data.get().pages.length === 2, 15_000);
  if (order.includes('itself')) desk.update({ unaskedTabId: tab.id, ownTabId: null });
  if (order.includes('paid')) {
    device.answersToLose.push('complete_pos_external_card_payment');
    await expect(counter.completePayment(desk, CARD_TENDER)).rejects.toThrow();
  } else await restaurant.sql(`update tabs set status = 'closed' where id = $1`, [tab.id]);

  await leaveRemovedOrder(desk);
  await counter.tap('Burrata');
  const { tab: shown, lines } = desk.state.get().order;
  expect(shown?.id === next.id).toBe(landsOn !== 'a new one');
  expect(lines.some(({ title }) => title === 'Burrata')).toBe(landsOn !== 'none');
  expect(counter.told()).toContain(told && `Burrata was not added ${told}`);
});

it.each([
  { meanwhile: 'sent its guest a link', told: 'T3 #1 is awaiting payment.' },
  { meanwhile: 'moved it to other guests', told: 'T3 #1 is now T4 #2.' },
])('a dish for an order is $told, once another till has $meanwhile', async ({ meanwhile, told }) => {
  const counter = await withSavedOrder();
  const { restaurant, desk, tab, tap, leaveUntilLeaseLapses } = counter;
  await counter.seatAt('T3');
  await desk.flushTabDraft();
  await leaveUntilLeaseLapses();
  if (meanwhile.includes('link'))
    await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  if (meanwhile.includes('moved'))
    await restaurant.sql(`update tabs set display_name = 'T4', session_ticket_number = 2 where id = $1`, [
      tab.id,
    ]);
  desk.update({ isActive: true });
  await tap('Marinated olives');
  expect(desk.state.get().astray?.reason ?? '').toBe(told);
  expect(desk.state.get().order.lines.some(({ title }) => title.includes('olives'))).toBe(!told);
});

it('leaves an order whose guest gets a link at another till while staff here look on, but not their next edits', async () => {
  const { restaurant, desk, tab, tap, told } = await withSavedOrder();
  const sendLink = () => restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  await sendLink();
  await tap('Burrata');
  await desk.flushTabDraft();
  await pause(600);
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
  await sendLink();
  await vi.waitUntil(() => desk.state.get().order.tab === null, 15_000);
  expect(told()).toContain('Takeaway #1 has a payment link.');
  const claim = { p_tab_id: tab.id, p_renew_only: false };
  await vi.waitUntil(() => restaurant.anotherDevice('bar').rpc('claim_pos_tab_edit', claim), 5_000);
});

it('keeps an order that staff open although its guest has got a link', async () => {
  const { restaurant, desk, tab, leaveUntilLeaseLapses, openHandedDraft, whenEditable } =
    await withSavedOrder();
  await leaveUntilLeaseLapses();
  await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  const opening = openHandedDraft(desk, tab);
  desk.update({ isActive: true });
  await opening;
  await whenEditable();
  await pause(600);
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it('stays at the order that staff go back to before the one they chose by mistake has opened', async () => {
  const { restaurant, desk, device, tab, tap, getPosTab, openHandedDraft, whenEditable } =
    await withSavedOrder();
  const other = await openSampleTab(restaurant, device.register);
  const { promise: held, resolve: release } = deferred();
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    (url.includes('claim_pos') ? held : Promise.resolve()).then(() => passOn(url, init));
  // Its lease is asked for again.
  desk.update({ isActive: false });
  desk.changeOrder({ note: 'No lemon' });
  desk.update({ isActive: true });
  const mistaken = openHandedDraft(desk, await getPosTab(other.id));
  await openHandedDraft(desk, tab);
  release();
  await mistaken;
  await whenEditable();
  await tap('Burrata');
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it('leaves an order to other tills when staff lock this one before that has opened', async () => {
  const { restaurant, desk, device, stop, getPosTab, openHandedDraft, queueTabEditRequest } =
    await withSavedOrder();
  const other = await openSampleTab(restaurant, device.register);
  const claimed = deferred();
  const { promise: held, resolve: release } = deferred();
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    const answer = await passOn(url, init);
    if (!url.includes('claim_pos')) return answer;
    claimed.resolve();
    return held.then(() => answer);
  };
  const opening = openHandedDraft(desk, await getPosTab(other.id));
  await claimed.promise;
  stop();
  release();
  await opening;
  await queueTabEditRequest(async () => undefined);
  const leases = 'select tab_id from pos_tab_edit_occupancy where tab_id = $1';
  expect(await restaurant.sql(leases, [other.id])).toEqual([]);
});

it('names a moved ticket as staff know it, until it is back or has left the screen', async () => {
  const { desk, tab, seatAt, restaurant, getPosTab, openHandedDraft } = await withSavedOrder();
  const moveTo = async (table: string, number: number) => {
    const change = 'update tabs set display_name = $2, session_ticket_number = $3 where id = $1';
    await restaurant.sql(change, [tab.id, table, number]);
    desk.takeInTab(await getPosTab(tab.id));
    return desk.state.get().astray?.reason;
  };
  await seatAt('T3');
  const chosen = await getPosTab(tab.id);
  expect(await moveTo('T3', 2)).toBe('T3 #1 is now T3 #2.');
  expect(await moveTo('T4', 2)).toBe('T3 #1 is now T4 #2.');
  expect(await moveTo('T3', 1)).toBeUndefined();
  await moveTo('T4', 2);
  desk.clearOrder();
  expect(desk.state.get().astray).toBeNull();
  await openHandedDraft(desk, chosen);
  expect(desk.state.get().astray?.reason).toBe('T3 #1 is now T4 #2.');
});

it('names a ticket that keeps its number at another party’s table, though the move arrives in two steps', async () => {
  const { desk, seatAt } = await withSavedOrder();
  await seatAt('T3');
  const ticket = { ...desk.state.get().order.tab!, tableSessionId: 'a party' };
  const moved = { ...ticket, tableSessionId: 'another party' };
  for (const row of [ticket, moved, { ...moved, displayName: 'T4' }]) desk.takeInTab(row);
  expect(desk.state.get().astray?.reason).toBe('T3 #1 is now T4 #1.');
});

it('opens the ticket that staff choose while they are told that the last one went through after all', async () => {
  const { restaurant, device, desk, tab, fireTicket, openHandedDraft, leaveRemovedOrder, getPosTab } =
    await withSavedOrder();
  const bar = await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  const next = await openSampleTab(restaurant, bar);
  device.answersToLose.push('schedule_pos_ticket_fire');
  await fireTicket(desk, NOW);
  await vi.waitUntil(async () => (await getPosTab(tab.id)).status === 'closed', 15_000);
  const chosen = await getPosTab(next.id);
  await Promise.all([leaveRemovedOrder(desk), openHandedDraft(desk, chosen)]);
  expect(desk.state.get()).toMatchObject({ order: { tab: { id: next.id } }, astray: null });
});

it('leaves a ticket whose guests have got a link on the floor plan', async () => {
  const { desk, tab, forgetSettledTicket, pendingLinks } = await withSavedOrder();
  vi.spyOn(pendingLinks, 'get').mockReturnValue({ ...pendingLinks.get(), tabIds: [tab.id] });
  forgetSettledTicket(desk);
  expect(desk.state.get()).toMatchObject({ order: { tab: null }, astray: null });
});

const deaf = () => Promise.reject(new TypeError('Network request failed'));

it.each([
  { status: 'closed', title: 'Order closed' },
  { status: 'closed', title: 'Order closed', backend: withoutAdditions },
  { status: 'closed', title: 'Order closed', backend: deaf },
  { status: 'voided', title: 'Order removed' },
])('says of an order that another device has $status: $title', async ({ status, title, backend = fetch }) => {
  const { desk, tab, restaurant, device, leaveRemovedOrder, noticeStore } = await withSavedOrder();
  device.fetch = backend as typeof withoutAdditions;
  await restaurant.sql('update tabs set status = $2 where id = $1', [tab.id, status]);
  leaveRemovedOrder(desk);
  await vi.waitFor(() => expect(noticeStore.get()).toMatchObject([{ title }]), 15_000);
  // At a table that two tills serve it comes all day, and must not wait to be dismissed.
  expect(noticeStore.get().filter(isPersistent)).toEqual([]);
});

it.each([
  { ending: 'voided on another screen', told: 'too late for Takeaway #1' },
  { ending: 'voided by another till', status: 'voided', told: 'has been removed' },
  { ending: 'sent to the kitchen by another till', status: 'closed', told: 'has been sent to the kitchen' },
])('names a dish that comes too late for an order that was $ending', async ({ status, told }) => {
  const counter = await withSavedOrder();
  const { desk, tab, tap, restaurant, getPosTab, forgetVoidedDraft } = counter;
  if (!status) {
    // Its lease is asked for again.
    desk.update({ isActive: false });
    void tap('Burrata');
    forgetVoidedDraft(desk, tab.id);
  } else {
    await restaurant.sql('update tabs set status = $2 where id = $1', [tab.id, status]);
    desk.takeInTab(await getPosTab(tab.id));
    await vi.waitUntil(() => desk.state.get().order.sealedDraft, 15_000);
    await tap('Burrata');
    // The screen moves on to the next order.
    desk.clearOrder();
  }
  expect(counter.told()).toContain('Burrata was not added');
  expect(counter.told()).toContain(told);
  expect(desk.state.get().order.lines).toEqual([]);
});

it.each(['swipe to another', 'have just unlocked'])(
  'goes on when the order on the screen is removed elsewhere while staff %s',
  async (doing) => {
    const counter = await withSavedOrder();
    const { desk, device, tab, stop, startDesk, createOrder, whenEditable, leaveRemovedOrder } = counter;
    const draft = await counter.getPosTabDraft(tab.id);
    await createOrder(desk, 'to_go');
    await whenEditable();
    device.fetch = () => new Promise(() => {});
    if (doing === 'swipe to another') void counter.navigateOrder(desk, { tab, draft });
    else {
      desk.update({ unconfirmedTabId: desk.state.get().order.tab!.id });
      stop();
      onTestFinished(startDesk(desk));
      void counter.loadCurrentTab(desk);
    }
    leaveRemovedOrder(desk);
    const atRest = { interruption: null, loading: false, comingOrder: null };
    expect(desk.state.get()).toMatchObject(atRest);
  },
);

it.each([
  { where: 'at the till that fired it', title: 'Ticket confirmed' },
  { where: 'at the till that fired it ahead of its timer', title: 'Ticket confirmed' },
  { where: 'at the till that fired it, after another was paid', title: 'Order closed' },
  { where: 'at one that only showed it', title: 'Order closed' },
  { where: 'at one that only had it before', title: 'Order closed' },
])('says of a ticket whose fire went unanswered, $where: $title', async ({ where, title }) => {
  const counter = await withSavedOrder();
  const { restaurant, device, fireTicket } = counter;
  const bar = await openDesk(await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' }), restaurant);
  if (where.includes('timer')) {
    await fireTicket(counter.desk, { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' });
    await counter.openHandedDraft(counter.desk, counter.tab);
  }
  device.answersToLose.push('schedule_pos_ticket_fire');
  await fireTicket(counter.desk, NOW);
  const { desk, leaveRemovedOrder, noticeStore } = where.includes('only') ? bar : counter;
  if (where.includes('before')) desk.update({ ownTabId: counter.tab.id, unaskedTabId: null });
  await vi.waitUntil(async () => (await counter.getPosTab(counter.tab.id)).status === 'closed', 15_000);
  const charge = {
    restaurantId: restaurant.restaurantId,
    staffId: desk.till.staff.id,
    tabId: counter.tab.id,
  };
  if (where.includes('paid'))
    await bar.completePosPayment({ ...charge, ...CARD_TENDER, shownTotalMinor: 850 });
  leaveRemovedOrder(desk);
  await vi.waitFor(() => expect(noticeStore.get().map((each) => each.title)).toContain(title), 15_000);
});
