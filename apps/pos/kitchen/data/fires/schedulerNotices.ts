import { customerErrorMessage } from '@/lib/posErrorMessages';
import { type PrintNotify, showPrintTrouble } from '@/printing/data/sender/backgroundNotices';
import { withdraw } from '@/ui/notices/showNotices';

/** The text last shown under each restaurant and title. It outlives a scheduler, so the next one repeats nothing. */
const lastShown = new Map<string, string>();

export interface TitledNotices {
  notify: PrintNotify;
  /** The trouble has passed, so that it is news if it comes back. */
  forget(): void;
}

/**
 * Notices of work that is retried every few seconds: the same text is not shown twice in a row. So the next notice, of
 * another order that went well, must not replace it: the kitchen may be without its tickets. One stays for each title.
 */
export function schedulerNotices(restaurantId: string, life: AbortSignal) {
  return (title: string): TitledNotices => {
    const key = `${restaurantId}:${title}`;
    return {
      notify(problem, force = false) {
        const message = customerErrorMessage(problem);
        if (life.aborted || (!force && lastShown.get(key) === message)) return;
        if (!force) lastShown.set(key, message);
        showPrintTrouble(title, message);
      },
      forget() {
        lastShown.delete(key);
        withdraw(title);
      },
    };
  };
}
