// Staff tap faster than the network answers, while they change orders, fire, lock the till or lose its power.
//
// Each dish must end up exactly once on the order that they had before them, or had just chosen, when they tapped it. Or
// they are told once, by its name and with the right order, that it was not added. One that they take off again ends up on
// none, or they are told. What was fired is mentioned once.
import { setTimeout as pause } from 'node:timers/promises';
import { createRestaurant } from '@backend/testing/createRestaurant';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, it, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { configurableItemsOf } from '@/item-config/model/buildConfigurableItems';
import { itemNeedsConfiguration } from '@/item-config/model/configurableItem';
import type { ItemView } from '@/menu/model/menuViews';
import { type Step, strikeRequests, writeSteps } from './deskSteps';

const FIRST_SEED = Number(process.env.SIMULATION_SEED ?? 1);
const SHIFTS = Math.ceil(Number(process.env.SIMULATION_ORDERS ?? 64) / 5);
const SIDE_BY_SIDE = 6;
const PATIENCE_MS = 20_000;
const CHOOSING_MS = 60;
const GLIDE_MS = 20;
const FIRE_NOW = { course: null, rush: false, print: false, scheduledFor: null };
const FIRE_NEWS = /^(Ticket fired|Ticket confirmed|Order went through|Order closed)/;

const loadApp = async () => ({
  ...(await import('@/app/session/data/handOffs')),
  ...(await import('@/app/session/data/sessionStore')),
  ...(await import('@/menu/data/menuSnapshotFetch')),
  ...(await import('@/order/data/desk/deskAtWork')),
  ...(await import('@/order/data/desk/fireAndVoid')),
  ...(await import('@/order/data/desk/incomingOrders')),
  ...(await import('@/order/data/desk/keptOrder')),
  ...(await import('@/order/data/desk/newOrders')),
  ...(await import('@/order/data/desk/orderDesks')),
  ...(await import('@/order/data/desk/orderEdits')),
  ...(await import('@/order/data/desk/orderState')),
  ...(await import('@/order/data/desk/switchingOrders')),
  ...(await import('@/order/model/orderLines')),
  ...(await import('@/order/view/dialogs/orderDialogs')),
  ...(await import('@/payments/data/links/pendingLinks')),
  ...(await import('@/tabs/data/posTabDrafts')),
  ...(await import('@/ui/notices/showNotices')),
});
type App = Awaited<ReturnType<typeof loadApp>>;
type Menu = Awaited<ReturnType<App['fetchMenuSnapshot']>>;

/** An order that staff have before them, or have chosen and will recognise by its tab once it is there. */
type Aim = { tabId: string | null };
type Tap = { title: string; aim: Aim; seen: ReadonlySet<string>; isSending: boolean; isTakenOff?: boolean };

async function setUpTill() {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  /** Everything that staff were told. */
  const told = new Map<string, string>();
  let menu: Menu | undefined;
  let run = 0;

  function unlock(app: App, menu: Menu) {
    const { selectedRestaurant, activeRegister, activeStaff } = app.session.get();
    const at = { restaurant: selectedRestaurant!, register: activeRegister!, staff: activeStaff! };
    const desk = app.orderDeskAt(at);
    const dialogs = app.createOrderDialogs();
    const stops = [app.closeStaleDialogs(desk, dialogs), app.startDesk(desk)];
    desk.update({ isActive: true, menu, campaignsReady: true });
    stops.push(app.receiveOrders(desk));
    const lock = () => stops.forEach((stop) => void stop());
    return { ...app, desk, dialogs, menu, lock, unlock: () => unlock(app, menu) };
  }

  async function start() {
    const own = ++run;
    const app = await device.startUnlocked(loadApp);
    app.noticeStore.subscribe(() => {
      // Here, what was under way in a run goes on after its power cut.
      if (own !== run) return;
      for (const { id, title, message } of app.noticeStore.get())
        told.set(`${own}:${id}`, `${title}: ${message}`);
    });
    app.watchPendingLinks(restaurantId);
    menu ??= await app.fetchMenuSnapshot(restaurantId);
    return unlock(app, menu);
  }
  return { restaurant, device, told, start };
}

