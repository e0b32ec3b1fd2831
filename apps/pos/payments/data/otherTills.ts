import { getPosDeviceId } from '@/app/backend/deviceId';
import { foregroundTask } from '@/app/backend/foregroundTask';
import { keepAsking } from '@/app/backend/keepTrying';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/app/backend/readWithDeadline';
import { callRpc, unlessMissing } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { type KeptNotice, keptNotices } from '@/app/session/data/lastingNotices';
import type { Unsubscribe } from '@/lib/listeners';
import { object, text } from '@/lib/looseValues';
import { createSerialQueue } from '@/lib/serialQueue';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { ticketIdsOf } from '../model/billId';
import { wasPaidElsewhere } from '../model/placedOrder';
import { type BillEnding, billsInDoubt, endDoubt } from './begunPayments';
import { loadBillOutcome } from './placedOrders';

// Two tills can take money for one bill. Each tells the others of what it has begun, and follows what they have paid.

/** Most payments are recorded, or called off, before anybody else needs to hear of them. */
const SHARED_AFTER_MS = 1_000;
const LOOK_PAUSE_MS = 10_000;

/** Each request replaces the list of the one before. */
const inTurn = createSerialQueue();

const begunTicketIds = (notices: KeptNotice[], restaurantId: string) =>
  notices.flatMap((notice) =>
    notice.locationId === restaurantId && notice.bill ? ticketIdsOf(text(object(notice.bill).id)) : [],
  );

/** Keeps the other tills told of what this one has notices of. */
export function shareBegunPayments(restaurantId: string): Unsubscribe {
  let toldOf: string | null = null;
  return storeEffect(
    keptNotices,
    (notices) => [notices && begunTicketIds(notices, restaurantId).join()],
    (notices, signal) => {
      if (!notices) return undefined;
      const p_ticket_ids = begunTicketIds(notices, restaurantId);
      const share = () =>
        inTurn(async () => {
          if (signal.aborted || toldOf === p_ticket_ids.join()) return;
          toldOf = null;
          const params = { p_restaurant_id: restaurantId, p_ticket_ids };
          await callWhileAwaited('share_pos_begun_payments', params, signal).catch(unlessMissing);
          toldOf = p_ticket_ids.join();
        });
      const settling = createTimer();
      settling.start(SHARED_AFTER_MS, () => keepAsking(share, signal, () => undefined));
      return settling.cancel;
    },
  );
}

/** An open checkout asks every two seconds, which is no use where the backend lacks the function. */
let isMissing = false;

/** Whether another till may have taken money for a ticket of this bill, or be about to. */
export async function mayBePaidElsewhere(billId: string, signal: AbortSignal): Promise<boolean> {
  if (isMissing) return false;
  const params = { p_ticket_ids: ticketIdsOf(billId) };
  const answer = await callRpc('has_pos_begun_payment', params, signal).catch(unlessMissing);
  isMissing = answer === null;
  return answer === true;
}

/** How a bill ended, and null while any of its tickets is due. */
async function findEnding(
  restaurantId: string,
  billId: string,
  signal: AbortSignal,
): Promise<BillEnding | null> {
  const [deviceId, { isDue, paidOrders }] = await Promise.all([
    getPosDeviceId(),
    loadBillOutcome(restaurantId, ticketIdsOf(billId), signal),
  ]);
  if (isDue) return null;
  if (paidOrders.length === 0) return 'gone';
  const elsewhere = paidOrders.filter((order) => wasPaidElsewhere(deviceId, order)).length;
  if (elsewhere === 0) return 'here';
  return elsewhere < paidOrders.length ? 'partly here' : 'paid';
}

/** The guest may have paid twice, once another till has recorded a payment of a bill that is in doubt here. */
export function watchBegunPayments(restaurantId: string): Unsubscribe {
  const task = foregroundTask(async (life) => {
    for (const bill of billsInDoubt()) {
      const find = (signal: AbortSignal) => findEnding(restaurantId, bill.id, signal);
      const ending = await readWithDeadline(find, life, READS_IN_A_ROW_MS);
      if (ending && !life.aborted) endDoubt(bill, ending);
    }
  }, LOOK_PAUSE_MS);
  task.start();
  return task.stop;
}
