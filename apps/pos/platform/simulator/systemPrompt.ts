import { createSerialQueue } from '@/lib/serialQueue';
import { createStore } from '@/lib/store';
import { isSentToBackground } from './tablet';

export type SystemQuestion = { text: string; accept: string; decline: string };

export const openPrompt = createStore<(SystemQuestion & { answer(accepted: boolean): void }) | null>(null);

const oneAtATime = createSerialQueue();

/**
 * A dialog of Android's own. As on a tablet, the app leaves the foreground for as long as it is up; `applyAnswer`
 * runs before it returns.
 */
export function askAsSystem(
  question: SystemQuestion,
  applyAnswer?: (accepted: boolean) => void,
): Promise<boolean> {
  return oneAtATime(async () => {
    isSentToBackground.set(true);
    const accepted = await new Promise<boolean>((answer) => openPrompt.set({ ...question, answer }));
    openPrompt.set(null);
    applyAnswer?.(accepted);
    isSentToBackground.set(false);
    return accepted;
  });
}
