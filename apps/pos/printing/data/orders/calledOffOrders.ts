import { getSupabaseClient } from '@/app/backend/client';
import { isPosOffline } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { objects, text } from '@/lib/looseValues';
import { isCalledOff } from '@/tabs/model/placedOrder';
import { firedDedupKey } from '../../model/documents/firedTicketDocument';
import type { PrintJob } from '../../model/jobs/printJob';

/** Short, because the kitchen's paper waits for this read. */
const DEADLINE_MS = 3_000;
/** Sooner than that, a ticket is on its first way to the printer. */
const WAITING_MS = 30_000;
const HALF_A_DAY_MS = 12 * 3_600_000;

/** The keys of the kitchen tickets that a till prints by itself, of one order each. */
const TICKET_KEY = /^(?:pos-fire|cash-kitchen):([0-9a-f-]{36})/;

/** Those of the orders that have been declined, cancelled or voided. */
export async function calledOffOrderIds(restaurantId: string, orderIds: string[], life?: AbortSignal) {
  const orders = getSupabaseClient().from('orders').select('id,status').eq('restaurant_id', restaurantId);
  const rows = await readWithDeadline(
    (signal) => answerOf(orders.in('id', orderIds), signal),
    life,
    DEADLINE_MS,
  );
  return objects(rows)
    .filter(isCalledOff)
    .map(({ id }) => text(id));
}

/** Whether nobody wants the dishes of a ticket any more that had to wait for its printer. In doubt it prints. */
export async function isCalledOffByNow({ restaurant_id, dedup_key, created_at }: PrintJob): Promise<boolean> {
  const [, orderId] = TICKET_KEY.exec(dedup_key ?? '') ?? [];
  if (!orderId || isPosOffline() || Date.now() - Date.parse(created_at) < WAITING_MS) return false;
  return (await calledOffOrderIds(restaurant_id, [orderId]).catch(() => [])).length > 0;
}

/** A kitchen without a printer cooks from the display, and its first one must not be handed the tickets of weeks. */
export const isOfAnotherDay = ({ dedup_key, created_at }: PrintJob): boolean =>
  Boolean(dedup_key?.startsWith(firedDedupKey(''))) && Date.now() - Date.parse(created_at) > HALF_A_DAY_MS;
