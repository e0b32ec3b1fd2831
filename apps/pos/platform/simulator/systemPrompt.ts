import { createSerialQueue } from '@/lib/serialQueue';
import { createStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isSentToBackground } from './tablet';

export type SystemQuestion = { text: string; accept: string; decline: string };

export const openPrompt = createStore<(SystemQuestion & { answer(accepted: boolean): void }) | null>(null);

const CLOSING_MS = 50;

const oneAtATime = createSerialQueue();
const comeBack = createTimer();

/**
 * A dialog of Android's own. As on a tablet, the app leaves the foreground for as long as it is up, and
 * comes back only a moment after it has had the answer.
 */
export function askAsSystem(
  question: SystemQuestion,
  applyAnswer?: (accepted: boolean) => void,
): Promise<boolean> {
  return oneAtATime(async () => {
    comeBack.cancel();
    isSentToBackground.set(true);
    const accepted = await new Promise<boolean>((answer) => openPrompt.set({ ...question, answer }));
    openPrompt.set(null);
    applyAnswer?.(accepted);
    comeBack.start(CLOSING_MS, () => isSentToBackground.set(false));
    return accepted;
  });
}
