import { createListeners } from '@/lib/listeners';
import { isAppActive, onAppStateChange } from '@/platform/appState';

/** Android may deliver a dialog's answer first, and take this long to bring the app back. */
const RETURN_MS = 2000;

const lastDialogEnded = createListeners();
let openDialogs = 0;

/** Whether the app is in front again, now or as soon as a dialog's closing can explain. */
export async function returnsFromDialog(): Promise<boolean> {
  if (isAppActive()) return true;
  const dueAt = Date.now() + RETURN_MS;
  return new Promise((resolve) => {
    const timer = setTimeout(settle, RETURN_MS);
    const stopFollowing = onAppStateChange((active) => active && settle());
    function settle() {
      clearTimeout(timer);
      stopFollowing();
      // Android holds timers in the background, so a late return can come before the timer does.
      resolve(isAppActive() && Date.now() < dueAt);
    }
  });
}

/**
 * Call it before opening a system dialog (printer access, Bluetooth pairing), and the function it returns once the
 * dialog is gone. The dialog takes the app out of the foreground, which would otherwise lock the register.
 */
export function beginSystemDialog(): () => void {
  let ended = false;
  openDialogs += 1;
  return () => {
    if (ended) return;
    ended = true;
    openDialogs -= 1;
    if (openDialogs === 0) lastDialogEnded.emit();
  };
}

/** The same around work that shows such a dialog. It waits for the app's return, which the next dialog needs. */
export async function duringSystemDialog<Result>(work: () => Promise<Result>): Promise<Result> {
  const endDialog = beginSystemDialog();
  try {
    return await work();
  } finally {
    endDialog();
    await returnsFromDialog();
  }
}

export const systemDialogPending = (): boolean => openDialogs > 0;

export const subscribeSystemDialogEnd = lastDialogEnded.add;
