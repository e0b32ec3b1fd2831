/*
 * Checks what becomes of order changes that a till could not save before it was cut off, locked,
 * killed or overtaken by another device. A test usually starts from one saved order, breaks the
 * connection or the desk at a chosen moment, brings the till back, and then compares the stored
 * totals and the notices with what is expected. The totals tell where a dish ended up: Calamari is
 * 850, Marinated olives 400 and Burrata 900, and the saved order starts as one Calamari. Lost
 * dishes must be named to staff, and dishes that did arrive must not be. Tests steer the timing by
 * replacing `device.fetch` and holding answers in deferreds, so the order of steps inside a test
 * matters.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import type { Tab } from '../../model/tab';
import { atTheCounter, NOW, withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';
import { createOrderDialogs } from '../../view/dialogs/orderDialogs';
import { panelActionsOf } from '../../view/panel/panelActions';

/**
 * The fee is above zero, so waiving it is a real change to the order. The name turns up in the
 * order's title, which the messages about delivery orders are matched against.
 */
const DELIVERY = {
  phone: '+447700900123',
  address: '1 High Street',
  instructions: '',
  name: 'Ada',
  deliveryFeeMinor: 250,
};
/**
 * Holds no quotation marks, so it can be looked for both in plain notice text and in notices that
 * have been turned into JSON.
 */
const NOT_SAVED = '1x Marinated olives could not be saved on Takeaway #1';

type Till = Awaited<ReturnType<typeof withSavedOrder>>;

/** Olives have been tapped since the network went. */
async function cutOffWithOlives({ hasArrived = false } = {}) {
  // With `hasArrived` the save goes through and just its answer is lost, so the stored order is
  // 850 + 400 = 1250 although the till saw a failure. Without it the save does not get out and the
  // stored order stays at 850. In both cases the flush must reject, which proves that the till
  // regards the olives as unsaved, and the till ends up offline so that no retry can settle the
  // matter early.
  const till = await withSavedOrder();
  if (hasArrived) till.device.answersToLose.push('save_pos_tab_draft');
  else till.device.online.set(false);
  await till.tap('Marinated olives');
  await expect(till.desk.flushTabDraft()).rejects.toThrow();
  till.device.online.set(false);
  return till;
}

/** Another device takes the order while this one is away, whose staff then begin the next. */
async function leaveItToTheBar({ desk, device, addAtTheBar, createOrder }: Till) {
  // The bar has to change the order before this device wakes, and the network has to be back
  // before it turns active. With `andLeave: false` the bar keeps hold of the order, which is why
  // the lease here ends up as 'locked'. Only then do staff begin the next order, so the old one is
  // left behind with its changes unsaved.
  device.setAppState('background');
  await addAtTheBar({ andLeave: false });
  device.online.set(true);
  device.setAppState('active');
  await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
  await createOrder(desk, 'to_go');
}

it('names each dish that one order has lost, though staff have dismissed no news of it yet', async () => {
  const till = await withSavedOrder();
  const { desk, device, restaurant, tab } = till;
  // Each round loses one dish from the same order: the tap happens offline, the lease lapses, and
  // the bar claims the tab before this till is back. The lapse at the end of the round lets the
  // next one open the order again. After the second round the news of the Burrata must still be
  // there beside that of the olives.
  for (const dish of ['Burrata', 'Marinated olives']) {
    await till.openHandedDraft(desk, tab);
    await till.whenEditable();
    device.online.set(false);
    await till.tap(dish);
    device.setAppState('background');
    await till.lapseLease();
    await restaurant.anotherDevice('bar').rpc('claim_pos_tab_edit', { p_tab_id: tab.id });
    device.online.set(true);
    device.setAppState('active');
    await vi.waitUntil(() => desk.state.get().lease.state === 'locked', 15_000);
    await till.createOrder(desk, 'to_go');
    await vi.waitFor(() => expect(till.told()).toContain(`1x ${dish} could not be saved`));
    await till.lapseLease();
  }
  expect(till.told()).toContain('1x Burrata could not be saved');
});

// The hours are not waited for. The offset handed to `datedAnswers` is in milliseconds, so 5
// becomes 18,000,000, and the tab is read once through the wrapped fetch before the unlock. The
// stored total must still be 850 while the till is stopped, and 850 + 400 = 1250 once it is
// unlocked, however late that is.
it.each([0, 5])('saves after an unlock %s hours later what a lock left unsaved', async (hours) => {
  const { device, tab, stop, unlockAgain, getPosTab, expectSaved } = await cutOffWithOlives();
  stop();
  await expectSaved(850);
  device.online.set(true);
  device.fetch = datedAnswers(device.fetch, () => hours * 60 * 60_000);
  await getPosTab(tab.id);
  await unlockAgain();
  await expectSaved(1250);
});

it.each(['arrived unanswered', 'was only just sent'])(
  'calls no dish unsaved whose save %s, however soon one lock follows another',
  async (save) => {
    const { device, tap, desk, stop, unlockAgain, queueTabEditRequest, told } = await withSavedOrder();
    const isUnanswered = save === 'arrived unanswered';
    if (isUnanswered) device.answersToLose.push('save_pos_tab_draft');
    await tap('Marinated olives');
    if (isUnanswered) await expect(desk.flushTabDraft()).rejects.toThrow();
    // In the case that was only just sent, this stop follows the tap with no wait, so the save may
    // still be under way. The second stop below comes soon after the first unlock, to check that
    // two locks in a row do not turn one unsettled save into a false notice.
    stop();
    const unlocked = await unlockAgain();
    if (isUnanswered) await unlocked.whenEditable();
    unlocked.stop();
    await queueTabEditRequest(async () => undefined);
    await unlockAgain();
    expect(told()).not.toContain(NOT_SAVED);
  },
);