type Till = Awaited<ReturnType<Awaited<ReturnType<typeof setUpTill>>['start']>>;

/** What staff do at a till, and what they have in mind. */
function staffAt(till: Till, known: readonly string[]) {
  const taps: Tap[] = [];
  const seen = new Set(known);
  let choice: Aim | null = null;
  /** The last ticket that they chose, in case it does not open. */
  let missed: Aim | null = null;
  let tables = 0;
  const state = () => till.desk.state.get();
  const menuItems = configurableItemsOf(till.menu);
  const hasChoices = (id: string) => {
    const item = menuItems.get(id)!;
    return item.tweakGroups.length > 0 || itemNeedsConfiguration(item);
  };
  // "Espresso" could not be told from "Espresso martini" in what staff read.
  const { items } = till.menu;
  const dishes = items.filter(
    ({ id, title, status }) =>
      status === 'active' && !items.some((other) => other.id !== id && other.title.includes(title)),
  );
  const plain = dishes.filter(({ id }) => !hasChoices(id));
  const configurable = dishes.filter(({ id }) => hasChoices(id));

  /** The next dish that staff ring up, with the order that they mean it for. */
  function nextDish(kind: typeof dishes) {
    // The order panel says that it can no longer be changed.
    if (till.orderStateOf(state()) === 'sealed') return null;
    const { order, loading, busy, unconfirmedTabId, astray } = state();
    if (order.tab) seen.add(order.tab.id);
    const item = kind.shift()!;
    const aim = choice ?? (astray === null ? null : missed) ?? { tabId: order.tab?.id ?? null };
    // Or after a restart it asks what became of the order. The dish may then be for the next one.
    const isSending = busy || (loading && unconfirmedTabId !== null);
    const card = { ...item, priceMinor: item.price_cents } as unknown as ItemView;
    return { card, tap: { title: item.title, aim, seen: new Set(seen), isSending } };
  }

  /** By now staff have read that the order which they had chosen did not open. The panel says so once another is up. */
  function readOn() {
    const { astray, comingOrder } = state();
    if (astray !== null && comingOrder === null) till.desk.update({ astray: null });
  }

  return {
    taps,
    tabInMind: () => choice?.tabId ?? state().order.tab?.id,
    /** After a lock or a restart. What they had chosen before comes up only if another screen hands it over. */
    goOnAt(next: Till) {
      till = next;
      if (till.draftToOpen.get()) return;
      missed = choice ?? missed;
      choice = null;
    },

    tap() {
      const dish = nextDish(plain);
      if (!dish) return;
      taps.push(dish.tap);
      void till.selectItem(till.desk, till.dialogs, dish.card).then(readOn);
    },

    /** Its options take a moment. If its order goes meanwhile, the editor closes, and staff see that. */
    async choose() {
      const { desk, dialogs } = till;
      const dish = nextDish(configurable);
      if (!dish) return;
      await till.selectItem(desk, dialogs, dish.card);
      const editor = dialogs.get();
      await pause(CHOOSING_MS);
      if (editor && dialogs.get() !== editor) return;
      taps.push(dish.tap);
      if (editor) void till.addItemToTab(desk, till.plainLine(dish.card));
      dialogs.set(null);
      readOn();
    },

    /** The last dish on the screen, if staff rang it up. */
    takeOff() {
      const line = state().order.lines.at(-1);
      const tap = taps.find(({ title }) => title === line?.title);
      if (!line || !tap || !till.may(state(), 'edit')) return;
      till.removeTabItem(till.desk, line.id);
      tap.isTakenOff = true;
    },

    async openNewOrder() {
      const { desk } = till;
      if (!till.may(desk.state.get(), 'act')) return;
      const aim: Aim = { tabId: null };
      choice = aim;
      const isOpen = await till.createOrder(desk, 'to_go').then(
        () => true,
        () => false,
      );
      if (isOpen) aim.tabId = desk.state.get().order.tab?.id ?? null;
      if (choice === aim) choice = null;
    },

    async goTo(tabId: string, { swiping }: { swiping: boolean }) {
      const tab = await till.getPosTab(tabId).catch(() => null);
      if (tab?.status !== 'open' || (!swiping && state().order.tab?.id === tabId)) return;
      const draft = swiping && (await till.getPosTabDraft(tabId).catch(() => null));
      // It may have come up meanwhile, or never have left the screen.
      const isThere = state().comingOrder === null && state().order.tab?.id === tabId;
      const maySwipe = (till.may(state(), 'swipe') && !isThere) || state().comingOrder?.by === 'swipe';
      if (swiping && !(draft && maySwipe)) return;
      const aim = { tabId };
      choice = aim;
      const arrive = () => {
        if (choice === aim) choice = null;
        missed = aim;
      };
      if (draft) {
        const { desk, dialogs } = till;
        dialogs.isGliding.set(true);
        await pause(GLIDE_MS);
        return void till.endSwipe(desk, dialogs, tabId, { tab, draft }).then(arrive);
      }
      till.openDraft(tab);
      const stop = till.draftToOpen.subscribe(() => {
        stop();
        arrive();
      });
    },

    /** At a table. Staff are back at the order screen before it has opened. */
    async openNewTicket(open: () => Promise<{ id: string }>) {
      const aim: Aim = { tabId: null };
      choice = aim;
      const { draftToOpen, openNewDraft, getPosTab } = till;
      const stop = draftToOpen.subscribe(() => {
        if (draftToOpen.get()) return;
        stop();
        if (choice === aim) choice = null;
        missed = aim;
      });
      const opening = open().then(({ id }) => {
        aim.tabId = id;
        return getPosTab(id);
      });
      await openNewDraft(`The new ticket at T${++tables}`, opening, () => false).catch(() => undefined);
    },
  };
}

