import { getSupabaseClient } from '@/backend/client';
import { isPosOffline } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf } from '@/backend/rpc';
import { backendNow } from '@/lib/backendTime';
import { errorMessage } from '@/lib/errors';
import { objects, text } from '@/lib/looseValues';
import { kitchenDayFilter, LAST_ORDERS_MS } from '@/tabs/model/businessDay';
import { isCalledOff } from '@/tabs/model/placedOrder';
import { firedDedupKey } from '../../model/documents/firedTicketDocument';
import { jobDocument, NOT_SENT_MARKER, type PrintJob } from '../../model/jobs/printJob';
import { loadPrintedLocation } from './storedOrders';

/** Short, because the kitchen's paper waits for these reads. */
const DEADLINE_MS = 3_000;
/** Sooner than that, a print is on its first way to the printer. */
const WAITING_MS = 30_000;
const HALF_A_DAY_MS = 12 * 3_600_000;

/** The order of what prints by itself for one. */
export const orderIdOf = ({ dedup_key }: PrintJob) =>
  /^(?:pos-fire|cash-kitchen|online):([0-9a-f-]{36})/.exec(dedup_key ?? '')?.[1] ?? null;

async function readOrders(restaurantId: string, orderIds: string[], life?: AbortSignal) {
  const columns = 'id,status,kds_completed_at,scheduled_for';
  const orders = getSupabaseClient().from('orders').select(columns).eq('restaurant_id', restaurantId);
  return objects(
    await readWithDeadline((signal) => answerOf(orders.in('id', orderIds), signal), life, DEADLINE_MS),
  );
}

/** Those of the orders that have been declined, cancelled or voided. */
export async function calledOffOrderIds(restaurantId: string, orderIds: string[], life?: AbortSignal) {
  const orders = await readOrders(restaurantId, orderIds, life);
  return orders.filter(isCalledOff).map(({ id }) => text(id));
}

/** As on the kitchen's display, the last orders outlive their business day by some hours. */
async function isOfEarlierDay(restaurantId: string, wantedAt: string): Promise<boolean> {
  const now = backendNow();
  if (now - Date.parse(wantedAt) < LAST_ORDERS_MS) return false;
  const load = (signal: AbortSignal) => loadPrintedLocation(restaurantId, signal);
  const { operating_hours, timezone } = await readWithDeadline(load, undefined, DEADLINE_MS);
  return !kitchenDayFilter(operating_hours, text(timezone), now)(wantedAt);
}

/**
 * Whether nobody wants a print any more that had to wait for its printer: its order was called off, is ready or of an
 * earlier day. What staff send by hand is held back only if the order was called off.
 */
export async function isUnwantedByNow(job: PrintJob, interactive: boolean): Promise<boolean> {
  const { restaurant_id, kind, created_at } = job;
  const orderId = orderIdOf(job);
  const { firedAt, checkout } = jobDocument(job);
  // A tablet that was away as the order was paid or fired stores its ticket only on its return.
  const sentOffAt = (kind === 'kitchen' && (firedAt ?? checkout?.payment.completedAt)) || '';
  const waitedMs = Math.max(Date.now() - Date.parse(created_at), backendNow() - Date.parse(sentOffAt) || 0);
  const printsInDoubt = interactive || waitedMs < LAST_ORDERS_MS;
  if (waitedMs < WAITING_MS || (printsInDoubt && isPosOffline())) return false;
  try {
    const [order = {}] = orderId ? await readOrders(restaurant_id, [orderId]) : [];
    if (kind === 'kitchen' && isCalledOff(order)) return true;
    if (interactive) return false;
    if (kind === 'kitchen' && order.kds_completed_at) return true;
    // The device's clock, which stamped the job, can be a day off.
    const wantedAt = new Date(backendNow() - waitedMs).toISOString();
    return await isOfEarlierDay(restaurant_id, text(order.scheduled_for) || wantedAt);
  } catch (error) {
    if (printsInDoubt) return false;
    // A tablet that has just been woken may not be online yet, and would print all of last night.
    throw new Error(`${NOT_SENT_MARKER} ${errorMessage(error)}`);
  }
}

/** A kitchen whose printer has gone cooks from the display, and its next one must not be handed the tickets of weeks. */
export const isForgotten = ({ dedup_key, created_at }: PrintJob): boolean =>
  Boolean(dedup_key?.startsWith(firedDedupKey(''))) && Date.now() - Date.parse(created_at) > HALF_A_DAY_MS;
