import { backendNow } from '@/lib/backendTime';
import { indexById } from '@/lib/collections';
import { object, text } from '@/lib/looseValues';
import type { KitchenFeed, KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import { mergeKitchenFeed } from './mergeKitchenFeed';

// The three ways in which news reaches a held feed: the index, complete rows, and a change event.

const DAY_MS = 86_400_000;
const TAKEN_STATUSES: unknown[] = ['accepted', 'in_delivery', 'delivered'];
const KITCHEN_STATUSES: unknown[] = ['pending', 'payment_confirmed', ...TAKEN_STATUSES];

/** Orders whose rows are about to change again. */
export interface Unsettled {
  /** With actions on their way to the backend. */
  pendingIds: ReadonlySet<string>;
  /** Waiting to be read by id. */
  dueIds: ReadonlySet<string>;
}

const idOf = (row: KitchenOrderRow) => String(row.id);
const rowsById = (rows: KitchenOrderRow[]) => new Map(rows.map((row) => [idOf(row), row]));

export const findRow = (feed: KitchenFeed | null, id: string) => feed?.orders.find((row) => idOf(row) === id);

export const lacksDetails = (row: KitchenOrderRow) => Boolean(row.kds_summary || row.kds_needs_details);

export const revisionOf = (row: KitchenOrderRow) => Number(row.kds_revision) || 0;

function isNewer(row: KitchenOrderRow, other: KitchenOrderRow): boolean {
  return revisionOf(row) > revisionOf(other) || text(row.updated_at) > text(other.updated_at);
}

/** Whether a row belongs on the kitchen display. */
export function eligible(row: KitchenOrderRow): boolean {
  if (!KITCHEN_STATUSES.includes(row.status)) return false;
  if (row.payment_status === 'not_paid' && object(row.fulfillment_snapshot).pay_later === true) return true;
  if (!row.kds_completed_at) return true;
  const sinceCompleted = backendNow() - Date.parse(text(row.kds_completed_at));
  return sinceCompleted < 0 || (TAKEN_STATUSES.includes(row.status) && sinceCompleted <= DAY_MS);
}

function withIndexRow(held: KitchenOrderRow | undefined, listed: KitchenOrderRow): KitchenOrderRow {
  if (!held) return listed;
  if (isNewer(held, listed) || held.updated_at === listed.updated_at) return held;
  if (held.kds_summary) return listed;
  // Details are read only for cards on view, so whatever decides which view an order is in is taken over now.
  const completion = 'kds_completed_at' in listed && { kds_completed_at: listed.kds_completed_at };
  return { ...held, ...completion, payment_status: listed.payment_status, kds_needs_details: true };
}

/** The index says which orders there are. Details already held stay until they have been read again. */
export function mergeIndex(held: KitchenFeed | null, index: KitchenFeed, { pendingIds, dueIds }: Unsettled) {
  const unlisted = rowsById(held?.orders ?? []);
  const orders = index.orders.map((listed) => {
    const row = withIndexRow(unlisted.get(idOf(listed)), listed);
    unlisted.delete(idOf(listed));
    return row;
  });
  orders.push(...[...unlisted.values()].filter((row) => dueIds.has(idOf(row))));
  const next = { ...index, orders, variations: held?.variations ?? [], groups: held?.groups ?? [] };
  return mergeKitchenFeed(held, next, pendingIds);
}

const unionById = <Entry extends { id: string }>(held: Entry[], fresh: Entry[]) => [
  ...indexById([...held, ...fresh]).values(),
];

/** Takes in the complete rows of the asked orders. One that the answer lacks has gone. */
export function mergeDetails(
  held: KitchenFeed,
  answer: KitchenFeed,
  askedIds: ReadonlySet<string>,
  { pendingIds, dueIds }: Unsettled,
): KitchenFeed {
  const answered = rowsById(answer.orders);
  const orders = held.orders.flatMap((row) => {
    const id = idOf(row);
    const fresh = answered.get(id);
    answered.delete(id);
    if (!askedIds.has(id) || pendingIds.has(id)) return [row];
    if (!fresh) return [];
    if (isNewer(row, fresh) || dueIds.has(id)) return [row];
    return eligible(fresh) ? [fresh] : [];
  });
  orders.push(...[...answered.values()].filter(eligible));
  const variations = unionById(held.variations, answer.variations);
  const groups = unionById(held.groups, answer.groups);
  return mergeKitchenFeed(held, { ...held, orders, variations, groups }, pendingIds);
}

/** The feed with a row in place of the one of its order; the same feed when it does not hold that order. */
export function replaceRow(feed: KitchenFeed, next: KitchenOrderRow): KitchenFeed {
  const held = findRow(feed, idOf(next));
  return held ? { ...feed, orders: feed.orders.map((row) => (row === held ? next : row)) } : feed;
}

/**
 * Shows a change event at once. It carries no items, so the row keeps the revision that its items have. One without
 * details waits for them: among the open tickets, it would take all that follow it off the display meanwhile.
 */
export function patchFeed(feed: KitchenFeed, columns: KitchenOrderRow): KitchenFeed {
  const held = findRow(feed, idOf(columns));
  if (!held || held.kds_summary || isNewer(held, columns)) return feed;
  const patched = { ...held, ...columns, kds_needs_details: true, kds_revision: held.kds_revision };
  if (eligible(patched)) return replaceRow(feed, patched);
  return { ...feed, orders: feed.orders.filter((row) => row !== held) };
}
