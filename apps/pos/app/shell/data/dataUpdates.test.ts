import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { signedInDevice } from '@/session/testing/signedInDevice';

it('keeps a topic’s notice until a reload has caught up with its latest revision', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const { restaurantId } = restaurant;
  const revise = (topic: string) => restaurant.control('revise-data', { topic });
  await revise('reservations');
  const device = await signedInDevice(restaurant);
  const firstRead = device.holdNextAnswer('pos_data_revisions');
  const app = await device.start(async () => ({
    ...(await import('./dataUpdates')),
    ...(await import('@/session/data/dataRefresh')),
    ...(await import('@/menu/data/posItemAdmin')),
  }));
  const notices = () => app.dataUpdateNotices.get();
  const expectShown = (...shown: string[]) =>
    expect
      .poll(() => notices().map(({ title, actions }) => `${title}: ${actions![0]!.label}`), {
        timeout: 10_000,
      })
      .toEqual(shown);
  const pressRefresh = () => notices()[0]!.actions![0]!.onPress();
  onTestFinished(app.watchDataUpdates(restaurantId));
  await firstRead.held;
  firstRead.release();

  await revise('campaigns');
  await revise('menu');
  await expectShown('Menu has been updated: Refresh', 'Campaigns updated: Refresh');
  notices()[1]!.onDismiss!();

  const slowReload = deferred();
  const reload = vi.fn().mockRejectedValueOnce(new Error('Finish arranging first.'));
  reload.mockRejectedValueOnce(new TypeError('Network request failed'));
  reload.mockReturnValueOnce(slowReload.promise);
  app.onDataRefresh(restaurantId, 'menu', reload);
  pressRefresh();
  await expectShown('Could not refresh: Refresh');
  expect(notices()[0]!.message).toBe('Finish arranging first.');

  // As an error it would be hidden with the offline notices, and the update with it.
  pressRefresh();
  await expectShown('Menu has been updated: Refresh');
  expect(notices()[0]).toMatchObject({ kind: 'info', message: 'Refresh to see the changes.' });

  pressRefresh();
  pressRefresh();
  await expectShown('Menu has been updated: Refreshing…');
  await revise('menu');
  await expectShown('Menu has been updated: Refresh');
  const beforeEnd = notices();
  slowReload.resolve();
  await vi.waitUntil(() => notices() !== beforeEnd);
  expect([reload.mock.calls.length, notices().length]).toEqual([3, 1]);

  pressRefresh();
  await expectShown();

  await app.updatePosItemAvailability(restaurantId, crypto.randomUUID(), 'active').catch(() => undefined);
  await revise('menu');
  await revise('campaigns');
  await expectShown('Campaigns updated: Refresh');
});
