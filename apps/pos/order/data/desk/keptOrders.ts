import { isRecord, parseJson } from '@/lib/json';
import { keyValue } from '@/platform/keyValue';
import { knownTabDrafts, recallTabDrafts } from '@/tabs/data/tabDraftWrites';
import type { TabDraftSave } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import type { DeskFacts, DeskState, WaitingLine } from './deskState';
import { draftSaveOf } from './draftSaver';

/** An order that a staff member was at, empty once it was sent off. */
type KeptOrder = {
  order: HeldOrder;
  /** What the backend still lacks, and every draft that this device may have left there instead. */
  unsaved: { save: TabDraftSave; drafts: string[] } | null;
  waitingLines: readonly WaitingLine[];
};
type KeptFacts = Pick<DeskFacts, 'order' | 'loading' | 'waitingLines'>;

/** The order that each staff member is at, and those that were left before all of them was stored. */
export type Orders<Order> = { own: Record<string, Order>; left: Order[] };

const keyOf = (restaurantId: string) => `korvel.kept-orders.v2.${restaurantId}`;

function mapOrders<From, To>(
  { own, left }: Orders<From>,
  change: (from: From, staffId?: string) => To,
): Orders<To> {
  const entries = Object.entries(own).map(([staffId, order]) => [staffId, change(order, staffId)] as const);
  return { own: Object.fromEntries(entries), left: left.map((order) => change(order)) };
}

function factsOf({ order, unsaved, waitingLines }: KeptOrder): KeptFacts {
  if (unsaved) recallTabDrafts(unsaved.save.tabId, unsaved.drafts, unsaved.save);
  // An earlier version of the app has stored it without the fields that are new. What was saved may have been changed since.
  return { order: { ...EMPTY_ORDER, ...order }, loading: !unsaved && !!order.tab, waitingLines };
}

/** What the till was at before a restart, which is null if the till is new. */
export async function recallOrders(restaurantId: string): Promise<Orders<KeptFacts> | null> {
  const value = parseJson(await keyValue.getItem(keyOf(restaurantId)).catch(() => null));
  return isRecord(value) ? mapOrders(value as Orders<KeptOrder>, factsOf) : null;
}

/** Android may kill the app at any time, and with it what is only on the screen. */
export function keepOrders(restaurantId: string, staffId: string, orders: Orders<DeskState>): void {
  const kept = mapOrders(orders, (state, owner = staffId): KeptOrder => {
    const save = state.isUnsaved ? draftSaveOf(state, owner) : null;
    const unsaved = save && { save, drafts: knownTabDrafts(save.tabId) };
    return { order: state.order, unsaved, waitingLines: state.waitingLines };
  });
  keyValue.setItem(keyOf(restaurantId), JSON.stringify(kept)).catch(() => undefined);
}