it('does the same for first lines whose tab came after the lock', async () => {
  const { tap, stop, unlockAgain, expectSaved } = await atTheCounter();
  // The tap is not awaited, because the stop has to come while the tab for this first line is
  // still being opened. Waiting for it afterwards makes sure that the tab exists before the
  // unlock, which must then save the 850.
  const opened = tap('Calamari');
  stop();
  await opened;
  await unlockAgain();
  await expectSaved(850);
});

// The wording of `network` steers the test: its start decides between a lost answer and no
// connection, and phrases further on decide how the stored data is altered. In the last row the
// bar adds 900 while the app is dead, so the total is 850 + 900 = 1750 and the olives are named
// instead of being saved.
it.each([
  { network: 'was down', totals: [1250], isNamed: false },
  { network: 'was down, with an update that gives orders a new field', totals: [1250], isNamed: false },
  { network: 'was down, with an update that writes drafts in another way', totals: [1250], isNamed: false },
  { network: 'was down, with a damaged list of drafts', totals: [1250], isNamed: false },
  { network: 'lost the answer to a save', totals: [1250], isNamed: false },
  { network: 'was down and another device has changed the order', totals: [1750], isNamed: true },
])('has them after the app was killed while the network $network', async ({ network, totals, isNamed }) => {
  const { device, restaurant, tap, addAtTheBar, expectSaved } = await withSavedOrder();
  if (network.startsWith('lost')) device.answersToLose.push('save_pos_tab_draft');
  else device.online.set(false);
  await tap('Marinated olives');
  // A lost answer can be waited for, since the list empties once a request has used it up. Offline
  // there is no such sign, so the test gives the app 100 ms to store the change before it is
  // killed.
  await (network.startsWith('lost')
    ? vi.waitUntil(() => device.answersToLose.length === 0, 5_000)
    : pause(100));
  device.kill();
  if (isNamed) await addAtTheBar({ andLeave: true });
  // Alters what the dead app left in storage, before the next one reads it. Taking out
  // `promotionCode` imitates an order stored before that field existed, the second replacement
  // makes a nested part null, and the third puts a null at the head of the list of drafts. The
  // pattern looks for backslashes before the quotes because the order is stored as JSON text
  // inside other JSON. The olives must survive each of these.
  for (const [key, value] of device.keyValue) {
    if (network.includes('new field')) device.keyValue.set(key, value.replaceAll('"promotionCode":"",', ''));
    if (network.includes('another way'))
      device.keyValue.set(key, value.replace(/{\\"campaignState\\":{.*?}}/, 'null'));
    if (network.includes('damaged')) device.keyValue.set(key, value.replace('"drafts":[', '"drafts":[null,'));
  }
  device.online.set(true);

  const { whenEditable, noticeStore } = await openDesk(device, restaurant);
  await whenEditable();
  await expectSaved(...totals);
  expect(JSON.stringify(noticeStore.get()).includes(NOT_SAVED)).toBe(isNamed);
  // Polls because the stored record is marked as saved some time after the server has the total.
  await expect.poll(() => [...device.keyValue.values()].join()).toContain('"isSaved":true');
});

it.each(['a new order', 'another ticket'])(
  'saves them first when staff open %s right after the restart',
  async (next) => {
    const { desk, device, restaurant, tab, tap, createOrder, whenEditable, expectSaved } =
      await withSavedOrder();
    await createOrder(desk, 'to_go');
    await whenEditable();
    device.online.set(false);
    await tap('Marinated olives');
    await pause(100);
    device.kill();
    device.online.set(true);

    const app = await openDesk(device, restaurant);
    const opened =
      next === 'a new order' ? app.createOrder(app.desk, 'to_go') : app.openHandedDraft(app.desk, tab);
    // The dish is tapped while the order is still opening, and must go on that one and not on the
    // order brought back from before the restart. With a new order that gives 850, 400 and 900.
    // With the first ticket the Burrata joins its Calamari, 850 + 900 = 1750, and the olives
    // remain alone on the second order at 400.
    await Promise.all([opened, app.tap('Burrata')]);
    await app.whenEditable();
    await app.desk.flushTabDraft();
    if (next === 'a new order') await expectSaved(850, 400, 900);
    else await expectSaved(1750, 400);
    expect(app.noticeStore.get()).toEqual([]);
  },
);

it.each(['at once', 'after a lock'])('saves first lines before a ticket that staff open %s', async (when) => {
  const { desk, tab, tap, stop, unlockAgain, openHandedDraft, expectSaved, told } = await withSavedOrder();
  // With the order cleared, the Burrata belongs to a fresh order which is still being opened when
  // staff go to the saved ticket. It must be stored there as 900, leaving the ticket at 850, and
  // no notice may appear.
  desk.clearOrder();
  void tap('Burrata');
  if (when === 'after a lock') {
    stop();
    await unlockAgain();
  }
  await openHandedDraft(desk, tab);
  await expectSaved(850, 900);
  expect(told().trim()).toBe('');
});

it.each([
  { missing: 'tab', request: 'open_pos_order_tab' },
  { missing: 'lease', request: 'claim_pos_tab_edit' },
])('saves a first line that had no $missing yet when the app was killed', async ({ request }) => {
  const { device, restaurant, tap, expectSaved } = await atTheCounter();
  const passOn = device.fetch;
  const asked = deferred();
  // The chosen request gets no answer at all, so the app is killed while it still lacks the tab or
  // the lease. `asked` tells the test that this point has been reached. The normal fetch is put
  // back after the kill, so that the next app can finish the work.
  device.fetch = (url, init) => {
    if (!url.includes(request)) return passOn(url, init);
    asked.resolve();
    return new Promise(() => {});
  };
  void tap('Calamari');
  await asked.promise;
  await pause(100);
  device.kill();
  device.fetch = passOn;
  await openDesk(device, restaurant);
  await expectSaved(850);
});

