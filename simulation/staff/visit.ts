import type { SerialQueue } from '@/lib/serialQueue';
import type { Tender } from '@/payments/data/posPayments';
import type { PriceOf } from '../menuPrices';
import type { Saboteur } from '../saboteur';
import type { Guest } from '../script';
import type { Till } from '../till';

const CASH_HANDED_OVER = 10_000;

/** Where guests are served. */
export interface Station {
  till: Till;
  saboteur: Saboteur;
  priceOf: PriceOf;
  /** The one tablet that every station's staff may borrow, in turn. */
  handheld: { till: Till; saboteur: Saboteur; inTurn: SerialQueue };
}

/** What staff remember of serving one guest. Beyond this they know only what the screens would show them. */
export interface Visit extends Station {
  /** Also names the guest's table session, and the request for its ticket. */
  id: string;
  guest: Guest;
  tabId: string | null;
  /** Where the guest sits now, if at a table. */
  table: string;
  /** Where they sat when the kitchen may have had their ticket. */
  earlierTable?: string;
  /** What the guest has asked this till's staff for. */
  ordered: string[];
  /** What they have asked of somebody else, and this till's staff know nothing of. */
  orderedElsewhere: string[];
  /** The tills that have confirmed to staff that the guest's money is theirs. */
  paidAt: Set<string>;
  refundedMinor: number;
  /** What was seen to go wrong while they were served. */
  complaints: string[];
  /** The faults that struck meanwhile. */
  struck: string[];
}

export function beginVisit(station: Station, guest: Guest): Visit {
  return {
    ...station,
    id: crypto.randomUUID(),
    guest,
    tabId: null,
    table: station.till.tables[0] ?? '',
    ordered: [...guest.dishes],
    orderedElsewhere: [],
    paidAt: new Set(),
    refundedMinor: 0,
    complaints: [],
    struck: [],
  };
}

export const dishesOf = ({ ordered, orderedElsewhere }: Visit) => [...ordered, ...orderedElsewhere];
export const dueMinorOf = (visit: Visit) => visit.priceOf(dishesOf(visit));

export async function orderIdOf({ till, tabId }: Visit): Promise<string> {
  const [order] = await till.restaurant.sql<{ id: string }>('select id from orders where pos_tab_id = $1', [
    tabId,
  ]);
  if (!order) throw new Error('The order has not reached the kitchen.');
  return order.id;
}

/** Staff read the charge screen's amount out, and key it into the card reader. */
export function ask(visit: Visit, shownMinor: number): void {
  const dueMinor = dueMinorOf(visit);
  if (shownMinor !== dueMinor) visit.complaints.push(`was asked for ${shownMinor} and owed ${dueMinor}`);
}

export function tenderOf({ tender, tipMinor }: Guest): Tender {
  const cashReceivedAmountMinor = tender === 'cash' ? CASH_HANDED_OVER : 0;
  return { method: tender, cashReceivedAmountMinor, tipAmountMinor: tipMinor };
}
