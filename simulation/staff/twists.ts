import { pause, persist } from '../clock';
import { EXTRA_DISH, paymentCallOf, type Twist } from '../script';
import type { App } from '../till';
import { TOKEN_LIFE_MS } from '../tokens';
import { collectPayment, payAtCounter, settleBill } from './bills';
import { becomesEditable, findDraft, fire, openDraft, saveDraft, shownDishes, shownTabId } from './drafts';
import { dayChange, refund } from './office';
import { sessionOf, sitWithOthers } from './tables';
import type { Visit } from './visit';

const LEASE_MS = 60_000;

/** Leaves the order to whoever wants it next. */
async function letGo(app: App, { tabId }: Visit) {
  app.desk().end();
  if (tabId) await app.releaseTabEditingLock(tabId);
}

/** Borrows the handheld, and puts it back showing nothing and holding no lease. */
function onHandheld(visit: Visit, work: (app: App) => Promise<void>) {
  const { handheld, guest } = visit;
  const attempt = async (app: App) => {
    await work(app);
    await letGo(app, visit);
  };
  return handheld.inTurn(() =>
    persist(`help ${guest.name} on the handheld`, () => handheld.till.use(attempt)),
  );
}

async function addDishOnceLeaseLapses(visit: Visit) {
  await pause(LEASE_MS);
  await onHandheld(visit, async (app) => {
    if (!(await findDraft(app, visit))) throw new Error('The draft has gone.');
    if (!shownDishes(app).includes(EXTRA_DISH)) await app.tap(EXTRA_DISH);
    await app.desk().flushTabDraft();
  });
  visit.orderedElsewhere.push(EXTRA_DISH);
}

async function lookIn(app: App, visit: Visit) {
  const { restaurant, device } = visit.till;
  const [lease] = await restaurant.sql<{ expires_at: string }>(
    'select expires_at from pos_tab_edit_occupancy where tab_id = $1 and device_id = $2',
    [visit.tabId, device.register.deviceId],
  );
  await openDraft(app, visit);
  if (!(await becomesEditable(app)) || !lease || Date.parse(lease.expires_at) < Date.now()) return;
  // A till gives the lease back while it needs it for an order that staff have left.
  const isOpenThere = (first: App) => shownTabId(first) === visit.tabId && first.state().lease.editable;
  if (await visit.till.use(async (first) => isOpenThere(first)))
    visit.complaints.push('had their order open for editing on two tills at once');
}

/** The save of one more dish outlasts its time limit, and staff have rung up another before it arrives. */
async function delaySave(visit: Visit) {
  visit.saboteur.strikeNext({ at: 'save_pos_tab_draft', mishap: 'late request' });
  visit.ordered.push(EXTRA_DISH);
  await visit.till.use((app) => saveDraft(app, visit)).catch(() => undefined);
  visit.ordered.push(EXTRA_DISH);
}

function moveTable(visit: Visit) {
  const { tables, restaurant } = visit.till;
  visit.table = String(tables[1]);
  const tableId = String(restaurant.seeded.floor.tableIds[visit.table]);
  return onHandheld(visit, (app) => app.moveTableSession(sessionOf(visit), tableId));
}

/** Staff who press again read of it when the kitchen has the order without the dish. */
async function addDishAfterUnansweredFire(visit: Visit) {
  visit.saboteur.strikeNext({ at: 'schedule_pos_ticket_fire', mishap: 'lost answer' });
  // Only what staff see in the end: an app that has lost its power goes on for a moment.
  const taken = await visit.till.use(async (app) => {
    const extras = () => shownDishes(app).filter((dish) => dish === EXTRA_DISH);
    if (shownTabId(app) !== visit.tabId) return [];
    const kept = extras();
    await fire(app);
    if (shownTabId(app) !== visit.tabId) return kept;
    await app.tap(EXTRA_DISH);
    const taken = extras();
    await fire(app);
    const isTold = app.noticeStore.get().some(({ title }) => title.endsWith(' not added'));
    return isTold ? kept : taken;
  });
  visit.ordered.push(...taken);
}

/** The checkout stays open while the till is cut off and another one changes the order. */
async function addDishUnderCheckout(visit: Visit) {
  await visit.till.use((app) => app.openCheckout(app.desk()));
  await visit.saboteur.cutNetwork(() => addDishOnceLeaseLapses(visit));
}

