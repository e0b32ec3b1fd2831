/*
 * Turns loosely typed feed rows into the orders that the kitchen's cards, filters and counts work
 * from, with empty texts, nulls or zeros where a row lacks usable values. The projector remembers
 * one view per row object, which pays off because merging feeds keeps the identity of unchanged
 * rows. Completion depends on the clock as well as the row, so it is worked out again on each
 * call.
 */
import { storedConfiguration } from '@/item-config/model/storedConfiguration';
import { backendNow } from '@/lib/backendTime';
import { compareText } from '@/lib/collections';
import { type LooseRecord, object, objects, text, wholeNumber } from '@/lib/looseValues';
import type { FeedVariation, KitchenFeed, KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import { type KitchenDetailRow, kitchenDetailRows } from './kitchenDetailRows';
import type { PrepStatus } from './prepStatus';

export type KitchenOrderItem = {
  id: string;
  /** The same for every line of one dish: all-day counts and the item filter go by it. */
  key: string;
  title: string;
  quantity: number;
  totalMinor: number | null;
  urgent: boolean;
  prepStatus: PrepStatus;
  /**
   * Zero is a real prep time; null stands for a missing, negative or unusable one.
   */
  prepTimeMinutes: number | null;
  details: KitchenDetailRow[];
};

/** The kitchen's view of one order. Texts that the row lacks are empty. */
export type KitchenOrder = {
  id: string;
  customerName: string;
  ticketTitle: string;
  number: string;
  tab: string;
  status: string;
  unpaid: boolean;
  fulfillment: string;
  placedAt: string;
  scheduledFor: string;
  completed: boolean;
  /**
   * May lie ahead of now while `completed` is still false; that gap is the time for undoing.
   */
  completedAt: string;
  revision: number;
  note: string;
  raw: KitchenOrderRow;
  items: KitchenOrderItem[];
};

/** A completion time may lie ahead, which leaves the card up for a moment after its last item is ready. */
function isCompleted(row: KitchenOrderRow, now: number): boolean {
  // Comes first, so that a queued action keeps the order open even after its completion time has
  // passed.
  if (row.kds_pending === true) return false;
  if (row.kds_completed_at === null) return false;
  // Testing for the key tells a missing column, where the status decides, from a null one. A time
  // that cannot be parsed gives NaN, which compares as false and leaves the order open.
  if ('kds_completed_at' in row) return Date.parse(text(row.kds_completed_at)) <= now;
  return row.status === 'in_delivery' || row.status === 'delivered';
}

function ticketNumber(row: KitchenOrderRow): string {
  // The first number above zero wins: a session number of 0 with a daily number of 17 gives "17".
  const counted = [row.session_ticket_number, row.daily_order_number].find((n) => (wholeNumber(n) ?? 0) > 0);
  if (counted) return String(counted);
  return /^\d+$/.test(text(row.order_number)) ? text(row.order_number) : '—';
}

function projectItem(row: LooseRecord, variations: readonly FeedVariation[]): KitchenOrderItem {
  const configuration = storedConfiguration(row.configuration_snapshot);
  const prepTime = wholeNumber(object(row.configuration_snapshot).prepTimeMinutes);
  return {
    id: text(row.id),
    key: text(row.source_item_id) || text(row.title_snapshot),
    title: text(row.title_snapshot),
    quantity: Number(row.quantity) || 0,
    totalMinor: wholeNumber(row.total_minor),
    urgent: configuration.expedited === true,
    prepStatus: row.kds_status === 'working' || row.kds_status === 'ready' ? row.kds_status : 'pending',
    prepTimeMinutes: prepTime !== null && prepTime >= 0 ? prepTime : null,
    details: kitchenDetailRows(configuration, variations),
  };
}

/**
 * Missing positions subtract to NaN, which becomes 0 and leaves those items in the row's order. An
 * empty note on the row still wins over the fulfillment's note, because the check is on its type.
 */
function projectOrder(row: KitchenOrderRow, variations: readonly FeedVariation[], now: number): KitchenOrder {
  const fulfillment = object(row.fulfillment_snapshot);
  return {
    id: text(row.id),
    customerName: text(object(row.customer_snapshot).full_name),
    ticketTitle: text(fulfillment.ticket_title),
    number: ticketNumber(row),
    tab: typeof fulfillment.tab_number === 'number' ? `T ${fulfillment.tab_number}` : '',
    status: text(row.status),
    unpaid: row.payment_status === 'not_paid' && fulfillment.pay_later === true,
    fulfillment: text(row.fulfillment_type),
    placedAt: text(row.placed_at),
    scheduledFor: text(row.scheduled_for),
    completed: isCompleted(row, now),
    completedAt: text(row.kds_completed_at),
    revision: Number(row.kds_revision) || 0,
    note: typeof row.note === 'string' ? row.note : text(fulfillment.note),
    raw: row,
    items: objects(row.order_items)
      .sort((a, b) => Number(a.position) - Number(b.position) || 0)
      .map((item) => projectItem(item, variations)),
  };
}

/**
 * The id comes last so that equal times and numbers still sort the same way each time. A dash for
 * a number counts as 0.
 */
function compareKitchenOrders(a: KitchenOrder, b: KitchenOrder): number {
  return (
    (Date.parse(a.placedAt) || 0) - (Date.parse(b.placedAt) || 0) ||
    (Number(a.number) || 0) - (Number(b.number) || 0) ||
    compareText(a.id, b.id)
  );
}

/** Answers a feed's orders in ticket order. A row keeps its view while it lives, so that its card is not redrawn. */
export function createKitchenOrderProjector() {
  // Weak keys let a view go together with its row once the feed has dropped it.
  let views = new WeakMap<KitchenOrderRow, KitchenOrder>();
  let variations: FeedVariation[] | undefined;

  return (feed: KitchenFeed, now: number): KitchenOrder[] => {
    // Item details hold option titles taken from the variations, so a new list makes every
    // remembered view stale. The check is by identity, so an equal copy of the list also rebuilds
    // them all.
    if (feed.variations !== variations) views = new WeakMap();
    variations = feed.variations;
    return feed.orders
      .map((row) => {
        const known = views.get(row) ?? projectOrder(row, feed.variations, now);
        const completed = isCompleted(row, now);
        // The copy keeps the same `items`, so only the order object is new when the completion
        // time passes.
        const view = known.completed === completed ? known : { ...known, completed };
        // Stored again so that the next call finds the changed view and returns that same object.
        views.set(row, view);
        return view;
      })
      .sort(compareKitchenOrders);
  };
}

/** For a feed that is looked at only once. */
export const kitchenOrders = (feed: KitchenFeed, now = backendNow()): KitchenOrder[] =>
  createKitchenOrderProjector()(feed, now);
