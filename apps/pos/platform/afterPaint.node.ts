/**
 * Waits a fixed 32 ms on a timer, as Node has no animation frames.
 */
const TWO_FRAMES_MS = 32;

export const afterPaint = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, TWO_FRAMES_MS));
