import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { backendNow, noteBackendTime } from '@/lib/backendTime';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { testDevice } from '@/platform/testing/testDevice';

const HOUR_MS = 3_600_000;

it('goes by the backend’s time on a tablet whose clock is seconds or hours off, also once that is put right', async () => {
  const { url } = await createRestaurant({ only: [] });
  const device = testDevice(url);
  let aheadMs = 0;
  device.fetch = datedAnswers(device.fetch, () => aheadMs);
  const app = await device.start(async () => ({
    ...(await import('./rpc')),
    ...(await import('@/lib/backendTime')),
  }));
  for (aheadMs of [-3 * HOUR_MS, 20_000, 5 * HOUR_MS, 0]) {
    await app.callRpc('no_such_function').catch(() => undefined);
    expect(Math.abs(app.backendNow() - Date.now() - aheadMs)).toBeLessThan(10_000);
  }
});

it('knows the time to a second, and keeps it when an answer is held up or the tablet sleeps meanwhile', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 5, 12, 12) });
  onTestFinished(() => void vi.useRealTimers());
  const pass = (ms: number) => vi.setSystemTime(Date.now() + ms);
  const aheadMs = -6_300;
  for (const [there = 0, back = 0] of [
    [150, 50],
    [100, 60_000],
    [60_000, 100],
    [100, 8 * HOUR_MS],
  ]) {
    const sentAt = Date.now();
    pass(there);
    const date = new Date(Date.now() + aheadMs).toUTCString();
    pass(back);
    noteBackendTime(new Response(null, { headers: { date } }), sentAt);
    expect(Math.abs(backendNow() - Date.now() - aheadMs)).toBeLessThan(1_200);
  }
});
