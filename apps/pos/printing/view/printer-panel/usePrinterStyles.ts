/*
 * Loads a printer's receipt styles and reloads them whenever the receipt settings of the same
 * location change.
 */
import { useEffect, useState } from 'react';
import { createLatestRequest } from '@/lib/latestRequest';
import { joined } from '@/lib/listeners';
import { showFailure } from '@/ui/notices/showNotices';
import { subscribeReceiptSettings } from '../../data/settings/receiptSettings';
import { loadPrinterStyles, type PrinterStyles } from '../../data/settings/receiptStyles';

/** The location's styles and this printer's choice, following every save, deletion and sync. Null until read. */
export function usePrinterStyles(restaurantId: string, printerId: string): PrinterStyles | null {
  const [styles, setStyles] = useState<PrinterStyles | null>(null);

  useEffect(() => {
    const latest = createLatestRequest();
    function load() {
      // Each load has its own signal, checked on success and on failure, so an outdated answer
      // neither replaces newer styles nor raises a notice. A failed reload keeps the styles
      // already shown.
      const stale = latest.begin();
      loadPrinterStyles(restaurantId, printerId).then(
        (loaded) => stale.aborted || setStyles(loaded),
        () => stale.aborted || showFailure('Styles could not load', 'Reopen Printing settings to try again.'),
      );
    }
    load();
    // Cleanup both unsubscribes and cancels, so nothing arrives after unmounting or for a previous
    // printer.
    return joined([
      subscribeReceiptSettings((changedId) => changedId === restaurantId && load()),
      latest.cancel,
    ]);
  }, [restaurantId, printerId]);

  return styles;
}
