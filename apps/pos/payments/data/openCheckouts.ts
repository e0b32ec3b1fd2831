import type { Unsubscribe } from '@/lib/listeners';
import { withdrawChangedBill } from './paymentNotices';

let openCount = 0;

/** Whether staff are at a checkout, at its card reader, say, or its confirmation. */
export const isCheckoutOpen = (): boolean => openCount > 0;

export function noteOpenCheckout(): Unsubscribe {
  openCount += 1;
  withdrawChangedBill();
  return () => {
    openCount -= 1;
  };
}