// The rows follow from whether the fire reached the server. If it did, the order is in the kitchen
// at 850 and the Burrata goes on a new one at 900. If it did not, the Burrata joins the order that
// is still open, 850 + 900 = 1750. For an order seated at a table no new order is made, so the
// dish is named in a notice instead.
it.each([
  { way: 'killed', arrives: true, totals: [850, 900], isNamed: false },
  { way: 'killed', arrives: true, table: 'T4', totals: [850], isNamed: true },
  { way: 'killed', arrives: false, totals: [1750], isNamed: false },
  { way: 'locked', arrives: true, totals: [850, 900], isNamed: false },
  { way: 'locked', arrives: true, isLate: true, totals: [850, 900], isNamed: false },
  { way: 'locked', arrives: true, table: 'T4', totals: [850], isNamed: true },
])('a dish tapped before the till is $way during a fire comes back (fired: $arrives)', async (row) => {
  const { desk, device, restaurant, tap, fireTicket, stop, expectSaved, ...till } = await withSavedOrder();
  if (row.table) await till.seatAt(row.table);
  const passOn = device.fetch;
  const sent = deferred();
  const answered = deferred();
  // The request is passed on first and its answer withheld afterwards, so the server can already
  // have fired the order while the till is still waiting. `sent` resolves between these two steps
  // and marks the moment to interrupt the till.
  device.fetch = async (url, init) => {
    const isFire = url.includes('schedule_pos_ticket_fire');
    const answer = isFire && !row.arrives ? Response.error() : await passOn(url, init);
    if (isFire) sent.resolve();
    if (isFire) await answered.promise;
    return answer;
  };
  void fireTicket(desk, NOW);
  void tap('Burrata');
  await sent.promise;
  await pause(100);
  if (row.way === 'killed') device.kill();
  else stop();
  if (!row.isLate) answered.resolve();
  await pause(20);
  // Not awaited here, because in the late case the answer must come after the unlock has begun. In
  // the other cases `answered` is already resolved, and resolving it again below has no effect.
  const back =
    row.way === 'killed'
      ? openDesk(device, restaurant)
      : till.unlockAgain().then((unlocked) => ({ ...till, ...unlocked }));
  answered.resolve();
  const next = await back;
  await next.whenEditable();
  await expectSaved(...row.totals);
  expect(next.desk.state.get().order.tab?.fulfillmentType).not.toBe('dine_in');
  const told = next.noticeStore.get().filter((notice) => JSON.stringify(notice).includes('Burrata'));
  expect(told).toHaveLength(row.isNamed ? 1 : 0);
});

it('a dish tapped after a restart, for an order that turns out to be in the kitchen, goes on a new one', async () => {
  const { desk, device, tap, createOrder, whenEditable, fireTicket, stop, unlockAgain, told, expectSaved } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await tap('Burrata');
  await whenEditable();
  // The fire goes through but its answer is lost, so the till does not know that the order with
  // the Burrata is in the kitchen. The olives are then tapped during the unlock, before this can
  // have been cleared up. They must end up on a third order: 850 for the saved one, 900 for the
  // fired one and 400 for the new one.
  device.answersToLose.push('schedule_pos_ticket_fire');
  await fireTicket(desk, NOW);
  stop();
  await pause(100);
  desk.update({ interruption: { by: 'power cut', at: 0 } });
  await Promise.all([unlockAgain(), tap('Marinated olives')]);
  expect(told()).not.toContain('Marinated olives');
  await whenEditable();
  await desk.flushTabDraft();
  await expectSaved(850, 900, 400);
});

// A killed app cannot receive the tab it asked for, so the new order stays empty at 0 and staff
// are told. A locked one still gets its answer, so the Burrata is saved on the new order at 900. A
// ticket that was being opened is given up in both cases: its total stays 850, the second order
// stays at 0, and the notice names the ticket.
it.each([
  { way: 'killed', next: 'a new order', told: ['The new order did not open.'], totals: [850, 0] },
  { way: 'locked', next: 'a new order', told: [], totals: [850, 900] },
  { way: 'killed', next: 'another ticket', told: ['Takeaway #1 did not open.'], totals: [850, 0] },
  { way: 'locked', next: 'another ticket', told: ['Takeaway #1 did not open.'], totals: [850, 0] },
])('a dish for $next that was still opening when the till was $way', async ({ way, next, told, totals }) => {
  const till = await withSavedOrder();
  const { desk, device, restaurant, tab, tap, stop, createOrder, whenEditable, openHandedDraft } = till;
  if (next === 'another ticket') {
    await createOrder(desk, 'to_go');
    await whenEditable();
  }
  const passOn = device.fetch;
  const answered = deferred();
  device.fetch = async (url, init) => {
    const answer = await passOn(url, init);
    if (/open_pos_order_tab|get_open_pos_tabs/.test(url)) await answered.promise;
    return answer;
  };
  const opening = next === 'a new order' ? createOrder(desk, 'to_go') : openHandedDraft(desk, tab);
  // A killed app no longer gets its answer.
  opening.catch(() => undefined);
  void tap('Burrata');
  await pause(100);
  if (way === 'killed') device.kill();
  else stop();
  // Requests from here on go straight through, while those already sent still wait for `answered`.
  // That lets the till come back before the old answer arrives.
  device.fetch = passOn;
  const back = way === 'killed' ? openDesk(device, restaurant) : till.unlockAgain();
  answered.resolve();
  const { noticeStore } = { ...till, ...(await back) };
  await till.expectSaved(...totals);
  expect(noticeStore.get().map(({ message }) => message)).toEqual(told);
});

