import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { type LooseRecord, object, objects } from '@/lib/looseValues';
import { isConnectionError } from '@/lib/posErrorMessages';
import { loadOrderLookups, storedOrders } from '@/printing/data/orders/storedOrders';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { isCalledOff, isUnpaid } from '@/tabs/model/placedOrder';
import { placedOrderSnapshot } from '../model/placedOrderSnapshot';

export type TabOutcome =
  { state: 'draft'; tab: LooseRecord } | { state: 'placed'; order: LooseRecord } | { state: 'cancelled' };

async function outcomeOf(query: ReturnType<typeof storedOrders>, signal: AbortSignal): Promise<TabOutcome> {
  const order = objects(await answerOf(query, signal)).find((each) => !isCalledOff(each));
  return order ? { state: 'placed', order } : { state: 'cancelled' };
}

/** What the customer bought. A dropped connection is worth another try; else the frozen snapshot has to do. */
export async function boughtSnapshot(
  frozen: OrderPrintSnapshot,
  orderId: string,
  signal: AbortSignal,
): Promise<OrderPrintSnapshot> {
  const { restaurantId } = frozen;
  try {
    const outcome = await outcomeOf(storedOrders(restaurantId).eq('id', orderId), signal);
    if (outcome.state !== 'placed') return frozen;
    const lookups = await loadOrderLookups(restaurantId, [outcome.order], signal);
    return placedOrderSnapshot(frozen, outcome.order, lookups);
  } catch (error) {
    if (isConnectionError(error)) throw error;
    return frozen;
  }
}

/** What has become of a tab, or of an order that was placed online, on this device or any other. */
export async function loadTabOutcome(
  restaurantId: string,
  tabId: string,
  signal: AbortSignal,
): Promise<TabOutcome> {
  const query = getSupabaseClient().from('tabs').select('status,total_amount').eq('id', tabId).maybeSingle();
  const tab = object(await answerOf(query, signal));
  if (tab.status === 'open') return { state: 'draft', tab };
  const isOfTicket = `pos_tab_id.eq.${tabId},id.eq.${tabId}`;
  return outcomeOf(storedOrders(restaurantId).or(isOfTicket), signal);
}

/** Whether any of these tickets is still to be paid, at whatever table its guests sit now. */
export async function isBillDue(
  restaurantId: string,
  ticketIds: string[],
  signal: AbortSignal,
): Promise<boolean> {
  const outcomes = await Promise.all(ticketIds.map((id) => loadTabOutcome(restaurantId, id, signal)));
  return outcomes.some(
    (outcome) => outcome.state === 'draft' || (outcome.state === 'placed' && isUnpaid(outcome.order)),
  );
}