type Pay = (app: App, visit: Visit) => Promise<void>;

/** The till hears nothing of the payment, which may yet arrive. */
function payInVain(visit: Visit, pay: Pay) {
  const { saboteur, till, guest } = visit;
  saboteur.strikeNext({ at: paymentCallOf(guest), mishap: 'late request' });
  return till.use((app) => pay(app, visit)).catch(() => undefined);
}

/** Staff turn to the next guest, and this one goes to somebody else to pay. */
async function payElsewhere(visit: Visit, pay: Pay, before: Pay = async () => {}) {
  const { till, guest } = visit;
  await payInVain(visit, pay);
  await persist(`put ${guest.name} aside`, () => till.use((app) => letGo(app, visit)));
  await onHandheld(visit, (app) => before(app, visit));
  await onHandheld(visit, (app) => pay(app, visit));
}

/** The handheld never hears whether it was first. At a table, it may be about to collect one ticket alone. */
function payAtOnce(visit: Visit) {
  const { ending, tender } = visit.guest;
  const payThere = ending === 'fire at a table' ? collectPayment : settleBill;
  const at = paymentCallOf({ tender, ending: ending === 'fire at a table' ? 'fire' : ending });
  visit.handheld.saboteur.strikeNext({ at, mishap: 'lost answer' });
  return Promise.all([
    visit.till.use((app) => settleBill(app, visit)).catch(() => undefined),
    onHandheld(visit, (app) => payThere(app, visit)),
  ]);
}

/** Staff who know nothing of the payment seat the guest with others, and somebody else takes the money again. */
async function sitElsewhere(visit: Visit, how: Parameters<typeof sitWithOthers>[2]) {
  const [own, other] = visit.till.tables;
  await payElsewhere(visit, settleBill, async (app) => {
    visit.earlierTable = own;
    visit.table = how === 'tables joined' ? `${own}/${other}` : String(other);
    await sitWithOthers(app, visit, how);
  });
}

type Moment =
  'with the order on the screen' | 'with the bill to pay' | 'while the link is out' | 'with the link paid';

const TWISTS: Record<Twist, (visit: Visit) => Promise<unknown>> = {
  'late save': delaySave,
  'dish added while the link is out': addDishOnceLeaseLapses,
  'second till looks in': (visit) => onHandheld(visit, (app) => lookIn(app, visit)),
  'dish added while cut off': (visit) => visit.saboteur.cutNetwork(() => addDishOnceLeaseLapses(visit)),
  'moved table': moveTable,
  'token expires offline': ({ saboteur }) => saboteur.cutNetwork(() => pause(TOKEN_LIFE_MS)),
  'dish after an unanswered fire': addDishAfterUnansweredFire,
  'dish added under an open checkout': addDishUnderCheckout,
  'pay later after an unanswered payment': (visit) => payInVain(visit, payAtCounter),
  'draft paid elsewhere after an unanswered payment': (visit) => payElsewhere(visit, payAtCounter),
  'paid at two tills at once': payAtOnce,
  'paid elsewhere after an unanswered payment': (visit) => payElsewhere(visit, settleBill),
  'tables joined after an unanswered payment': (visit) => sitElsewhere(visit, 'tables joined'),
  'ticket moved after an unanswered payment': (visit) => sitElsewhere(visit, 'ticket moved'),
  'day closed': (visit) => onHandheld(visit, dayChange(visit)),
  refund,
};

const LATER: Partial<Record<Twist, Moment>> = {
  'dish added while the link is out': 'while the link is out',
  'paid at two tills at once': 'with the bill to pay',
  'paid elsewhere after an unanswered payment': 'with the bill to pay',
  'tables joined after an unanswered payment': 'with the bill to pay',
  'ticket moved after an unanswered payment': 'with the bill to pay',
  refund: 'with the link paid',
};

/** Plays the guest's twist, if this is its moment. */
export async function playTwist(visit: Visit, moment: Moment): Promise<void> {
  const { till, guest } = visit;
  if (!guest.twist || (LATER[guest.twist] ?? 'with the order on the screen') !== moment) return;
  if (moment === 'with the order on the screen') {
    await persist(`ring up ${guest.name}`, () => till.use((app) => saveDraft(app, visit)));
  }
  await TWISTS[guest.twist](visit);
}
