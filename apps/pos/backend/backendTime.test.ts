import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { testDevice } from '@/platform/testing/testDevice';

const HOUR_MS = 3_600_000;

it('goes by the backend’s time on a tablet whose clock is hours off, and by its own once that is put right', async () => {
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
    expect((app.backendNow() - Date.now()) / HOUR_MS).toBeCloseTo(aheadMs / HOUR_MS, 1);
  }
});
