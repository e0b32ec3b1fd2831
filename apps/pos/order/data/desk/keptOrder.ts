import { readStored } from '@/app/session/data/storedValues';
import type { StaffMember } from '@/app/session/model/register';
import { exactBackendNow } from '@/lib/backendTime';
import { object, objects } from '@/lib/looseValues';
import { createKeyedQueue } from '@/lib/serialQueue';
import type { ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { keyValue } from '@/platform/keyValue';
import { mayStillFire } from '@/tabs/data/tabCalls';
import { knownTabDrafts } from '@/tabs/data/tabDraftWrites';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { posTabTitle } from '../../model/tabTitles';
import { astrayIfStopped, notOpened } from './astray';
import {
  type Astray,
  type DeskState,
  type DeskTill,
  type Place,
  UNNAMED_ORDER,
  type WaitingDish,
} from './deskState';
import { isAheadOfBackend, isOwnOrder, standingOf } from './orderState';

/**
 * The order that staff are at, as the device keeps it in case the app is killed: with what could not be saved yet, and
 * whether its fire or payment is unanswered.
 */
export type KeptOrder = {
  order: HeldOrder;
  /** The same as the backend was last known to have it. */
  saved: HeldOrder;
  waitingDishes: readonly WaitingDish[];
  /** It was being fired or paid, or changed its type, and the answer was still to come. */
  isUnconfirmed: boolean;
  /** The backend has answered for all of it, so there is nothing to save or to ask about. */
  isSaved: boolean;
  /** Every draft of it that this device may have left on the backend. */
  drafts: string[];
  /** What staff still had to read about the order that they had chosen. */
  astray: Astray | null;
  places: readonly Place[];
};

/** An earlier version did not keep who was at it. */
type KeptRecord = KeptOrder & { keptAt: number; staff?: StaffMember };

const UNREADABLE = {
  title: 'Unsaved items could not be read',
  message: 'An order may lack the items that were added last. Check the open orders.',
};

/** By then the tap has been drawn. */
const KEEP_AFTER_MS = 50;

const keyOf = (restaurantId: string) => `korvel.unsaved-order.v1.${restaurantId}`;
const inTurn = createKeyedQueue();
const written = new Map<string, string | null>();

function parse(json: unknown): KeptRecord {
  // Earlier versions kept no waiting dishes, or only their lines, and only orders with unsaved changes.
  const { isUnconfirmed = false, isSaved = false, astray = null, ...rest } = object(json);
  const { waitingLines = [], places = [] } = rest;
  const { order, savedLines, drafts, keptAt = exactBackendNow(), staff } = rest;
  const tabId = object(object(order).tab).id ?? null;
  const earlier = objects(waitingLines).map((line) => ({
    line,
    mergeable: true,
    tabId,
    orderTitle: UNNAMED_ORDER,
    mayBeForNext: true,
  }));
  const waitingDishes = rest.waitingDishes ?? earlier;
  // Earlier versions kept only the lines of what was saved.
  const saved = rest.saved ?? { ...object(order), lines: savedLines };
  if (![object(order).lines, object(saved).lines, waitingDishes, drafts].every(Array.isArray))
    throw new Error('Not an order');
  return {
    // An earlier version's order may lack what has been added to orders since.
    order: { ...EMPTY_ORDER, ...object(order) },
    saved: { ...EMPTY_ORDER, ...object(saved) },
    waitingDishes,
    isUnconfirmed,
    isSaved,
    drafts: (drafts as unknown[]).filter((draft) => typeof draft === 'string'),
    // An earlier version kept only the reason.
    astray: typeof astray === 'string' ? { reason: astray } : astray,
    places,
    keptAt,
    staff,
  } as KeptRecord;
}

export async function readKeptOrder(restaurantId: string): Promise<KeptRecord | null> {
  const record = await inTurn(restaurantId, () =>
    readStored(keyValue, keyOf(restaurantId), parse, UNREADABLE),
  );
  written.set(restaurantId, record && JSON.stringify({ ...record, keptAt: undefined, staff: undefined }));
  return record;
}

const NO_ORDER = {
  order: EMPTY_ORDER,
  saved: EMPTY_ORDER,
  waitingDishes: [],
  isUnconfirmed: false,
  isSaved: true,
  drafts: [],
};

function orderToKeep(state: DeskState): KeptOrder | null {
  const { order, saved, unconfirmedTabId, places } = state;
  const waitingDishes = [...state.waitingDishes, ...state.swipedDishes];
  const astray = astrayIfStopped(state);
  const tabId = order.tab?.id;
  const isUnconfirmed = tabId !== undefined && (tabId === unconfirmedTabId || mayStillFire(tabId));
  const standing = standingOf(state);
  const isUnsaved = isAheadOfBackend(state) || standing === 'opening' || waitingDishes.length > 0;
  const isSaved = !isUnsaved && !isUnconfirmed;
  // Somebody else may only be looking at it.
  const isOurs = isOwnOrder(state) || astray?.server !== undefined;
  if (isSaved && (standing === 'gone' || !isOurs)) {
    // Staff have chosen it all the same, and another guest's may come up in its place.
    const chosen = standing !== 'gone' && tabId !== state.unaskedTabId ? order.tab : null;
    const missed = astray ?? (chosen && notOpened(posTabTitle(chosen)));
    return missed || places.length > 0 ? { ...NO_ORDER, astray: missed, places } : null;
  }
  const drafts = tabId ? knownTabDrafts(tabId) : [];
  return { order, saved, waitingDishes, isUnconfirmed, isSaved, drafts, astray, places };
}

/** Android may kill the app at any time, and with it what is only on the screen. */
export async function keepOrderOnDevice({ restaurant, staff }: DeskTill, state: DeskState): Promise<void> {
  const { id: restaurantId } = restaurant;
  if (state.interruption?.by === 'power cut') return;
  const kept = orderToKeep(state);
  const text = kept && JSON.stringify(kept);
  if (text === (written.get(restaurantId) ?? null)) return;
  written.set(restaurantId, text);
  const key = keyOf(restaurantId);
  const record = kept && JSON.stringify({ ...kept, keptAt: exactBackendNow(), staff } satisfies KeptRecord);
  await inTurn(restaurantId, () => (record ? keyValue.setItem(key, record) : keyValue.removeItem(key))).catch(
    (error: unknown) => console.warn('[Order] Could not be kept on the device', error),
  );
}

/** Does so shortly after each change. The answer is for when it cannot wait. */
export function keepEachChange(till: DeskTill, state: ReadableStore<DeskState>): () => Promise<void> {
  const timer = createTimer();
  const keep = () => keepOrderOnDevice(till, state.get());
  storeEffect(
    state,
    (now) => [
      now.order,
      now.saved,
      now.waitingDishes,
      now.swipedDishes,
      now.unconfirmedTabId,
      now.interruption,
      astrayIfStopped(now)?.reason,
      now.places,
    ],
    // Not restarted, so that steady tapping cannot put it off.
    () => void (timer.isPending() || timer.start(KEEP_AFTER_MS, keep)),
  );
  return keep;
}
