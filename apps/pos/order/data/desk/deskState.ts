import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { Restaurant } from '@/session/model/account';
import type { PosRegister, StaffMember } from '@/session/model/register';
import { isNewTab } from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired, isTabDraftSaved, knownTabDrafts, wasLineSaved } from '@/tabs/data/tabDraftWrites';
import { mergeLine } from '@/tabs/model/orderLines';
import { draftFingerprint, isSameDraft, type TabDraft } from '@/tabs/model/tabDraft';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { Campaign } from '../../model/campaigns/campaign';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { type PricedOrder, priceOrder, quoteOrder } from '../../model/orderPricing';
import { type ShownOrder, shownOrderOf } from '../../model/shownOrder';
import type { LeaseStatus } from '../lease/tabLease';

export type DeskTill = { restaurant: Restaurant; register: PosRegister; staff: StaffMember };

/** What the till tells its desks about the world around them. */
export type Surroundings = {
  /** The order screen is shown. For a desk that also means: with its order. */
  isActive: boolean;
  /** The restaurant's country, for phone numbers. */
  countryCode: string;
  menu: MenuSnapshot | null;
  campaigns: readonly Campaign[];
  campaignsReady: boolean;
  now: Date;
};

/** A dish that was tapped while the desk could not take it. It goes on the desk's order as soon as that can be changed. */
export type WaitingLine = {
  line: TabDraftItem;
  mergeable: boolean;
  /** Tapped while the order was being sent off or left for a new one. If that succeeds, the dish is the next guest's. */
  isForNext?: boolean;
};

export const withLine = (lines: TabDraftItem[], { line, mergeable }: WaitingLine): TabDraftItem[] =>
  mergeable ? mergeLine(lines, line) : [...lines, line];

export type DeskFacts = Surroundings & {
  order: HeldOrder;
  /** Staff have the order up, whichever screen is shown. A lock ends that too. */
  isCurrent: boolean;
  /** The desk may have the device's one lease. */
  hasTurn: boolean;
  /** The order has yet to be read, and nothing of it is written before that. */
  loading: boolean;
  /** Staff are back at the order, which may have ended since or be of an earlier day. What they tap waits until that is known. */
  isBeingChecked: boolean;
  /** One action at a time: checkout, payment, fire, void, create, convert or a delivery edit. */
  busy: boolean;
  guestCountSaving: boolean;
  openingTable: boolean;
  /** The one error text of the order panel. */
  error: string;
  /** Staff have pressed "Checkout", and the order has yet to be claimed and read. */
  isCheckoutDue: boolean;
  /** Set while the checkout is open: the amounts being charged no longer move with the campaigns or the menu. */
  checkoutPrices: PricedOrder | null;
  waitingLines: readonly WaitingLine[];
  /** The last of these failed. If it was not refused, the order may be in the kitchen already. */
  unconfirmed: 'fire' | 'payment' | null;
};

export type DeskState = DeskFacts & {
  priced: PricedOrder;
  lease: LeaseStatus;
  /** The order has changes of this device that the backend is not known to have. */
  isUnsaved: boolean;
  /** The menu is being read again, since it lacks a dish of the order. */
  hasNewDish: boolean;
  shown: ShownOrder;
};

export const INITIAL_FACTS: DeskFacts = {
  isActive: false,
  countryCode: '',
  menu: null,
  campaigns: [],
  campaignsReady: false,
  now: new Date(0),
  order: EMPTY_ORDER,
  isCurrent: false,
  hasTurn: false,
  loading: false,
  isBeingChecked: false,
  busy: false,
  guestCountSaving: false,
  openingTable: false,
  error: '',
  isCheckoutDue: false,
  checkoutPrices: null,
  waitingLines: [],
  unconfirmed: null,
};

const PRICE_INPUTS = ['order', 'menu', 'campaigns', 'now', 'checkoutPrices'] as const;

/** Lines that come out as they were keep their identity, so that their rows are not redrawn. */
export function repriced(facts: DeskFacts, before?: DeskState): PricedOrder {
  if (facts.checkoutPrices) return facts.checkoutPrices;
  if (before && PRICE_INPUTS.every((input) => facts[input] === before[input])) return before.priced;
  const quote = quoteOrder(facts.order, facts);
  const known = indexById(before?.priced.quote.items ?? []);
  const items = quote.items.map((line) => reuseJsonSnapshot(known.get(line.id) ?? line, line));
  const priced = priceOrder(facts.order, { ...quote, items }, facts.menu);
  return before?.order === facts.order ? reuseJsonSnapshot(before.priced, priced) : priced;
}

