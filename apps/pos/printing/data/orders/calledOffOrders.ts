import { getSupabaseClient } from '@/app/backend/client';
import { isPosOffline } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { objects } from '@/lib/looseValues';
import { isCalledOff } from '@/payments/model/placedOrder';
import type { PrintJob } from '../../model/jobs/printJob';

/** Shorter than that, and the job is on its first way to the printer. */
const WAITING_MS = 30_000;
const DEADLINE_MS = 3_000;
/** The keys of kitchen tickets that print by themselves. The kitchen has what staff print on purpose. */
const TICKET_KEY = /^(?:pos-fire|cash-kitchen|online):([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})/;

/**
 * Whether a ticket's order was voided or unfired while the ticket waited for its printer. Printed all the same, it would
 * be cooked, and twice if the order has been fired anew. In doubt it counts as wanted.
 */
export async function wasCalledOff({ restaurant_id, dedup_key, created_at }: PrintJob): Promise<boolean> {
  const [, orderId] = TICKET_KEY.exec(dedup_key ?? '') ?? [];
  if (!orderId || isPosOffline() || Date.now() - Date.parse(created_at) < WAITING_MS) return false;
  const order = () =>
    getSupabaseClient().from('orders').select('status').eq('restaurant_id', restaurant_id).eq('id', orderId);
  return readWithDeadline((signal) => answerOf(order(), signal), undefined, DEADLINE_MS).then(
    (rows) => objects(rows).some(isCalledOff),
    () => false,
  );
}
