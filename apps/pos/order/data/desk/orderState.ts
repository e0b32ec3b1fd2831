import { isTabDraftRetired, matchesSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import type { DeskState } from './deskState';

/**
 * edit: change the order, lines included. waitToEdit: the state is about to pass, so a tapped dish waits for the next.
 * act: start a checkout, a fire, a void, or a new or converted order. swipe: leave it for a neighbour. yield: leave it to its
 * guest, who has got a payment link elsewhere.
 */
type Right = 'edit' | 'waitToEdit' | 'autosave' | 'act' | 'swipe' | 'yield';

/** Every state of the desk's order, and what may be done in it. */
const RIGHTS = {
  // What the desk is doing.
  loading: ['waitToEdit'],
  working: ['waitToEdit'],
  checkout: ['act'],
  /** The confirmation is up. */
  paid: [],

  // Where the order stands, while the desk is at rest.
  empty: ['edit', 'act'],
  /** The first lines are waiting for their tab. */
  opening: ['edit'],
  editable: ['edit', 'autosave', 'act', 'swipe', 'yield'],
  /** It has come up by itself, and the first edit claims it. */
  untouched: ['edit', 'act', 'swipe', 'yield'],
  /** This device's order, without its lease for now: edits are kept, to be saved when it comes. */
  unleased: ['edit', 'act', 'yield'],
  /** This device's order, which may have been changed while the screen was away. */
  rechecking: ['waitToEdit', 'act', 'yield'],
  /** Not this device's order yet. */
  claiming: ['waitToEdit', 'act', 'swipe', 'yield'],
  watching: ['act', 'swipe', 'yield'],
  /** Another device took the lease while this one had edits to save. */
  taken: ['act'],
  /** It was changed elsewhere under this device's edits. */
  conflict: ['act'],
  /** A fire, a payment or a change of type went unanswered, and the backend is being asked. */
  unconfirmed: ['act'],
  /** It waits for its timer or is in the kitchen already. */
  sealed: ['act', 'swipe'],
  /** Paid or voided on another screen. */
  gone: ['act'],
} satisfies Record<string, Right[]>;

export type OrderState = keyof typeof RIGHTS;

const MAY_HOLD_EDITS: OrderState[] = ['editable', 'unleased', 'rechecking', 'taken', 'unconfirmed'];

/** Whoever saved it: the last desk's save may be answered after a lock. */
export const isKnownStored = ({ order, priced }: DeskState): boolean =>
  order.tab !== null && matchesSavedTabDraft(order.tab.id, priced.draft, false);

const differsFromSaved = (state: DeskState) => state.order.tab !== null && !isKnownStored(state);

export const isOwnOrder = ({ order, lease, ownTabId }: DeskState): boolean =>
  order.tab !== null && (lease.hasOwned || order.tab.id === ownTabId);

/** The state that the order is in, or will be back in once the desk is at rest. */
export function standingOf(state: DeskState): OrderState {
  const { order, lease } = state;
  if (!order.tab) return order.lines.length > 0 ? 'opening' : 'empty';
  if (isTabDraftRetired(order.tab.id)) return 'gone';
  if (order.sealedDraft) return 'sealed';
  if (lease.state === 'lost') return 'conflict';
  if (order.tab.id === state.unconfirmedTabId) return 'unconfirmed';

  const isOurs = isOwnOrder(state);
  switch (lease.state) {
    case 'owned':
      return 'editable';
    case 'free':
      return 'untouched';
    case 'locked':
      return isOurs && differsFromSaved(state) ? 'taken' : 'watching';
    case 'error':
      return isOurs ? 'unleased' : 'watching';
    case 'checking':
      if (lease.hasOwned) return 'rechecking';
      return isOurs ? 'unleased' : 'claiming';
  }
}

export function orderStateOf(state: DeskState): OrderState {
  if (state.loading || state.comingOrder) return 'loading';
  if (state.busy) return 'working';
  const standing = standingOf(state);
  if (state.checkoutQuote) return standing === 'gone' ? 'paid' : 'checkout';
  return standing;
}

export function may(state: DeskState, right: Right): boolean {
  // Unless they have chosen another order, which is still to open.
  const isAstray = state.astray !== null && !state.comingOrder?.title;
  if (isAstray && (right === 'edit' || right === 'waitToEdit')) return false;
  const rights: Right[] = RIGHTS[orderStateOf(state)];
  return rights.includes(right);
}

export const hasUnsavedEdits = (state: DeskState): boolean =>
  MAY_HOLD_EDITS.includes(standingOf(state)) && differsFromSaved(state);

/**
 * Staff may work on the order, or have left the screen before it was sent off or all of it could be saved. What the
 * backend refuses to save is theirs to deal with, and keeps the order from no other till.
 */
export const isInWork = (state: DeskState): boolean =>
  state.isActive ||
  state.busy ||
  state.waitingDishes.length > 0 ||
  (hasUnsavedEdits(state) && !state.isSaveRefused);

/** The order whose lease the desk keeps, or would take. */
export const leasedTabId = (state: DeskState): string | null =>
  (isInWork(state) && !state.loading && state.order.tab?.id) || null;

/** What a lock does not put off. An order that may have been sent off waits for staff, who are told what became of it. */
export const isUnsettled = (state: DeskState): boolean => {
  const standing = standingOf(state);
  return state.busy || standing === 'opening' || (standing !== 'unconfirmed' && isInWork(state));
};

/** Edits that are still to be saved wait for their tab to open, or for its lease to be claimed. */
export const isClaimingToSave = (state: DeskState): boolean =>
  !state.loading &&
  (standingOf(state) === 'opening' || (state.lease.state === 'checking' && hasUnsavedEdits(state)));

/** The unsaved edits, with those that a conflict will never let it save. */
export const isAheadOfBackend = (state: DeskState): boolean =>
  hasUnsavedEdits(state) || (standingOf(state) === 'conflict' && differsFromSaved(state));
