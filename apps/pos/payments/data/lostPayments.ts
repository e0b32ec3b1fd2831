import { keepAsking } from '@/app/backend/keepTrying';
import { backendErrorCode, callRpc } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { type KeptNotice, keptNotices } from '@/app/session/data/lastingNotices';
import type { Unsubscribe } from '@/lib/listeners';
import { createSerialQueue } from '@/lib/serialQueue';
import { storeEffect } from '@/lib/storeEffect';
import { isOfUnpaidBill } from './paymentPrints';

/** A backend without these functions leaves it to the till that lost the payment to say so. */
const unlessMissing = (error: unknown) =>
  backendErrorCode(error) === 'PGRST202' ? null : Promise.reject(error);

/** Each request replaces the list of the one before. */
const inTurn = createSerialQueue();

const billsOf = (notices: KeptNotice[], restaurantId: string) =>
  notices.flatMap((notice) =>
    notice.locationId === restaurantId && isOfUnpaidBill(notice) ? [notice.order] : [],
  );

/** Has the other tills told of the bills that this one's notices call unpaid, until those notices go. */
export function shareLostPayments(restaurantId: string): Unsubscribe {
  return storeEffect(
    keptNotices,
    (notices) => [notices && billsOf(notices, restaurantId).join()],
    (notices, signal) => {
      if (!notices) return undefined;
      const params = { p_restaurant_id: restaurantId, p_bill_ids: billsOf(notices, restaurantId) };
      const share = () =>
        inTurn(async () => {
          // One piece of news often replaces another, and in between there is none.
          if (signal.aborted) return;
          await callWhileAwaited('share_pos_lost_payments', params, signal).catch(unlessMissing);
        });
      keepAsking(share, signal, () => undefined);
      return undefined;
    },
  );
}

/** Whether another till may have taken money for this tab, table session or online order. */
export const mayBePaidElsewhere = async (billId: string, signal: AbortSignal): Promise<boolean> =>
  (await callRpc('has_pos_lost_payment', { p_bill_id: billId }, signal).catch(unlessMissing)) === true;
