import { pause, persist } from '../clock';
import { EXTRA_DISH, type Twist } from '../script';
import type { App } from '../till';
import { TOKEN_LIFE_MS } from '../tokens';
import { becomesEditable, findDraft, fire, openDraft, saveDraft, shownDishes, shownTabId } from './drafts';
import { sessionOf } from './tables';
import type { Visit } from './visit';

const LEASE_MS = 60_000;

/** Borrows the handheld, and puts it back showing nothing and holding no lease. */
function onHandheld({ handheld, guest, tabId }: Visit, work: (app: App) => Promise<void>) {
  const attempt = async (app: App) => {
    await work(app);
    app.desk.clearOrder();
    if (tabId) await app.releaseTabEditingLock(tabId);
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
    await app.desk.flushTabDraft();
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
  if ((await becomesEditable(app)) && lease && Date.parse(lease.expires_at) > Date.now()) {
    visit.complaints.push('had their order open for editing on two tills at once');
  }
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

/** The screen may refuse the dish. If it takes it, the kitchen must get it. */
function addDishAfterUnansweredFire(visit: Visit) {
  visit.saboteur.strikeNext({ at: 'schedule_pos_ticket_fire', mishap: 'lost answer' });
  return visit.till.use(async (app) => {
    if (shownTabId(app) === visit.tabId) await fire(app);
    if (shownTabId(app) !== visit.tabId) return;
    await app.tap(EXTRA_DISH);
    if (shownDishes(app).includes(EXTRA_DISH)) visit.ordered.push(EXTRA_DISH);
  });
}

type Moment = 'with the order on the screen' | 'while the link is out';

const TWISTS: Record<Twist, (visit: Visit) => Promise<unknown>> = {
  'late save': delaySave,
  'dish added while the link is out': addDishOnceLeaseLapses,
  'second till looks in': (visit) => onHandheld(visit, (app) => lookIn(app, visit)),
  'dish added while cut off': (visit) => visit.saboteur.cutNetwork(() => addDishOnceLeaseLapses(visit)),
  'moved table': moveTable,
  'token expires offline': ({ saboteur }) => saboteur.cutNetwork(() => pause(TOKEN_LIFE_MS)),
  'dish after an unanswered fire': addDishAfterUnansweredFire,
};

const momentOf = (twist: Twist): Moment =>
  twist === 'dish added while the link is out' ? 'while the link is out' : 'with the order on the screen';

/** Plays the guest's twist, if this is its moment. */
export async function playTwist(visit: Visit, moment: Moment): Promise<void> {
  const { till, guest } = visit;
  if (!guest.twist || momentOf(guest.twist) !== moment) return;
  if (moment === 'with the order on the screen') {
    await persist(`ring up ${guest.name}`, () => till.use((app) => saveDraft(app, visit)));
  }
  await TWISTS[guest.twist](visit);
}