it('a ticket that is opened again after a lock stays on its way when the first try fails only then', async () => {
  const { desk, device, tab, tap, stop, startDesk, createOrder, whenEditable, openHandedDraft } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  const sent = deferred();
  const lost = deferred();
  const passOn = device.fetch;
  device.fetch = async (url, init) => {
    if (!url.includes('save_pos_tab_draft')) return passOn(url, init);
    sent.resolve();
    return lost.promise.then(() => Response.error());
  };
  await tap('Burrata');
  const opening = openHandedDraft(desk, tab);
  await sent.promise;
  // The first try hangs on its save while the desk is stopped, started again and told to expect
  // the same ticket. When that save then fails, the old try must not clear `comingOrder`, which by
  // now belongs to the second one.
  stop();
  onTestFinished(startDesk(desk));
  desk.awaitHandedOrder('Takeaway #1');
  lost.resolve();
  await opening;
  expect(desk.state.get()).toMatchObject({ comingOrder: { title: 'Takeaway #1' } });
});

it('a ticket that staff choose while the last order is still being asked about is the next to open', async () => {
  const { desk, device, tab, stop, startDesk, fireTicket, createOrder } = await withSavedOrder();
  const { openDraft } = await import('@/app/session/data/handOffs');
  // This is the imported function, which takes the desk and returns its clean-up. Inside this test
  // it hides the helper of the same name further down, which also waits for loading to end.
  const { receiveOrders } = await import('./incomingOrders');
  device.answersToLose.push('schedule_pos_ticket_fire');
  await fireTicket(desk, NOW);
  stop();
  const passOn = device.fetch;
  // The question about the last order stays unanswered for the rest of the test. The chosen ticket
  // must count as the next to open all the same, which shows in `createOrder` being refused.
  device.fetch = (url, init) => (url.includes('/tabs?') ? new Promise(() => {}) : passOn(url, init));
  onTestFinished(startDesk(desk));
  onTestFinished(receiveOrders(desk));
  desk.update({ loading: false });
  openDraft(tab);
  await expect(createOrder(desk, 'to_go')).rejects.toThrow('Wait for the current tab');
});

/** Takes what other screens hand over, as the order screen does. */
async function receiveOrders({ desk, restaurant }: Till) {
  // The pending links have to be ready before the desk starts to receive orders, and the helper
  // returns once the desk has finished loading. The clean-ups are registered with the running
  // test, so this can be called only from inside one.
  const incoming = await import('./incomingOrders');
  const { pendingLinks, watchPendingLinks } = await import('@/payments/data/links/pendingLinks');
  onTestFinished(watchPendingLinks(restaurant.restaurantId));
  await vi.waitUntil(() => pendingLinks.get().ready);
  onTestFinished(incoming.receiveOrders(desk));
  await vi.waitUntil(() => !desk.state.get().loading, 15_000);
}

it('a ticket that staff chose elsewhere is not replaced by the order from before a lock', async () => {
  const till = await withSavedOrder();
  const { desk, tab, stop, startDesk, createOrder, whenEditable } = till;
  const { openDraft } = await import('@/app/session/data/handOffs');
  await createOrder(desk, 'to_go');
  await whenEditable();
  stop();
  // The ticket is chosen while the desk is stopped, so two orders compete at the start: this one
  // and the order that was open before the lock. The one that staff chose must win.
  openDraft(tab);
  onTestFinished(startDesk(desk));
  await receiveOrders(till);
  expect(desk.state.get().order.tab?.id).toBe(tab.id);
});

it.each([
  { ending: 'opens', lines: ['Soup', 'Burrata'], told: '' },
  { ending: 'opens', isUnlocked: true, lines: ['Soup', 'Burrata'], told: '' },
  { ending: 'fails', lines: ['Calamari'], told: 'Burrata was not added The new ticket at T2 did not open.' },
])(
  'a dish that is tapped while a new ticket $ending is not for the last order (unlocked: $isUnlocked)',
  async (each) => {
    const till = await withSavedOrder();
    const { desk, device, tap } = till;
    const { openNewDraft } = await import('@/app/session/data/handOffs');
    // The two paths differ in when the order screen begins to receive: before the new ticket is
    // announced, or after an unlock and after the announcement. In both, the Burrata is tapped
    // while the ticket's tab is still unknown.
    if (each.isUnlocked) {
      till.stop();
      onTestFinished(till.startDesk(desk));
    } else await receiveOrders(till);
    const { id } = await openSampleTab(till.restaurant, device.register);
    const answer = deferred<Tab>();
    const opening = openNewDraft('The new ticket at T2', answer.promise, () => false);
    if (each.isUnlocked) await receiveOrders(till);
    const added = tap('Burrata');
    if (each.ending === 'opens') answer.resolve(await till.getPosTab(id));
    else answer.reject(new Error('Connection unavailable'));
    await Promise.all([opening.catch(() => undefined), added]);
    expect(desk.state.get().order.lines.map(({ title }) => title)).toEqual(each.lines);
    expect(till.told()).toContain(each.told);
    await tap('Marinated olives');
    // After a success the olives join the Soup and the Burrata, which makes 3 lines. After a
    // failure they are refused like the Burrata, and the last order keeps its single Calamari.
    expect(desk.state.get().order.lines).toHaveLength(each.told ? 1 : 3);
  },
);

