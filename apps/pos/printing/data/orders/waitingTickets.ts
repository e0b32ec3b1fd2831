import { getSupabaseClient } from '@/app/backend/client';
import { isPosOffline } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { backendNow } from '@/lib/backendTime';
import { hasPassed } from '@/lib/hasPassed';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import { isUnpaid } from '@/payments/model/placedOrder';
import { atTableInTitle } from '@/tabs/data/atCurrentTable';
import { firedDedupKey } from '../../model/documents/firedTicketDocument';
import type { PrintDocument, PrintedOrder } from '../../model/documents/printDocument';
import type { PrintJob } from '../../model/jobs/printJob';

/** Shorter than that, and the ticket is on its first way to the printer. */
export const WAITING_MS = 30_000;
const DEADLINE_MS = 3_000;
/** The keys of kitchen tickets that print by themselves. The kitchen has what staff print on purpose. */
const TICKET_KEY = /^(?:pos-fire|cash-kitchen|online):([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/;

/**
 * The orders of a ticket that has waited for its printer, as they are now: one may have been voided or unfired, and
 * printed all the same it would be cooked, or its party may have moved. In doubt none, and the ticket prints as it was
 * stored.
 */
export async function ordersOfWaitingTicket(job: PrintJob, document: PrintDocument): Promise<LooseRecord[]> {
  const [, orderId] = TICKET_KEY.exec(job.dedup_key ?? '') ?? [];
  const ids = document.orderIds ?? (orderId ? [orderId] : []);
  if (ids.length === 0 || isPosOffline()) return [];
  // It may have been long in coming to this device, which slept or had no answer. A whole table's does not tell.
  const sentOffAt = Date.parse(document.checkout?.payment.completedAt ?? '') || 0;
  const wasLate = backendNow() - sentOffAt > WAITING_MS;
  if (!wasLate && !hasPassed(Date.parse(job.created_at), WAITING_MS)) return [];
  const orders = () =>
    getSupabaseClient()
      .from('orders')
      .select('status, payment_status, placed_at, scheduled_for, kds_completed_at, fulfillment_snapshot')
      .eq('restaurant_id', job.restaurant_id)
      .in('id', ids);
  return readWithDeadline((signal) => answerOf(orders(), signal), undefined, DEADLINE_MS).then(
    objects,
    () => [],
  );
}

/** A kitchen that has had no paper for so long has cooked without: last night's tickets must not look like new ones. */
const LONG_AGO_MS = 3_600_000;

export function mayBeCooked(order: LooseRecord): boolean {
  const { may_have_ticket, accepted_at } = object(order.fulfillment_snapshot);
  if (order.kds_completed_at || may_have_ticket) return true;
  // Nobody cooks what has yet to be accepted, by the kitchen or with this ticket, which can take a while.
  if (order.status === 'pending' || order.status === 'payment_confirmed') return false;
  const dueAt = text(order.scheduled_for) || text(accepted_at) || text(order.placed_at);
  return backendNow() - Date.parse(dueAt) > LONG_AGO_MS;
}

const HALF_A_DAY_MS = 12 * LONG_AGO_MS;

/**
 * A fired ticket that has waited since another day. A kitchen without a printer cooks from the display, and on the day that
 * it gets one must not be handed all of them. The job alone is no proof: the tablet's clock may have been put right since.
 */
export function isOldFire({ created_at }: PrintJob, { checkout, dedupKey }: PrintDocument): boolean {
  const dueAt = checkout?.order.scheduledFor || checkout?.payment.completedAt || '';
  return (
    dedupKey.startsWith(firedDedupKey('')) &&
    backendNow() - Date.parse(dueAt) > HALF_A_DAY_MS &&
    hasPassed(Date.parse(created_at), HALF_A_DAY_MS)
  );
}

/** What a ticket says, with the table and the payment that its order has by now. */
export async function broughtUpToDate(
  { order, payment }: PrintedOrder,
  now: LooseRecord,
): Promise<PrintedOrder> {
  const title = text(object(now.fulfillment_snapshot).ticket_title);
  const moved = await atTableInTitle(order, title);
  return {
    order: {
      ...moved,
      ticketTitle: order.ticketTitle && (title || order.ticketTitle),
      mayBeSecondTicket: order.mayBeSecondTicket || mayBeCooked(now),
    },
    payment:
      payment.paymentStatus === 'unpaid' && !isUnpaid(now) ? { ...payment, paymentStatus: 'paid' } : payment,
  };
}
