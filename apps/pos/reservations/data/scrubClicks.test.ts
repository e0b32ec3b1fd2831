import { expect, onTestFinished, test, vi } from 'vitest';
import { createScrubClicks } from './scrubClicks';

test('late, repeated and crowded ticks are silent, and a busy player returns by itself', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const play = vi.fn();
  const player = { play, isLoaded: () => true, durationMs: () => 40, rewind: async () => {}, release() {} };
  const clicks = createScrubClicks(async () => () => player, 2);

  async function sounds({ after = 50, age = 0, sequence = 0 }) {
    await vi.advanceTimersByTimeAsync(after);
    play.mockClear();
    clicks.play(Date.now() - age, sequence);
    return play.mock.calls.length > 0;
  }

  expect(await sounds({ sequence: 1, age: 81 })).toBe(false);
  expect(await sounds({ sequence: 2, age: 80 })).toBe(true);
  expect(await sounds({ sequence: 3, after: 30 })).toBe(false);
  expect(await sounds({ sequence: 3 })).toBe(false);
  expect(await sounds({ sequence: 4 })).toBe(true);
  expect(await sounds({ sequence: 5 })).toBe(false);
  expect(await sounds({ sequence: 6, after: 500 })).toBe(true);
});