it.each(['opens', 'fails'])(
  'a dish for a new ticket that has failed is not for the ticket that was still opening, which then %s',
  async (outcome) => {
    const till = await withSavedOrder();
    const { desk, device, tap } = till;
    const { openDraft, openNewDraft } = await import('@/app/session/data/handOffs');
    await receiveOrders(till);
    const { id } = await openSampleTab(till.restaurant, device.register);
    const chosen = await till.getPosTab(id);
    const { promise: held, resolve: release } = deferred();
    const passOn = device.fetch;
    // Holds back the claim on the chosen ticket, so that it is still opening when the later new
    // ticket fails. Whichever way the claim then ends, the next dish must be refused in the name
    // of the new ticket, since that was what staff asked for last.
    device.fetch = async (url, init) => {
      if (!url.includes('claim_pos')) return passOn(url, init);
      await held;
      return outcome === 'fails' ? Response.error() : passOn(url, init);
    };
    openDraft(chosen);
    const failure = Promise.reject(new Error('Connection unavailable'));
    await expect(openNewDraft('The new ticket at T2', failure, () => false)).rejects.toThrow();
    release();
    await vi.waitUntil(() => desk.state.get().comingOrder === null, 15_000);
    expect(desk.state.get().order.tab?.id === id).toBe(outcome === 'opens');
    await tap('Burrata');
    expect(till.told()).toContain('Burrata was not added The new ticket at T2 did not open.');
  },
);

it('a new ticket that opens once staff have gone on elsewhere takes no dish until they have read so', async () => {
  const till = await withSavedOrder();
  const { openNewDraft } = await import('@/app/session/data/handOffs');
  const { showScreen } = await import('@/app/session/data/navigation');
  await receiveOrders(till);
  const { id } = await openSampleTab(till.restaurant, till.device.register);
  // Staff leave the order screen before the ticket is ready. It still opens on the desk, but the
  // first dish is refused with the news of that. Setting `astray` to null stands for staff having
  // read it, after which the same dish is accepted.
  showScreen('restaurant-floor');
  await openNewDraft('The new ticket at T2', till.getPosTab(id), () => false);
  await vi.waitUntil(() => till.desk.state.get().order.tab?.id === id, 15_000);
  await till.whenEditable();
  await till.tap('Burrata');
  expect(till.told()).toMatch(/Burrata was not added .* has opened meanwhile/);
  till.desk.update({ astray: null });
  await till.tap('Burrata');
  expect(till.desk.state.get().order.lines.map(({ title }) => title)).toContain('Burrata');
});

it('staff hear of a new ticket that failed before the order screen came up', async () => {
  const till = await withSavedOrder();
  const { openNewDraft } = await import('@/app/session/data/handOffs');
  // The failure comes while the desk is stopped, so it has to be kept until the desk runs again
  // and the order screen receives orders.
  till.stop();
  const failure = Promise.reject(new Error('Connection unavailable'));
  await expect(openNewDraft('The new ticket at T2', failure, () => false)).rejects.toThrow();
  onTestFinished(till.startDesk(till.desk));
  await receiveOrders(till);
  await till.tap('Burrata');
  expect(till.told()).toContain('Burrata was not added The new ticket at T2 did not open.');
});

/**
 * The keys are the values of `during` in the table below. Paying later needs an open checkout
 * first, and the timed fire is set so far ahead that the order is still open when the test ends.
 */
const SENDS: Record<string, (till: Till) => Promise<void>> = {
  fire: ({ desk, fireTicket }) => fireTicket(desk, NOW),
  'timed fire': ({ desk, fireTicket }) => fireTicket(desk, { ...NOW, scheduledFor: '2999-01-01T00:00:00Z' }),
  'pay later': ({ desk, openCheckout, payLater }) => openCheckout(desk).then(() => payLater(desk)),
  'change of type': ({ desk, convertOrder }) => convertOrder(desk, 'dine_in'),
};
const WENT_THROUGH = ['Order went through'];

const OPEN = { fulfillmentType: 'to_go' };

// A till that was killed learns the outcome by asking about the order, so a fire that arrived is
// reported as 'Order went through'. A locked one can still receive the answer itself and says
// 'Ticket fired', unless that answer is lost, in which case it has to ask as well. If the request
// did not arrive, the order stays open, and only the locked till tells staff that the ticket was
// not confirmed.
it.each([
  { way: 'killed', during: 'fire', titles: WENT_THROUGH, tab: null },
  { way: 'killed', during: 'fire', isKilledAgain: true, titles: WENT_THROUGH, tab: null },
  { way: 'killed after an unlock', during: 'fire', titles: WENT_THROUGH, tab: null },
  { way: 'killed', during: 'fire', isLost: true, titles: [], tab: OPEN },
  { way: 'killed', during: 'timed fire', titles: [], tab: OPEN },
  { way: 'killed', during: 'pay later', titles: [], tab: null },
  { way: 'killed', during: 'change of type', titles: [], tab: { fulfillmentType: 'dine_in' } },
  { way: 'locked', during: 'fire', titles: ['Ticket fired'], tab: null },
  { way: 'locked', during: 'fire', isUnanswered: true, titles: WENT_THROUGH, tab: null },
  { way: 'locked', during: 'fire', isLost: true, titles: ['Ticket not confirmed'], tab: OPEN },
])('a till that is $way during a $during says $titles afterwards', async (row) => {
  const till = await withSavedOrder();
  const { device } = till;
  const passOn = device.fetch;
  const sent = deferred();
  const arrived = deferred();
  const answered = deferred();
  device.fetch = async (url, init) => {
    if (!/schedule_pos_ticket_fire|submit_pos_pay_later|change_pos_tab/.test(url)) return passOn(url, init);
    // The signal is dropped so that stopping or killing the till cannot cancel a request that is
    // meant to have arrived. `sent` marks its departure, `arrived` the server's answer, and
    // `answered` lets the till have that answer.
    const reaching = row.isLost ? Response.error() : passOn(url, { ...init, signal: null });
    sent.resolve();
    const answer = await reaching;
    arrived.resolve();
    await answered.promise;
    return row.isUnanswered ? Response.error() : answer;
  };
  const done = SENDS[row.during]!(till).catch(() => undefined);
  await sent.promise;
  const isKilled = row.way.startsWith('killed');
  if (row.way !== 'killed') till.stop();
  if (row.way === 'locked') till.patchSession({ activeStaff: null });
  if (row.way === 'killed after an unlock') {
    void till.unlockAgain();
    // Its new lease brings the order back as it is stored.
    await till.whenEditable();
    await pause(100);
  }
  if (isKilled) device.kill();
  // The next app must not start before the server has dealt with the request, or it could find the
  // order as it was before. A killed app's own call is not awaited, as it may not settle.
  await arrived.promise;
  answered.resolve();
  if (!isKilled) await done;
  if (row.isKilledAgain) {
    // While the app that has come up still asks about the order.
    const asked = deferred();
    // Leaves the new app's question about this order unanswered and kills that app too. The third
    // app must still report the outcome, so the note of the unsettled order may not be dropped
    // before the question has been answered.
    device.fetch = (url, init) => {
      if (!url.includes(`/tabs?select=*&id=eq.${till.tab.id}`)) return passOn(url, init);
      asked.resolve();
      return new Promise(() => {});
    };
    void openDesk(device, till.restaurant);
    await asked.promise;
    await pause(100);
    device.kill();
    device.fetch = passOn;
  }
  const next = isKilled
    ? await openDesk(device, till.restaurant)
    : { ...till, ...(await till.unlockAgain()) };
  await vi.waitFor(() => {
    expect(next.noticeStore.get().map(({ title }) => title)).toEqual(row.titles);
    const { tab } = next.desk.state.get().order;
    expect(tab && { fulfillmentType: tab.fulfillmentType }).toEqual(row.tab);
  });
});

