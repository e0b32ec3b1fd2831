import type { Restaurant } from '@/app/session/model/account';
import type { PosRegister, StaffMember } from '@/app/session/model/register';
import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { isTabDraftRetired, matchesSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import type { Campaign } from '../../model/campaigns/campaign';
import type { CampaignQuote } from '../../model/campaigns/campaignPricing';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { type PricedOrder, priceOrder, quoteOrder } from '../../model/orderPricing';
import type { LeaseStatus } from '../lease/tabEditingLock';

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

/** A dish that was tapped while the desk was busy. It goes on the order that is there afterwards. */
type WaitingLine = { line: TabDraftItem; mergeable: boolean };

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
  /** The tab that staff have opened here, or had before a lock, until the screen switches to another. */
  ownTabId: string | null;
  waitingLines: readonly WaitingLine[];
  /** The last tab whose fire or payment went unanswered, and so may be in the kitchen already. */
  unconfirmed: { tabId: string; by: 'fire' | 'payment' } | null;
};

export type DeskState = DeskFacts & {
  priced: PricedOrder;
  lease: LeaseStatus;
  /** The order has changes of this device that the backend is not known to have. */
  isUnsaved: boolean;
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
  ownTabId: null,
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

type Unjudged = Omit<DeskState, 'isUnsaved'>;

/** Whether anything on the screen can be this device's own work. */
const mayHoldEdits = ({ lease, order, ownTabId }: Unjudged): boolean =>
  order.tab !== null && (lease.hasOwned || order.tab.id === ownTabId);

/** An order that is paid, voided, scheduled or lost to a conflict takes no more saves, so nothing waits for one. */
export function hasUnsavedEdits(state: Unjudged): boolean {
  const { tab, lines, sealedDraft } = state.order;
  // The first lines are waiting for their tab.
  if (!tab) return lines.length > 0;
  if (!mayHoldEdits(state) || isTabDraftRetired(tab.id) || sealedDraft || state.lease.state === 'lost')
    return false;
  return !matchesSavedTabDraft(tab.id, state.priced.draft, false);
}

/** The first lines are waiting for their tab, and would be left behind without it. */
export const isOpeningTab = ({ order }: DeskFacts): boolean => order.tab === null && order.lines.length > 0;

/** No action may start while another runs or the order is in flux. */
export const isDeskIdle = ({ loading, busy }: DeskFacts): boolean => !loading && !busy;

/** A dish can be added while the order's lease is only being confirmed. It is saved once that is. */
export function acceptsLines(state: DeskState): boolean {
  const { lease } = state;
  const isReconnecting = mayHoldEdits(state) && (lease.state === 'checking' || lease.state === 'error');
  return isDeskIdle(state) && (lease.editable || isReconnecting);
}

/** The desk is at work on the order, or has yet to hear whose it is. */
export const mustLinesWait = (state: DeskState): boolean =>
  !isDeskIdle(state) || (state.lease.state === 'checking' && !acceptsLines(state));

/** Whatever this device did to the order could not be saved now, so a swipe would leave it behind. */
export function isCutOff(state: DeskState): boolean {
  if (state.lease.editable) return false;
  return state.lease.state === 'locked' ? state.isUnsaved : mayHoldEdits(state);
}
