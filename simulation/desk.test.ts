// Staff tap faster than the network answers, while they change orders, fire, lock the till or lose its power.
//
// Each dish must end up on one order, and on the one that was in sight as it was tapped, or be named in a notice. The till
// takes the next dish whatever has happened.
import { setTimeout as pause } from 'node:timers/promises';
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { openSampleTab } from '@local-backend/testing/sampleTab';
import { expect, it, vi } from 'vitest';
import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import { itemNeedsConfiguration } from '@/menu/model/configurableItem';
import { openDesk } from '@/order/testing/openDesk';
import { signedInDevice } from '@/session/testing/signedInDevice';
import { type Step, strikeRequests, writeSteps } from './deskSteps';

const FIRST_SEED = Number(process.env.SIMULATION_SEED ?? 1);
const SHIFTS = Math.ceil(Number(process.env.SIMULATION_ORDERS ?? 64) / 5);
const SIDE_BY_SIDE = 6;
const PATIENCE_MS = 20_000;
/** By then the device has stored what was tapped, unless the dish still waits for the desk. */
const STORED_MS = 50;
const FIRE_NOW = { course: null, rush: false, print: false, scheduledFor: null };

type Till = Awaited<ReturnType<typeof openDesk>>;
type Tap = { title: string; tabId: string | null; isTakenOff?: boolean };

/** The titles of dishes without choices. "Espresso" could not be told from "Espresso martini" in what staff read. */
function plainDishes({ state }: Till): string[] {
  const { items } = state().menu!;
  const configurable = configurableItemsOf(state().menu!);
  const isPlain = (id: string) => {
    const item = configurable.get(id)!;
    return item.tweakGroups.length === 0 && !itemNeedsConfiguration(item);
  };
  return items
    .filter(({ id, status }) => status === 'active' && isPlain(id))
    .map(({ title }) => title)
    .filter((title, index, all) => !all.some((other, place) => place !== index && other.includes(title)));
}

async function complaintsOf(seed: number): Promise<string[]> {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const device = await signedInDevice(restaurant);
  const tabs = [
    await openSampleTab(restaurant, device.register),
    await openSampleTab(restaurant, device.register),
  ];
  /** The titles of all notices. */
  const told = new Set<string>();
  const taps: Tap[] = [];

  function listen(till: Till): Till {
    const readNotices = () => {
      for (const { title } of till.noticeStore.get()) told.add(title);
    };
    till.noticeStore.subscribe(readNotices);
    readNotices();
    return till;
  }
  let till = listen(await openDesk(device, restaurant));
  const dishes = plainDishes(till);
  const state = () => till.state();
  const isAtRest = () => !state().loading && !state().busy && state().lease.editable;
  const reach = (what: string, test: () => boolean) =>
    vi.waitUntil(test, { timeout: PATIENCE_MS, interval: 10 }).catch(() => {
      throw new Error(`Seed ${seed}: the till never ${what}. ${JSON.stringify({ ...state(), menu: null })}`);
    });

  const orderScreen = (isActive: boolean) => till.desks.surround({ isActive });

  function tap() {
    orderScreen(true);
    const title = dishes.shift()!;
    // While staff send an order off or open a new one, they tap for the next guest.
    taps.push({ title, tabId: state().busy ? null : (state().order.tab?.id ?? null) });
    void till.tap(title);
  }

  async function goToOther(isSwipe: boolean) {
    const { id } = tabs.find((tab) => tab.id !== state().order.tab?.id)!;
    const tab = await till.getPosTab(id).catch(() => null);
    if (!tab) return;
    if (!isSwipe) {
      orderScreen(true);
      return void till.openTicket(tab);
    }
    const draft = await till.getPosTabDraft(id).catch(() => null);
    if (draft) void till.swipeTo({ tab, draft });
  }

  const requests = strikeRequests(device);
  const deeds: Record<Step['deed'], () => unknown> = {
    tap,
    'take off'() {
      const line = state().order.lines.at(-1);
      const tapped = taps.find(({ title }) => title === line?.title);
      if (!line || !tapped || !isAtRest()) return;
      till.removeTabItem(till.desk(), line.id);
      tapped.isTakenOff = true;
    },
    'new order'() {
      void till.createOrder(till.desk(), 'to_go').catch(() => undefined);
    },
    'open ticket': () => goToOther(false),
    swipe() {
      return goToOther(true);
    },
    fire() {
      void till.fireTicket(till.desk(), FIRE_NOW);
    },
    'other screen': () => orderScreen(false),
    lock() {
      till.lock();
      // Whoever is next taps at once.
      till.desks.sitDown(till.desks.till);
      orderScreen(true);
      void till.checkOwnOrder(till.desks);
    },
    async 'power cut'() {
      await pause(STORED_MS);
      device.kill();
      till.lock();
      till = listen(await openDesk(device, restaurant));
    },
  };
  for (const { waitMs, deed, faults } of writeSteps(seed)) {
    await pause(waitMs);
    requests.add(faults);
    await deeds[deed]();
  }

  await requests.end();
  orderScreen(true);
  await reach('came to rest', () => !state().loading && !state().busy);
  // An order that was sent unheard, or changed by a late request, can be left for a new one.
  if (!isAtRest() || state().isUnsaved)
    await vi.waitUntil(isAtRest, { timeout: 5_000 }).catch(() => undefined);
  if (state().order.tab) await till.createOrder(till.desk(), 'to_go');
  tap();
  await reach('took the next dish', () =>
    state().order.lines.some(({ title }) => title === taps.at(-1)!.title),
  );
  await reach('saved it', () => isAtRest() && !state().isUnsaved);
  till.lock();
  await reach('saved what was left', () => !till.desks.needPrices.get());

  const stored = await restaurant.sql<{ id: string; dishes: string[] }>(
    `select id, array(select configuration->>'title' from tab_items where tab_id = tabs.id) as dishes
     from tabs where restaurant_id = $1`,
    [restaurant.restaurantId],
  );
  return taps.flatMap(({ title, tabId, isTakenOff }) => {
    const orders = stored.filter((order) => order.dishes.includes(title));
    const names = isTakenOff ? ['Changes not saved', 'Order not changed'] : [title];
    const isTold = [...told].some((text) => names.some((name) => text.includes(name)));
    const isMisplaced = tabId !== null && orders.some(({ id }) => id !== tabId);
    if (orders.length === (isTakenOff ? 0 : 1) && !isMisplaced) return [];
    if (orders.length < 2 && !isMisplaced && isTold) return [];
    const what = isTakenOff ? `${title}, taken off,` : title;
    return [
      `Seed ${seed}: ${what} is on ${orders.length} orders (misplaced: ${isMisplaced}, told: ${isTold})`,
    ];
  });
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