it('names them instead when another device has changed the order meanwhile', async () => {
  const { device, stop, addAtTheBar, unlockAgain, told, expectSaved } = await cutOffWithOlives();
  stop();
  await addAtTheBar({ andLeave: true });
  device.online.set(true);
  await (await unlockAgain()).whenEditable();
  expect(told()).toContain(NOT_SAVED);
  await expectSaved(1750);
});

// The order is saved with 2 Calamari, and this till then makes them 3 or 1. From 2 to 3 one dish
// could not be saved, and from 2 to 1 one could not be taken off. The notice is expected even
// where the bar chose the same number, since equal counts do not show that both meant the same
// dish. If this till's save had arrived, nothing is told, whatever the bar did later.
it.each([
  { way: 'cut off', calamari: 3, told: '1x Calamari could not be saved on' },
  { way: 'cut off', calamari: 1, told: '1x Calamari could not be taken off' },
  { way: 'cut off', calamari: 3, atTheBar: 0, told: '1x Calamari could not be saved on' },
  { way: 'locked', calamari: 3, told: '1x Calamari could not be saved on' },
  { way: 'killed', calamari: 3, told: '1x Calamari could not be saved on' },
  { way: 'killed', calamari: 1, told: '1x Calamari could not be taken off' },
  { way: 'killed after its save had arrived', calamari: 3, told: null },
  { way: 'killed after its save had arrived', calamari: 3, atTheBar: 5, told: null },
])(
  'tells its own $calamari Calamari from those that another device made of 2 (this one was $way)',
  async ({ way, calamari, told, atTheBar = told ? calamari : undefined }) => {
    const till = await withSavedOrder();
    const { desk, device, restaurant, tab, stop, tap, setTabItemQuantity, addAtTheBar } = till;
    await tap('Calamari');
    await desk.flushTabDraft();
    if (told) device.online.set(false);
    else device.answersToLose.push('save_pos_tab_draft');
    setTabItemQuantity(desk, desk.state.get().order.lines[0]!.id, calamari);
    await expect(desk.flushTabDraft()).rejects.toThrow();
    await pause(100);
    if (way === 'cut off') device.setAppState('background');
    else if (way === 'locked') stop();
    else device.kill();
    await addAtTheBar({ andLeave: true, calamari: atTheBar });
    device.online.set(true);

    let next: Pick<Till, 'desk' | 'whenEditable' | 'noticeStore'> = till;
    if (way === 'cut off') {
      device.setAppState('active');
      // The bar has left the order here, so the lease is 'lost' and not 'locked', and the ticket
      // can be opened again.
      await vi.waitUntil(() => desk.state.get().lease.state === 'lost', 15_000);
      await till.openHandedDraft(desk, tab);
    } else if (way === 'locked') next = { ...till, ...(await till.unlockAgain()) };
    else next = await openDesk(device, restaurant);
    await next.whenEditable();
    expect(next.desk.state.get().order.lines[0]?.quantity ?? 0).toBe(atTheBar ?? calamari);
    const notices = next.noticeStore.get().filter(({ title }) => title === 'Items not saved');
    expect(notices.map(({ message }) => message)).toEqual(
      told
        ? [
            `${told} Takeaway #1. Another device has changed the quantity too. Check the order and put it right.`,
          ]
        : [],
    );
  },
);

it('takes off again what another device added, though the order is then as this one saved it last', async () => {
  const { desk, leaveUntilLeaseLapses, addAtTheBar, removeTabItem, expectSaved } = await withSavedOrder();
  await leaveUntilLeaseLapses();
  await addAtTheBar({ andLeave: true });
  // Campaigns are held as not ready until the bar's dish has been taken off again. The order is
  // then back at 850, exactly what this till saved last, while the server holds 1750. A comparison
  // with the till's own last save would find nothing to do and leave the bar's dish on.
  desk.update({ isActive: true, campaignsReady: false });
  await vi.waitUntil(() => desk.state.get().order.lines.length === 2, 15_000);
  removeTabItem(desk, desk.state.get().order.lines[1]!.id);
  desk.update({ campaignsReady: true });
  await expectSaved(850);
});

