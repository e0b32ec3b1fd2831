import type { Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';

const openCount = createStore(0);

/** Above zero while staff are at a checkout, at its card reader, say, or its confirmation. */
export const openCheckouts: ReadableStore<number> = openCount;

export function noteOpenCheckout(): Unsubscribe {
  openCount.set(openCount.get() + 1);
  return () => {
    openCount.set(openCount.get() - 1);
  };
}
