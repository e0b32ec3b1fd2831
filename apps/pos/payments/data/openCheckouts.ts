import type { Unsubscribe } from '@/lib/listeners';

let openCount = 0;

/** Whether staff are at a checkout, at its card reader, say, or its confirmation. */
export const isCheckoutOpen = (): boolean => openCount > 0;

export function noteOpenCheckout(): Unsubscribe {
  openCount += 1;
  return () => {
    openCount -= 1;
  };
}