// The bar adds 900 in both rows. Without the olives the order left behind comes to 850 + 900 =
// 1750, and with them to 850 + 400 + 900 = 2150. The second total is the new order, still empty.
// The olives may be named only in the first row.
it.each([
  { hasArrived: false, totals: [1750, 0] },
  { hasArrived: true, totals: [2150, 0] },
])(
  'opens a new order after its lease was taken, and names what is left behind (saved: $hasArrived)',
  async ({ hasArrived, totals }) => {
    const till = await cutOffWithOlives({ hasArrived });
    await leaveItToTheBar(till);
    await till.expectSaved(...totals);
    await vi.waitFor(() => expect(till.told().includes(NOT_SAVED)).toBe(!hasArrived));
  },
);

it.each([
  { dish: '1x Calamari', save: 'answered' },
  { dish: '1x Marinated olives', save: 'unanswered' },
])(
  'says when a dish taken off offline is still on the order that another device has (its save was $save)',
  async ({ dish, save }) => {
    const till = await (save === 'answered' ? withSavedOrder() : cutOffWithOlives({ hasArrived: true }));
    const { desk, device, removeTabItem, told } = till;
    device.online.set(false);
    // Takes the last line: the Calamari on the plain saved order, or the olives where their save
    // arrived unanswered. The removal happens offline, so the dish is still on the order that the
    // bar takes over.
    removeTabItem(desk, desk.state.get().order.lines.at(-1)!.id);
    await leaveItToTheBar(till);
    await vi.waitFor(() => expect(told()).toContain(`${dish} could not be taken off Takeaway #1`));
  },
);

it.each([
  { put: 'service charge', told: 'The service charge of Takeaway #1 could not be changed.' },
  { put: 'delivery fee', told: 'The delivery fee of Delivery #1 · Ada could not be changed.' },
  { put: 'quantity', told: '1x Calamari could not be taken off Takeaway #1.' },
  { put: 'rush mark', told: 'The changes to 2x Calamari on Takeaway #1 could not be saved.' },
])('says when a $put that staff put back is still as an unanswered save left it', async ({ put, told }) => {
  const till = await withSavedOrder();
  const { desk, device, tap, editOrder, setTabItemQuantity, toggleTabItemExpedite } = till;
  await tap('Calamari');
  await desk.flushTabDraft();
  if (put === 'delivery fee') await till.convertOrder(desk, 'delivery', DELIVERY);
  const lineId = desk.state.get().order.lines[0]!.id;
  // The first call makes a change whose save arrives unanswered, and the second undoes it offline.
  // The till then shows what it last knew to be saved, while the server has the change: for the
  // quantity, 2 became 3 there and is 2 again here, so one Calamari could not be taken off. The
  // rush mark ignores `isBack` because toggling twice puts it back.
  function set(isBack: boolean) {
    if (put === 'service charge') editOrder(desk, { serviceChargeRemoved: !isBack });
    else if (put === 'delivery fee') editOrder(desk, { deliveryFeeRemoved: !isBack });
    else if (put === 'quantity') setTabItemQuantity(desk, lineId, isBack ? 2 : 3);
    else toggleTabItemExpedite(desk, lineId);
  }
  device.answersToLose.push('save_pos_tab_draft');
  set(false);
  await expect(desk.flushTabDraft()).rejects.toThrow();
  device.online.set(false);
  set(true);
  await leaveItToTheBar(till);
  await vi.waitFor(() => expect(till.told()).toContain(told));
});

// Each change is undone before a save, so nothing is left to lose when the draft is retired and
// the order cleared. Calamari is the first line, which puts the olives at index 1.
it('says nothing of a dish or a waived charge that staff took back before it was saved', async () => {
  const { desk, tab, tap, editOrder, removeTabItem, retireTabDraft, noticeStore } = await withSavedOrder();
  editOrder(desk, { serviceChargeRemoved: true });
  editOrder(desk, { serviceChargeRemoved: false });
  await tap('Marinated olives');
  removeTabItem(desk, desk.state.get().order.lines[1]!.id);
  // As a payment does.
  retireTabDraft(tab.id);
  desk.clearOrder();
  expect(noticeStore.get()).toEqual([]);
});

it('says so of a note that was taken off, a discount that was given and a fee that was waived, too', async () => {
  const till = await withSavedOrder();
  const { desk, device, convertOrder, editOrder, told } = till;
  await convertOrder(desk, 'delivery', DELIVERY);
  // The note is saved first, so that emptying it offline is a change of its own. The discount of
  // 85 is a tenth of the 850. The three changes must be told in one sentence, in the order in
  // which the message lists them.
  editOrder(desk, { note: 'No lemon' });
  await desk.flushTabDraft();
  device.online.set(false);
  const discount = { mode: 'percent', value: 1000, amountMinor: 85, excludeModifiers: false } as const;
  editOrder(desk, { note: '', discount, deliveryFeeRemoved: true });
  await leaveItToTheBar(till);
  const problem = 'The note and discount and delivery fee of Delivery #1 · Ada could not be changed.';
  await vi.waitFor(() => expect(told()).toContain(problem));
});

it('keeps a dish that is added after a failed renewal', async () => {
  const { desk, device, tap, expectSaved } = await withSavedOrder();
  // The claim sent on waking loses its answer, which puts the lease into 'error'. A dish tapped in
  // that state must still be saved, giving 850 + 900 = 1750.
  device.answersToLose.push('claim_pos_tab_edit');
  device.setAppState('background');
  device.setAppState('active');
  await vi.waitUntil(() => desk.state.get().lease.state === 'error');
  await tap('Burrata');
  await expectSaved(1750);
});

