import { createListeners } from '@/lib/listeners';

const lastDialogEnded = createListeners();
let openDialogs = 0;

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

/** The same around work that shows such a dialog, however the work ends. */
export async function duringSystemDialog<Result>(work: () => Promise<Result>): Promise<Result> {
  const endDialog = beginSystemDialog();
  try {
    return await work();
  } finally {
    endDialog();
  }
}

export const systemDialogPending = (): boolean => openDialogs > 0;

export const subscribeSystemDialogEnd = lastDialogEnded.add;
