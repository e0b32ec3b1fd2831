import { onTestFinished, vi } from 'vitest';

const SPEED = 10;
const TICK_MS = 5;
const FRAME_MS = 16;

/** Makes the devices' time pass ten times as fast, so that their real back-offs and rests can be sat out. */
export function speedUpClock(): void {
  const { setInterval, clearInterval } = globalThis;
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, FRAME_MS));
  const ticker = setInterval(() => vi.advanceTimersByTime(TICK_MS * SPEED), TICK_MS);
  onTestFinished(() => {
    clearInterval(ticker);
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
}
