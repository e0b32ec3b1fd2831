import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, onTestFinished, test } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

test('staff read of every table that called while the till was locked', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  for (const table of ['T3', 'T4']) await restaurant.control('call-staff', { table });
  const device = await signedInDevice(restaurant);
  const app = await device.startUnlocked(async () => ({
    ...(await import('./staffRequestNotices')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  onTestFinished(app.watchStaffRequests(restaurant.restaurantId));
  const messages = () => app.noticeStore.get().map(({ message }) => message);
  await expect.poll(messages).toEqual(['Dining room · T3', 'Dining room · T4']);
});
