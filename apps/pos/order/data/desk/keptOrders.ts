import { isRecord, parseJson } from '@/lib/json';
import { keyValue } from '@/platform/keyValue';
import { knownTabDrafts, recallTabDrafts } from '@/tabs/data/tabDraftWrites';
import type { TabDraftSave } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import type { DeskFacts, DeskTill, WaitingLine } from './deskState';
import { draftSaveOf } from './draftSaver';
import type { OrderDesk } from './orderDesk';

/** The order of a desk. One that is stored is only named, and one that was sent off is empty. */
export type KeptOrder = {
  order: Partial<HeldOrder>;
  /** What the backend still lacks, and every draft that this device may have left there instead. */
  unsaved: { save: TabDraftSave; drafts: string[] } | null;
  waitingLines?: readonly WaitingLine[];
};
/** By staff member. Whoever was at the till also has every order that was left before all of it was stored. */
export type KeptOrders = Record<string, KeptOrder & { left?: KeptOrder[] }>;

const keyOf = (restaurantId: string) => `korvel.kept-orders.v1.${restaurantId}`;

/** What the till was at before a restart. Nothing is kept of a new till. */
export async function readKeptOrders(restaurantId: string): Promise<KeptOrders> {
  const value = parseJson(await keyValue.getItem(keyOf(restaurantId)).catch(() => null));
  return isRecord(value) ? (value as KeptOrders) : {};
}

export function factsOf({ order, unsaved, waitingLines = [] }: KeptOrder): Partial<DeskFacts> {
  if (unsaved) recallTabDrafts(unsaved.save.tabId, unsaved.drafts, unsaved.save);
  // What was saved may have been changed since.
  return { order: { ...EMPTY_ORDER, ...order }, loading: !unsaved && !!order.tab, waitingLines };
}

function keptOf({ state, till }: OrderDesk): KeptOrder {
  const { order, isUnsaved, waitingLines } = state.get();
  const save = isUnsaved ? draftSaveOf(state.get(), till.staff.id) : null;
  return {
    order: isUnsaved ? order : { tab: order.tab },
    unsaved: save && { save, drafts: knownTabDrafts(save.tabId) },
    waitingLines,
  };
}

/** Android may kill the app at any time, and with it what is only on the screen. */
export function keepOrders(
  { restaurant, staff }: DeskTill,
  seats: ReadonlyMap<string, OrderDesk>,
  atWork: readonly OrderDesk[],
): void {
  const kept: KeptOrders = {};
  for (const [staffId, desk] of seats) kept[staffId] = keptOf(desk);
  const seated = new Set(seats.values());
  const left = atWork.filter((desk) => !seated.has(desk)).map(keptOf);
  kept[staff.id] = { ...(kept[staff.id] ?? { order: {}, unsaved: null }), left };
  keyValue.setItem(keyOf(restaurant.id), JSON.stringify(kept)).catch(() => undefined);
}
