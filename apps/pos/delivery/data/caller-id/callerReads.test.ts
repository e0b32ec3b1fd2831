import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

it('books a caller’s table in whichever room has one, during an outage too', async () => {
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'] });
  const { restaurantId } = restaurant;
  // The first by name, and nobody can sit there yet.
  await restaurant.sql.insert('restaurant_rooms', [{ restaurant_id: restaurantId, name: 'Annexe' }]);
  const device = await signedInDevice(restaurant);
  const { loadCallerBooking, availability } = await device.start(async () => ({
    ...(await import('./callerReads')),
    ...(await import('@/reservations/data/reservationService')),
  }));
  const guest = { guest_name: 'Tom', guest_phone: '+447700900456' };
  for (const isOnline of [true, false]) {
    device.online.set(isOnline);
    const { initial } = await loadCallerBooking(restaurantId, guest, new AbortController().signal);
    const tables = await availability(restaurantId, initial);
    expect(tables.filter(({ available }) => available)).not.toEqual([]);
  }
});

it('offers a caller after midnight a table in the service under way', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-13T00:10:00+01:00') });
  onTestFinished(() => void vi.useRealTimers());
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'] });
  const { restaurantId } = restaurant;
  const lateSupper = `update reservation_experiences set service_start = '22:00', service_end = '02:00'
    where restaurant_id = $1`;
  await restaurant.sql(lateSupper, [restaurantId]);
  const device = await signedInDevice(restaurant);
  const { loadCallerBooking } = await device.start(() => import('./callerReads'));
  const guest = { guest_name: 'Tom', guest_phone: '+447700900456' };
  const { initial } = await loadCallerBooking(restaurantId, guest, new AbortController().signal);
  expect(initial.date).toBe('2026-06-12');
});