type Unjudged = Omit<DeskState, 'isUnsaved' | 'hasNewDish' | 'shown'>;

/** An order that is paid, voided, scheduled, gone or somebody else's takes no saves, so nothing waits for one. */
export function hasUnsavedEdits({ order, priced, lease, loading }: Unjudged): boolean {
  const { tab, lines, sealedDraft } = order;
  if (loading) return false;
  // The first lines are waiting for their tab.
  if (!tab) return lines.length > 0;
  const isClosed =
    sealedDraft || isTabDraftRetired(tab.id) || lease.state === 'taken' || lease.state === 'lost';
  return !isClosed && !isTabDraftSaved(tab.id, priced.draft);
}

/** Something that staff have tapped here is not stored yet, or an action of theirs has yet to end. */
export const hasWork = ({ isUnsaved, waitingLines, busy }: DeskState): boolean =>
  isUnsaved || waitingLines.length > 0 || busy;

/** What the backend lacks of an order: these dishes, and whether it is more than that. */
export type Changes = { dishes: readonly TabDraftItem[]; hasMore: boolean };

/**
 * What staff have changed here that the backend's draft lacks, or the last one that is known. If another device has been at
 * the order, the dishes go on it as it is now. Of anything more staff are told that it is lost.
 */
export function ownChanges(
  { order, priced, isUnsaved, loading, lease }: DeskState,
  stored?: TabDraft,
): Changes {
  const { tab, lines } = order;
  const mayHaveChanges = isUnsaved || (lease.state === 'lost' && !loading);
  if (!tab || !mayHaveChanges) return { dishes: [], hasMore: false };
  const isLacking = ({ id }: TabDraftItem) =>
    !wasLineSaved(tab.id, id) && !stored?.items.some((line) => line.id === id);
  const rest = { ...priced.draft, items: priced.draft.items.filter((line) => !isLacking(line)) };
  // A save that went unanswered proves nothing.
  const isThere =
    (stored && isSameDraft(stored, rest)) || knownTabDrafts(tab.id)[0] === draftFingerprint(rest);
  return { dishes: lines.filter(isLacking), hasMore: !isThere };
}

/** No action may start while another runs or the order is in flux. */
export const isDeskIdle = ({ loading, busy }: DeskFacts): boolean => !loading && !busy;

/** Also while the order's lease is only being confirmed: what staff change is saved once that is. */
export const acceptsEdits = ({ lease, loading, order }: DeskState): boolean =>
  !loading && !order.sealedDraft && lease.state !== 'taken' && lease.state !== 'lost';

/**
 * What becomes of a dish that is tapped now. It waits while the desk is at work on the order, or has yet to hear whose it is.
 * Once staff have left the order, that is so until a colleague has.
 */
export function fateOfDish(state: DeskState): 'added' | 'waits' | 'refused' {
  const { order, isCurrent, lease, busy, isBeingChecked, isUnsaved } = state;
  // Staff are back at an order that a colleague may have changed meanwhile: a dish waits until that is known.
  const isComingBack = order.tab && lease.state === 'checking' && !isUnsaved && !isNewTab(order.tab.id);
  if (!busy && !isBeingChecked && !isComingBack && acceptsEdits(state)) return 'added';
  // Nobody looks at an order that has ended, and it takes no more dishes.
  if (!isCurrent && order.tab && isTabDraftRetired(order.tab.id)) return 'refused';
  const isUndecided = lease.state === 'checking' || (lease.state === 'taken' && !isCurrent);
  return !isDeskIdle(state) || isBeingChecked || isUndecided ? 'waits' : 'refused';
}

/** The order as the panel shows it. What staff have tapped is there at once, also while it waits. */
export function orderInSight(state: DeskFacts & { priced: PricedOrder }): ShownOrder {
  const { order, priced, waitingLines, menu, busy } = state;
  if (busy || waitingLines.length === 0) return shownOrderOf(order.tab, priced);
  const withWaiting = { ...order, lines: waitingLines.reduce(withLine, order.lines) };
  return shownOrderOf(order.tab, priceOrder(withWaiting, quoteOrder(withWaiting, state), menu));
}

/** Why the till takes no dish and no change, for staff to read. */
export function refusalOf({ order, lease }: DeskState): string {
  const hasEnded = order.tab && (order.tab.status !== 'open' || isTabDraftRetired(order.tab.id));
  if (hasEnded) return 'It has been paid, sent off or voided.';
  if (order.sealedDraft) return 'This ticket is scheduled to fire and can no longer be changed.';
  if (order.tab && lease.state === 'taken')
    return `Another station is working on ${posTabTitle(order.tab)}. Try again once it has left the order.`;
  return 'Check the order and try again.';
}
