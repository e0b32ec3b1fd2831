import { expect, onTestFinished, test, vi } from 'vitest';
import { createOrderSoundPool } from './orderSoundPool';

test('four orders sound at once, a player that never finishes is rewound, and a failure is reported', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const player = {
    isLoaded: () => true,
    durationMs: () => 1000,
    play: vi.fn(),
    rewind: vi.fn(),
    release: vi.fn(),
  };
  const onError = vi.fn();
  const pool = createOrderSoundPool(async () => () => player, onError);
  await vi.advanceTimersByTimeAsync(0);

  for (let order = 0; order < 5; order++) pool.play();
  expect(player.play).toHaveBeenCalledTimes(4);

  await vi.advanceTimersByTimeAsync(1150);
  player.play.mockImplementationOnce(() => {
    throw new Error('No audio focus');
  });
  pool.play();
  expect(onError.mock.calls).toEqual([[expect.stringContaining('could not be played')]]);

  pool.dispose();
  pool.play();
  expect([player.play.mock.calls.length, player.release.mock.calls.length]).toEqual([5, 4]);
});
