import { useEffect, useRef, useState } from 'react';
import { isUsbPermissionRequired } from '@/lib/posErrorMessages';
import { showNotices } from '@/ui/notices/showNotices';
import { watchOnlineOrders } from '../data/orders/watchOnlineOrders';
import { startPrintHousekeeping } from '../data/sync/printHousekeeping';
import { useOnlinePaymentSound } from './useOnlinePaymentSound';

/** Runs the location's background printing, and answers its current problem or the empty text. */
export function useOnlineReceiptPrinting(restaurantId: string | null): string {
  const { play, error: soundError } = useOnlinePaymentSound(restaurantId);
  const [status, setStatus] = useState('');

  useEffect(() => {
    if (!restaurantId) return;
    const stopPrinting = watchOnlineOrders(restaurantId, { onClaimed: play, onStatus: setStatus });
    const stopHousekeeping = startPrintHousekeeping(restaurantId);
    return () => {
      stopPrinting();
      stopHousekeeping();
      setStatus('');
    };
  }, [restaurantId, play]);

  return status || soundError;
}

/** Raises each problem once for a location, however often it goes away and comes back. */
export function useOnlinePrintingNotices(restaurantId: string | null, problem: string): void {
  const shown = useRef({ restaurantId, problems: new Set<string>() });

  useEffect(() => {
    if (shown.current.restaurantId !== restaurantId) {
      // The problem of this drawing is still the former location's.
      shown.current = { restaurantId, problems: new Set() };
      return;
    }
    if (!problem || shown.current.problems.has(problem)) return;
    shown.current.problems.add(problem);
    const kind = isUsbPermissionRequired(problem) ? 'info' : 'error';
    showNotices([{ kind, size: 'large', title: 'Online printing', message: problem }]);
  }, [restaurantId, problem]);
}