async function complaintsOf(seed: number): Promise<string[]> {
  const { restaurant, device, told, start } = await setUpTill();
  const { id: takeaway } = await openSampleTab(restaurant, device.register);
  const { id: table } = await openSampleTab(restaurant, device.register);
  const seat = `update tabs set fulfillment_type = 'dine_in', display_name = 'T4' where id = $1`;
  await restaurant.sql(seat, [table]);

  let till = await start();
  const staff = staffAt(till, [takeaway, table]);
  const state = () => till.desk.state.get();
  const reach = (what: string, test: () => boolean) =>
    vi.waitUntil(test, { timeout: PATIENCE_MS, interval: 10 }).catch(() => {
      throw new Error(`Seed ${seed}: the till is ${till.orderStateOf(state())} and never ${what}.`);
    });
  await reach('ready', () => state().lease.editable && state().order.tab !== null);

  const otherThan = (tabId: string | undefined) => (tabId === table ? takeaway : table);
  const requests = strikeRequests(device);
  const underWay: Promise<unknown>[] = [];
  const deeds: Record<Step['deed'], () => unknown> = {
    tap: staff.tap,
    choose: staff.choose,
    'take off': staff.takeOff,
    'new order': () => void underWay.push(staff.openNewOrder()),
    'open ticket': () => staff.goTo(otherThan(state().order.tab?.id), { swiping: false }),
    'new ticket': () =>
      void underWay.push(staff.openNewTicket(() => openSampleTab(restaurant, device.register))),
    swipe: () => staff.goTo(otherThan(staff.tabInMind()), { swiping: true }),
    fire: () => void underWay.push(till.fireTicket(till.desk, FIRE_NOW)),
    lock() {
      till.lock();
      till = till.unlock();
      staff.goOnAt(till);
    },
    async 'power cut'() {
      // One in the very moment of a tap can cost the tap.
      await till.keepOrderOnDevice(till.desk.till, state());
      device.kill();
      underWay.length = 0;
      till = await start();
      staff.goOnAt(till);
    },
  };
  for (const { waitMs, deed, faults } of writeSteps(seed)) {
    await pause(waitMs);
    requests.add(faults);
    await deeds[deed]();
  }

  await Promise.all(underWay);
  await requests.end();
  const wake = () => {
    device.setAppState('background');
    device.setAppState('active');
    return pause(300).then(requests.answered);
  };
  await wake();
  await reach('at rest', () => !['loading', 'working', 'unconfirmed'].includes(till.orderStateOf(state())));
  // As the order panel does with one that has closed.
  const { tab } = state().order;
  const now = tab && (await till.getPosTab(tab.id));
  if (now && now.status !== 'open') {
    till.desk.takeInTab(now);
    till.leaveRemovedOrder(till.desk);
  }
  const openNew = () => till.createOrder(till.desk, 'to_go');
  // A late request of a run that was killed can have it refused once.
  if (!till.may(state(), 'edit') && !till.may(state(), 'waitToEdit'))
    await openNew().catch(() => wake().then(openNew));
  staff.tap();
  await reach('takes the next dish', () =>
    state().order.lines.some(({ title }) => title === staff.taps.at(-1)!.title),
  );
  await reach('gets its tab', () => state().lease.editable && state().order.tab !== null);
  // After a late request of a run that was killed, this one has to claim the order anew.
  await till.desk.flushTabDraft().catch(wake);
  await reach('saves it', () => state().lease.editable);
  await till.desk.flushTabDraft();
  await wake();
  till.lock();

  const stored = await restaurant.sql<{ id: string; name: string; isFired: boolean; dishes: string[] }>(
    `select id, '#' || tab_number as name, exists (select from orders where pos_tab_id = tabs.id) as "isFired",
       array(select configuration->>'title' from tab_items where tab_id = tabs.id) as dishes
     from tabs where restaurant_id = $1`,
    [restaurant.restaurantId],
  );
  const news = [...told.values()];
  const complaints = staff.taps.flatMap(({ title, aim, seen, isSending, isTakenOff }) => {
    const orders = stored.filter(({ dishes }) => dishes.includes(title));
    const refusals = news.filter((each) => each.includes(title));
    const isMeant = ({ id }: { id: string }) =>
      id === aim.tabId || ((aim.tabId === null || isSending) && !seen.has(id));
    const meantFor = stored.find(({ id }) => id === aim.tabId)?.name;
    const isMisnamed = refusals.some((each) => /#\d/.test(each) && meantFor && !each.includes(meantFor));
    const isOnceToldOf = orders.length + refusals.length === 1 && orders.every(isMeant) && !isMisnamed;
    const isWell = isTakenOff ? orders.length === refusals.length : isOnceToldOf;
    const where = orders.map(({ name }) => name).join(' and ') || 'no order';
    const what = isTakenOff ? `${title}, taken off` : `${title}, for ${meantFor ?? 'a new order'}`;
    return isWell ? [] : [`${what}, is on ${where}. Staff read: ${refusals}`];
  });
  // Nobody else is at these orders, so the dishes that they began with cannot be lost.
  const isOfTap = (each: string) => staff.taps.some(({ title }) => each.includes(title));
  complaints.push(...news.filter((each) => each.startsWith('Items not saved') && !isOfTap(each)));
  const fired = stored.filter(({ isFired }) => isFired).length;
  const fireNews = news.filter((each) => FIRE_NEWS.test(each));
  if (fireNews.length !== fired) complaints.push(`${fired} orders were fired. Staff read: ${fireNews}`);
  return complaints.map((complaint) => `Seed ${seed}: ${complaint}`);
}

it(`${SHIFTS} hasty shifts lose, double and misplace no dish`, {
  timeout: 60_000 + SHIFTS * 20_000,
}, async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const seeds = Array.from({ length: SHIFTS }, (_, index) => FIRST_SEED + index);
  const complaints: string[] = [];
  const work = async () => {
    for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift())
      complaints.push(...(await complaintsOf(seed)));
  };
  await Promise.all(Array.from({ length: SIDE_BY_SIDE }, work));
  expect(complaints.join('\n')).toBe('');
});
