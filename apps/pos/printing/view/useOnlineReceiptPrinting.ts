import { useEffect, useRef, useState } from 'react';
import { hasPassed } from '@/lib/hasPassed';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import { DISCONNECTED } from '../data/orders/onlinePrintPass';
import { watchOnlineOrders } from '../data/orders/watchOnlineOrders';
import { showPrintTrouble } from '../data/sender/backgroundNotices';
import { startPrintHousekeeping } from '../data/sync/printHousekeeping';
import { useOnlinePaymentSound } from './useOnlinePaymentSound';

/** A backend in trouble makes a problem come and go with every pass. */
const FORGOTTEN_AFTER_MS = 10 * 60_000;

const TITLE = 'Online printing';

/** Runs the location's background printing, and answers its current problem or the empty text. */
export function useOnlineReceiptPrinting(restaurantId: string | null): string {
  const { play, error: soundError } = useOnlinePaymentSound(restaurantId);
  // A store, since it is told its status all day, and React keeps each `setState` until the next drawing.
  const [status] = useState(() => createStore(''));

  useEffect(() => {
    if (!restaurantId) return;
    const stopPrinting = watchOnlineOrders(restaurantId, { onClaimed: play, onStatus: status.set });
    const stopHousekeeping = startPrintHousekeeping(restaurantId);
    return () => {
      stopPrinting();
      stopHousekeeping();
      status.set('');
    };
  }, [restaurantId, play, status]);

  return useStore(status) || soundError;
}

/** Raises a problem once, however often it goes and comes back, until it has been away for a while. */
export function useOnlinePrintingNotices(restaurantId: string | null, problem: string): void {
  const known = useRef({ restaurantId, seenAt: new Map<string, number>() });

  useEffect(() => {
    if (known.current.restaurantId !== restaurantId) {
      // The problem of this drawing is still the former location's.
      known.current = { restaurantId, seenAt: new Map() };
      return;
    }
    if (!problem) return;
    if (problem === DISCONNECTED) {
      showNotices([{ kind: 'error', lasting: true, title: TITLE, message: problem, key: problem }]);
      return () => withdraw(problem);
    }
    const { seenAt } = known.current;
    if (hasPassed(seenAt.get(problem) ?? 0, FORGOTTEN_AFTER_MS)) showPrintTrouble(TITLE, problem);
    const see = () => void seenAt.set(problem, Date.now());
    see();
    return see;
  }, [restaurantId, problem]);
}
