import { useEffect } from 'react';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import { watchOnlineOrders } from '../data/orders/watchOnlineOrders';
import { startPrintHousekeeping } from '../data/sync/printHousekeeping';
import { useOnlinePaymentSound } from './useOnlinePaymentSound';

const TITLE = 'Online printing';
const onProblem = (problem: string) =>
  problem ? tellOfProblem(TITLE, problem, { size: 'large' }) : endProblem(TITLE);

const SOUND = 'Order sound';
/** Apart from the others, which end with the next orders that print. */
const onSilence = (problem: string) =>
  tellOfProblem(SOUND, problem, { size: 'large', title: TITLE, key: SOUND });

/** Prints the location's online orders, and keeps its receipt settings current. */
export function useOnlineReceiptPrinting(restaurantId: string | null): void {
  const play = useOnlinePaymentSound(restaurantId, onSilence);

  useEffect(() => {
    if (!restaurantId) return;
    const stopPrinting = watchOnlineOrders(restaurantId, { onClaimed: play, onProblem });
    const stopHousekeeping = startPrintHousekeeping(restaurantId);
    return () => {
      stopPrinting();
      stopHousekeeping();
      endProblem(TITLE);
      endProblem(SOUND);
    };
  }, [restaurantId, play]);
}
