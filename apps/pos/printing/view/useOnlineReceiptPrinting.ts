import { useEffect } from 'react';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import { watchOnlineOrders } from '../data/orders/watchOnlineOrders';
import { startPrintHousekeeping } from '../data/sync/printHousekeeping';
import { useOnlinePaymentSound } from './useOnlinePaymentSound';

const TITLE = 'Online printing';
const onProblem = (problem: string) => tellOfProblem(TITLE, problem, { size: 'large' });

/** Prints the location's online orders, and keeps its receipt settings current. */
export function useOnlineReceiptPrinting(restaurantId: string | null): void {
  const play = useOnlinePaymentSound(restaurantId, onProblem);

  useEffect(() => {
    if (!restaurantId) return;
    const stopPrinting = watchOnlineOrders(restaurantId, { onClaimed: play, onProblem });
    const stopHousekeeping = startPrintHousekeeping(restaurantId);
    return () => {
      stopPrinting();
      stopHousekeeping();
      endProblem(TITLE);
    };
  }, [restaurantId, play]);
}