it.each([
  { opens: true, totals: [1750, 0] },
  { opens: false, totals: [850, 0] },
])(
  'a dish tapped while a ticket opens goes on it, or on no other (opens: $opens)',
  async ({ opens, totals }) => {
    const { desk, device, tab, tap, createOrder, whenEditable, openHandedDraft, told, expectSaved } =
      await withSavedOrder();
    await createOrder(desk, 'to_go');
    await whenEditable();
    if (!opens) device.answersToLose.push('get_open_pos_tabs');
    // Both start together, so the dish is tapped while the new order is still on the desk and the
    // ticket is on its way. If the ticket opens, it gets the Burrata and reaches 1750. If not, the
    // dish goes on neither order, both totals stay as they were, and staff are told.
    await Promise.all([openHandedDraft(desk, tab), tap('Burrata')]);
    await whenEditable();
    await desk.flushTabDraft();
    await expectSaved(...totals);
    expect(told().includes('Burrata was not added')).toBe(!opens);
  },
);

it('refuses dishes after a ticket failed to open, until another is opened or staff go on without it', async () => {
  const { desk, device, tab, tap, createOrder, whenEditable, openHandedDraft, told, expectSaved } =
    await withSavedOrder();
  // A failed opening does not reject here, unlike `createOrder`, so the calls below need no catch.
  // The refusal must then last until one of three things lifts it: opening the ticket after all,
  // beginning a new order, or dismissing the error in the panel. The last of these lets the
  // Calamari join the olives on the new order, 400 + 850 = 1250.
  const missTicket = () => {
    device.answersToLose.push('get_open_pos_tabs');
    return openHandedDraft(desk, tab);
  };
  desk.clearOrder();
  await missTicket();
  await tap('Burrata');
  expect(told()).toContain('Burrata was not added Takeaway #1 did not open.');
  expect(desk.state.get().order.lines).toEqual([]);

  await openHandedDraft(desk, tab);
  await tap('Burrata');
  await expectSaved(1750);
  desk.clearOrder();
  await missTicket();
  await createOrder(desk, 'to_go');
  await whenEditable();
  await tap('Marinated olives');
  await expectSaved(1750, 400);

  await missTicket();
  await tap('Burrata');
  expect(desk.state.get().order.lines).toHaveLength(1);
  panelActionsOf(desk, createOrderDialogs()).onErrorDismiss();
  await tap('Calamari');
  await expectSaved(1750, 1250);
});

it.each(['before', 'after'])('refuses dishes after a new order failed to open %s an unlock', async (when) => {
  const { desk, device, tap, createOrder, stop, unlockAgain, whenEditable, told } = await withSavedOrder();
  const lost = deferred();
  const passOn = device.fetch;
  device.fetch = (url, init) =>
    url.includes('open_pos_order_tab') ? lost.promise.then(() => Response.error()) : passOn(url, init);
  // The expectation is attached at once, so that the rejection is handled whenever it comes. The
  // failure is let through either before the unlock or after it has begun. In both cases the old
  // order is back on the desk with its one line, and the Burrata must not slip onto it.
  const opening = expect(createOrder(desk, 'to_go')).rejects.toThrow();
  stop();
  if (when === 'before') {
    lost.resolve();
    await opening;
  }
  const unlocked = unlockAgain();
  lost.resolve();
  await unlocked;
  await whenEditable();
  await tap('Burrata');
  expect(told()).toContain('Burrata was not added The new order did not open.');
  expect(desk.state.get().order.lines).toHaveLength(1);
});

it('refuses dishes after a ticket failed to open, though the order before it was voided elsewhere', async () => {
  const { desk, device, tab, tap, createOrder, whenEditable, openHandedDraft, leaveRemovedOrder, told } =
    await withSavedOrder();
  await createOrder(desk, 'to_go');
  await whenEditable();
  device.answersToLose.push('get_open_pos_tabs');
  await openHandedDraft(desk, tab);
  // Leaving the voided order clears the desk but must not clear the refusal, which is about the
  // ticket that staff were trying to open.
  await leaveRemovedOrder(desk);
  await tap('Burrata');
  expect(told()).toContain('Burrata was not added Takeaway #1 did not open.');
});

it('takes back no change that is saved after a lock while the order is being read again', async () => {
  const { desk, device, tap, removeTabItem, stop, unlockAgain, expectSaved } = await withSavedOrder();
  const passOn = device.fetch;
  // Slows a save by 500 ms on the way out and 500 ms on the way back, and hands over the answer to
  // a draft read 1,500 ms after it was fetched. Such an answer can be older than a save that
  // finishes in the meantime.
  device.fetch = async (url, init) => {
    const isSave = url.includes('save_pos_tab_draft');
    if (isSave) await pause(500);
    const answer = await passOn(url, init);
    if (isSave || url.includes('get_pos_tab_draft')) await pause(isSave ? 500 : 1_500);
    return answer;
  };
  // The pauses place the removal, the lock and the unlock around those slow requests, so a late
  // read may still contain the Burrata. It must not bring the dish back: the end is 850 + 400 =
  // 1250, where a returned Burrata would make it 2150.
  await tap('Burrata');
  await pause(300);
  removeTabItem(desk, desk.state.get().order.lines[1]!.id);
  await pause(100);
  stop();
  await pause(300);
  const next = await unlockAgain();
  await pause(300);
  void next.tap('Marinated olives');
  await expectSaved(1250);
});

it('names a dish on other screens, too, that came too late for an order which another till has charged', async () => {
  const { restaurant, device, desk, tab, lapseLease, told } = await cutOffWithOlives();
  // The order screen is not in front, so the news has to come without staff opening the order. The
  // lease must lapse and the payment be completed before this till is online again, so that its
  // olives meet an order that is already charged.
  desk.update({ isActive: false });
  await lapseLease();
  const payment = { p_tab_id: tab.id, p_staff_id: device.register.staffId, p_is_test: false };
  await restaurant.rpc('complete_pos_external_card_payment', payment);
  device.online.set(true);
  await vi.waitFor(() => expect(told()).toContain('1x Marinated olives could not be saved'), 15_000);
});
