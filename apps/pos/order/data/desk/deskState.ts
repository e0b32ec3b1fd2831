import type { Restaurant } from '@/app/session/model/account';
import type { PosRegister, StaffMember } from '@/app/session/model/register';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { Campaign } from '../../model/campaigns/campaign';
import type { CampaignQuote } from '../../model/campaigns/campaignPricing';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { type PricedOrder, priceOrder, quoteOrder } from '../../model/orderPricing';
import type { Tab } from '../../model/tab';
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
  campaignsError: string | null;
  now: Date;
};

/** A dish that was tapped while the desk was busy with its order. */
export type WaitingDish = {
  line: TabDraftItem;
  mergeable: boolean;
  /** The order that it is meant for: null while that is still to come up. */
  tabId: string | null;
  /** What staff know that order as. */
  orderTitle: string;
  /** It was tapped while that order was being sent off, and goes on the next one if it has gone. */
  mayBeForNext: boolean;
};

/** The order that is to take the place of the one on the screen. Any dish tapped meanwhile is meant for it. */
export type ComingOrder = {
  /** What staff know it as. Null for one that comes up by itself. */
  title: string | null;
  /** After a swipe the last order stays in sight until it is there. */
  by: 'swipe' | 'desk';
};

/** Staff have yet to read this before they go on with the order on the screen. */
export type Astray = {
  reason: string;
  /** What they know that order as. Once it has left the screen, its new name is no news. */
  formerTitle?: string;
  /** Who was at it before somebody else unlocked the till. */
  server?: StaffMember;
};

/** Where somebody left the till, whom a colleague has followed there since. */
export type Place = {
  staff: StaffMember;
  /** The order that they were at. */
  tab: Tab | null;
  /** What they had yet to read then. */
  astray: Astray | null;
};

/** Before a power cut is dealt with, the device keeps what was left then. */
type Interruption = {
  by: 'power cut' | 'lock';
  /** By the backend's time. */
  at: number;
};

export type DeskFacts = Surroundings & {
  /** What the desk still has to recover from. */
  interruption: Interruption | null;
  order: HeldOrder;
  /** The same order as the backend is last known to have it. */
  saved: HeldOrder;
  /** The backend has refused to save it as it is now. */
  isSaveRefused: boolean;
  waitingDishes: readonly WaitingDish[];
  /** Those for an order that staff have swiped to before the last one had opened. They wait for the swipe to begin. */
  swipedDishes: readonly WaitingDish[];
  /** A tab is being loaded or created. */
  loading: boolean;
  /** One action at a time: checkout, payment, fire, void, create, convert or a delivery edit. */
  busy: boolean;
  /** There is one whenever the desk is loading, and also while a chosen order waits for the desk to end its work. */
  nextOrder: ComingOrder | null;
  /** What staff know the order as that another screen has handed over. It comes after the next one. */
  handedTitle: string | null;
  guestCountSaving: boolean;
  openingTable: boolean;
  /** The one error text of the order panel. */
  error: string;
  /** Set while the checkout is open: the amounts being charged no longer move with the campaigns. */
  checkoutQuote: CampaignQuote | null;
  /** The tab that staff have opened here, taken up or had before a lock, until the screen switches to another. */
  ownTabId: string | null;
  /** When staff last chose the order, by the backend's time. */
  chosenAt: number;
  /** The tab that has come up by itself, or that a colleague has left here, for as long as nobody works on it here. */
  unaskedTabId: string | null;
  /** The tab that another screen last handed over: a cook's or a waiter's look at it, rather than an order being taken. */
  visitedTabId: string | null;
  /** The tab that may have been fired, paid or converted without this screen hearing of it. */
  unconfirmedTabId: string | null;
  /** Why staff may take the order on the screen for another one, until they choose an order or go on with this. */
  astray: Astray | null;
  /** Of those who share the till, the last one last. */
  places: readonly Place[];
  /** Rises when a dish that is still being chosen would land on another order than the one it was meant for. */
  orderSerial: number;
};

export type DeskState = DeskFacts & {
  priced: PricedOrder;
  lease: LeaseStatus;
  /** The one that staff are waiting for. */
  comingOrder: ComingOrder | null;
};

/** Whichever order comes up by itself. */
export const NEXT_ORDER: ComingOrder = { title: null, by: 'desk' };
export const UNNAMED_ORDER = 'The order it was meant for';

export const INITIAL_FACTS: DeskFacts = {
  isActive: false,
  countryCode: '',
  menu: null,
  campaigns: [],
  campaignsReady: false,
  campaignsError: null,
  now: new Date(0),
  interruption: { by: 'power cut', at: 0 },
  order: EMPTY_ORDER,
  saved: EMPTY_ORDER,
  isSaveRefused: false,
  waitingDishes: [],
  swipedDishes: [],
  loading: true,
  busy: false,
  nextOrder: NEXT_ORDER,
  handedTitle: null,
  guestCountSaving: false,
  openingTable: false,
  error: '',
  checkoutQuote: null,
  ownTabId: null,
  chosenAt: 0,
  unaskedTabId: null,
  visitedTabId: null,
  unconfirmedTabId: null,
  astray: null,
  places: [],
  orderSerial: 0,
};

export const comingOrderOf = ({ handedTitle, nextOrder }: DeskFacts): ComingOrder | null =>
  handedTitle === null ? nextOrder : { title: handedTitle, by: 'desk' };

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
