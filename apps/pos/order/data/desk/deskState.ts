import type { Restaurant } from '@/app/session/model/account';
import type { PosRegister, StaffMember } from '@/app/session/model/register';
import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { isNewTab } from '@/tabs/data/posTabDrafts';
import {
  isTabDraftRetired,
  isTabDraftSaved,
  matchesSavedTabDraft,
  wasLineSaved,
} from '@/tabs/data/tabDraftWrites';
import { mergeLine } from '@/tabs/model/orderLines';
import { isSameDraft, type StoredOrder } from '@/tabs/model/tabDraft';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { Campaign } from '../../model/campaigns/campaign';
import type { CampaignQuote } from '../../model/campaigns/campaignPricing';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { type PricedOrder, priceOrder, quoteOrder } from '../../model/orderPricing';
import { type ShownOrder, shownOrderOf } from '../../model/shownOrder';
import type { LeaseStatus } from '../lease/tabLease';

export type DeskTill = { restaurant: Restaurant; register: PosRegister; staff: StaffMember };

/** What the screen tells the desk about the world around it. */
type Surroundings = {
  /** The screen is shown and may talk to the backend. */
  isActive: boolean;
  /** The restaurant's country, for phone numbers. */
  countryCode: string;
  menu: MenuSnapshot | null;
  campaigns: readonly Campaign[];
  campaignsReady: boolean;
  now: Date;
};

/** A dish that was tapped while the desk could not take it. It goes on the order that is there afterwards. */
type WaitingLine = { line: TabDraftItem; mergeable: boolean };

export const withLine = (lines: TabDraftItem[], { line, mergeable }: WaitingLine): TabDraftItem[] =>
  mergeable ? mergeLine(lines, line) : [...lines, line];

export type DeskFacts = Surroundings & {
  order: HeldOrder;
  /** An order is being loaded or created. */
  loading: boolean;
  /** After a swipe the last order stays in sight meanwhile. */
  switchingOrder: boolean;
  /** One action at a time: checkout, payment, fire, void, create, convert or a delivery edit. */
  busy: boolean;
  guestCountSaving: boolean;
  openingTable: boolean;
  /** The one error text of the order panel. */
  error: string;
  /** Set while the checkout is open: the amounts being charged no longer move with the campaigns. */
  checkoutQuote: CampaignQuote | null;
  waitingLines: readonly WaitingLine[];
  /** The last tab whose fire or payment went unanswered, and so may be in the kitchen already. */
  unconfirmed: { tabId: string; by: 'fire' | 'payment' } | null;
};

export type DeskState = DeskFacts & {
  priced: PricedOrder;
  lease: LeaseStatus;
  /** The order has changes of this device that the backend is not known to have. */
  isUnsaved: boolean;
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
  loading: true,
  switchingOrder: false,
  busy: false,
  guestCountSaving: false,
  openingTable: false,
  error: '',
  checkoutQuote: null,
  waitingLines: [],
  unconfirmed: null,
};

const PRICE_INPUTS = ['order', 'menu', 'campaigns', 'now', 'checkoutQuote'] as const;

/** Lines that come out as they were keep their identity, so that their rows are not redrawn. */
export function repriced(facts: DeskFacts, before?: DeskState): PricedOrder {
  if (before && PRICE_INPUTS.every((input) => facts[input] === before[input])) return before.priced;
  const quote = facts.checkoutQuote ?? quoteOrder(facts.order, facts);
  const known = indexById(before?.priced.quote.items ?? []);
  const items = quote.items.map((line) => reuseJsonSnapshot(known.get(line.id) ?? line, line));
  const priced = priceOrder(facts.order, { ...quote, items }, facts.menu);
  return before?.order === facts.order ? reuseJsonSnapshot(before.priced, priced) : priced;
}

type Unjudged = Omit<DeskState, 'isUnsaved' | 'shown'>;

/** An order that is paid, voided, scheduled, gone or somebody else's takes no saves, so nothing waits for one. */
export function hasUnsavedEdits({ order, priced, lease }: Unjudged): boolean {
  const { tab, lines, sealedDraft } = order;
  // The first lines are waiting for their tab.
  if (!tab) return lines.length > 0;
  const isClosed =
    sealedDraft || isTabDraftRetired(tab.id) || lease.state === 'taken' || lease.state === 'lost';
  return !isClosed && !isTabDraftSaved(tab.id, priced.draft);
}

/**
 * What staff have changed here, once another device has been at the order: the dishes that it lacks go on it as it is now.
 * Of anything more they are told that it is lost.
 */
export function ownChanges({ order, priced, isUnsaved }: DeskState, { tab, draft }: StoredOrder) {
  if (!isUnsaved) return { dishes: [], hasMore: false };
  const isLacking = ({ id }: TabDraftItem) =>
    !wasLineSaved(tab.id, id) && !draft.items.some((line) => line.id === id);
  const rest = { ...priced.draft, items: priced.draft.items.filter((line) => !isLacking(line)) };
  return {
    dishes: order.lines.filter(isLacking).map((line) => ({ line, mergeable: true })),
    hasMore: !isSameDraft(draft, rest) && !matchesSavedTabDraft(tab.id, rest),
  };
}

/** No action may start while another runs or the order is in flux. */
export const isDeskIdle = ({ loading, busy }: DeskFacts): boolean => !loading && !busy;

/** Also while the order's lease is only being confirmed: what staff change is saved once that is. */
export const acceptsEdits = ({ lease, loading, order }: DeskState): boolean =>
  !loading && !order.sealedDraft && lease.state !== 'taken' && lease.state !== 'lost';

export function acceptsLines(state: DeskState): boolean {
  const { order, lease, busy, isUnsaved } = state;
  // Staff are back at an order that a colleague may have changed meanwhile: a dish waits until that is known.
  const isComingBack = order.tab && lease.state === 'checking' && !isUnsaved && !isNewTab(order.tab.id);
  return !busy && !isComingBack && acceptsEdits(state);
}

/** The desk is at work on the order, or has yet to hear whose it is. */
export const mustLinesWait = (state: DeskState): boolean =>
  !isDeskIdle(state) || (state.lease.state === 'checking' && !acceptsLines(state));

/**
 * The order as the panel shows it. What staff have tapped is there at once, also while it waits: with the order that it
 * waits for, or by itself as long as another order is on its way.
 */
export function orderInSight(state: DeskFacts & { priced: PricedOrder }): ShownOrder {
  const { order, priced, waitingLines, menu } = state;
  const isAnother = state.loading && !state.switchingOrder;
  if (!isAnother && (!isDeskIdle(state) || waitingLines.length === 0)) return shownOrderOf(order.tab, priced);
  const shown = isAnother ? EMPTY_ORDER : order;
  const withWaiting = { ...shown, lines: waitingLines.reduce(withLine, shown.lines) };
  return shownOrderOf(shown.tab, priceOrder(withWaiting, quoteOrder(withWaiting, state), menu));
}

/** Why the till takes no dish and no change, for staff to read. */
export function refusalOf({ order, lease }: DeskState): string {
  if (order.sealedDraft) return 'This ticket is scheduled to fire and can no longer be changed.';
  if (order.tab && lease.state === 'taken')
    return `Another station is working on ${posTabTitle(order.tab)}. Try again once it has left the order.`;
  return 'Check the order and try again.';
}
