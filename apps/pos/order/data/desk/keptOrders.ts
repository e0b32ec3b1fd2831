import { isRecord, parseJson } from '@/lib/json';
import { keyValue } from '@/platform/keyValue';
import { knownTabDrafts, recallTabDrafts } from '@/tabs/data/tabDraftWrites';
import type { TabDraftSave } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import type { DeskFacts, DeskState, DeskTill, WaitingLine } from './deskState';
import { draftSaveOf } from './draftSaver';

/** The order that a staff member was at, empty once it was sent off. */
export type KeptOrder = {
  order: HeldOrder;
  /** What the backend still lacks, and every draft that this device may have left there instead. */
  unsaved: { save: TabDraftSave; drafts: string[] } | null;
  waitingLines?: readonly WaitingLine[];
};
export type KeptFacts = Pick<DeskFacts, 'order' | 'loading' | 'waitingLines'>;
/** By staff member, each with the orders that they had left before all of them was stored. */
type KeptOrders = Record<string, KeptOrder & { left?: KeptOrder[] }>;

const keyOf = (restaurantId: string) => `korvel.kept-orders.v1.${restaurantId}`;
const loaded = new Map<string, Promise<KeptOrders>>();

function keptOrders(restaurantId: string): Promise<KeptOrders> {
  const known = loaded.get(restaurantId);
  if (known) return known;
  const stored = keyValue.getItem(keyOf(restaurantId)).then(
    (text) => {
      const value = parseJson(text);
      return isRecord(value) ? (value as KeptOrders) : {};
    },
    () => ({}),
  );
  loaded.set(restaurantId, stored);
  return stored;
}

/**
 * What the till's staff were at before a lock or a restart, which is null if the till is new, and every order that somebody
 * left before all of it was stored.
 */
export async function takeKeptOrders({ restaurant, staff }: DeskTill) {
  const kept = await keptOrders(restaurant.id);
  const left = Object.values(kept).flatMap((each) => each.left ?? []);
  for (const [staffId, each] of Object.entries(kept)) {
    if (staffId !== staff.id && isOwed(each)) left.push({ ...each });
    each.left = [];
    if (staffId !== staff.id) Object.assign(each, { unsaved: null, waitingLines: [] });
  }
  const isNew = Object.keys(kept).length === 0;
  return { own: isNew ? null : factsOf(kept[staff.id]), left: left.map(factsOf) };
}

const isOwed = ({ order, unsaved, waitingLines = [] }: KeptOrder) =>
  order.tab !== null && (unsaved !== null || waitingLines.length > 0);

function factsOf(kept: KeptOrder | undefined): KeptFacts {
  const { order, unsaved = null, waitingLines = [] } = kept ?? {};
  if (unsaved) recallTabDrafts(unsaved.save.tabId, unsaved.drafts, unsaved.save);
  // An earlier version of the app has stored it without the fields that are new. What was saved may have been changed since.
  return { order: { ...EMPTY_ORDER, ...order }, loading: !unsaved && !!order?.tab, waitingLines };
}

function keptOf(state: DeskState, staffId: string): KeptOrder {
  const { order, isUnsaved, waitingLines } = state;
  const save = isUnsaved ? draftSaveOf(state, staffId) : null;
  return {
    order,
    unsaved: save && { save, drafts: knownTabDrafts(save.tabId) },
    waitingLines,
  };
}

/** Android may kill the app at any time, and with it what is only on the screen. */
export function keepOrders({ restaurant, staff }: DeskTill, current: DeskState, others: DeskState[]): void {
  const left = others.map((state) => keptOf(state, staff.id));
  // Until staff's own order has come up, it stays as it was kept.
  const isComing = current.loading && !current.order.tab;
  if (isComing && left.length === 0) return;
  const own = isComing ? {} : keptOf(current, staff.id);
  void keptOrders(restaurant.id).then((kept) => {
    kept[staff.id] = { order: EMPTY_ORDER, unsaved: null, ...kept[staff.id], ...own, left };
    return keyValue.setItem(keyOf(restaurant.id), JSON.stringify(kept)).catch(() => undefined);
  });
}
