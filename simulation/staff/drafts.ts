import { pause } from '../clock';
import { sitsAtTable } from '../script';
import type { App } from '../till';
import { openTableTicket } from './tables';
import type { Visit } from './visit';

const PATIENCE_MS = 5_000;

async function within(patienceMs: number, test: () => boolean): Promise<boolean> {
  const giveUpAt = Date.now() + patienceMs;
  while (!test() && Date.now() < giveUpAt) await pause(50);
  return test();
}

export const becomesEditable = ({ state }: App) =>
  within(PATIENCE_MS, () => state().lease.editable && !state().loading);

export const shownTabId = ({ state }: App) => state().order.tab?.id ?? null;

export const shownDishes = ({ state }: App) =>
  state().order.lines.flatMap(({ title, quantity }) => Array<string>(quantity).fill(title));

/** From the drafts on the kitchen display. False when it has left them: it went through. */
export async function openDraft(app: App, { till, tabId }: Visit): Promise<boolean> {
  const drafts = await app.getOpenDraftTabs(till.restaurant.restaurantId);
  const draft = drafts.find(({ id }) => id === tabId);
  if (!draft) return false;
  await app.openTicket(draft);
  if (shownTabId(app) !== tabId) throw new Error('The order did not open.');
  return true;
}

/** The dish that opens an order comes back after a lock or a power cut, even if its tab had not been opened yet. */
const isBackOnScreen = (app: App, { guest }: Visit) =>
  app.state().order.note === '' && shownDishes(app).join() === guest.dishes[0];

async function openNewDraft(app: App, visit: Visit) {
  // Only an order that is eaten here can be fired. A restart may have brought up somebody else's order.
  if (visit.guest.ending === 'fire') await app.createOrder(app.desk(), 'dine_in');
  else if (!isBackOnScreen(app, visit)) {
    if (shownTabId(app)) await app.createOrder(app.desk(), 'to_go');
    else await app.tap(visit.guest.dishes[0]);
  }
  await within(PATIENCE_MS, () => shownTabId(app) !== null);
  // An app that lost power during the tap still times out later, when staff have long opened another tab.
  visit.tabId ??= shownTabId(app);
  if (!visit.tabId || shownTabId(app) !== visit.tabId) throw new Error('The order did not open.');
}

/**
 * Brings the guest's draft onto the screen, or a new one, ready to edit. False when it went through. Nobody restarts
 * a till to get at an order: they open it again.
 */
export async function findDraft(app: App, visit: Visit): Promise<boolean> {
  if (sitsAtTable(visit.guest.ending)) visit.tabId ??= await openTableTicket(app, visit);
  // A power cut came just as its tab opened, and the dish that opened it is back on another.
  else if (visit.guest.ending !== 'fire' && shownTabId(app) !== visit.tabId && isBackOnScreen(app, visit))
    visit.tabId = null;
  if (visit.tabId === null) await openNewDraft(app, visit);
  // Found to be paid, it leaves the screen meanwhile, which is then as good as editable.
  const isShown = () => shownTabId(app) === visit.tabId;
  if (isShown() && (await becomesEditable(app)) && isShown()) return true;
  if (!(await openDraft(app, visit))) return false;
  if (await becomesEditable(app)) return true;
  throw new Error(`The order is not editable: ${app.state().lease.state}`);
}

/** Adds whatever the draft still lacks. */
export async function ringUp(app: App, { ordered, guest }: Visit) {
  const shown = shownDishes(app);
  for (const dish of ordered) {
    if (shown.includes(dish)) shown.splice(shown.indexOf(dish), 1);
    else await app.tap(dish);
  }
  const isNamed = app.state().order.note === guest.name || app.editOrder(app.desk(), { note: guest.name });
  if (!isNamed || shownDishes(app).length < ordered.length) throw new Error('The order was taken away.');
}

/** Leaves the order on the screen, whole and saved. */
export async function saveDraft(app: App, visit: Visit) {
  await findDraft(app, visit);
  await ringUp(app, visit);
  await app.desk().flushTabDraft();
}

export const fire = (app: App) =>
  app.fireTicket(app.desk(), { course: null, rush: false, print: true, scheduledFor: null });
