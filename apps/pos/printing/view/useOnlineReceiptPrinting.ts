import { useCallback, useEffect } from 'react';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { watchOnlineOrders } from '../data/orders/watchOnlineOrders';
import { startPrintHousekeeping } from '../data/sync/printHousekeeping';
import { useOnlinePaymentSound } from './useOnlinePaymentSound';

/** What staff have been told, each once for a location: a backend in trouble makes a problem come and go. */
const told = new Set<string>();

/** Prints the location's online orders, and keeps its receipt settings current. */
export function useOnlineReceiptPrinting(restaurantId: string | null): void {
  const onProblem = useCallback(
    (problem: string) => {
      const news = `${restaurantId}:${problem}`;
      if (!told.has(news)) showLargeFailure('Online printing', problem);
      told.add(news);
    },
    [restaurantId],
  );
  const play = useOnlinePaymentSound(restaurantId, onProblem);

  useEffect(() => {
    if (!restaurantId) return;
    const stopPrinting = watchOnlineOrders(restaurantId, { onClaimed: play, onProblem });
    const stopHousekeeping = startPrintHousekeeping(restaurantId);
    return () => {
      stopPrinting();
      stopHousekeeping();
    };
  }, [restaurantId, play, onProblem]);
}
