import { act } from '@testing-library/react';
import { onTestFinished, vi } from 'vitest';

const FRAME_MS = 16;

/** Puts timers and animation frames on a clock of the test's own, and answers the function that moves it. */
export function fakeFrames(): (ms: number) => Promise<void> {
  vi.useFakeTimers();
  onTestFinished(async () => {
    // The animation library waits for the frame it has asked for before it asks for another.
    await vi.advanceTimersByTimeAsync(FRAME_MS);
    vi.useRealTimers();
  });
  return async (ms) => {
    // Frame by frame, or React would fold the renders of many frames into one.
    for (let left = ms; left > 0; left -= FRAME_MS) {
      await act(() => vi.advanceTimersByTimeAsync(Math.min(left, FRAME_MS)));
    }
  };
}
