import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

it('books a caller’s table during an outage too, in whichever room has one', async () => {
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  const { loadCallerBooking, availability } = await device.start(async () => ({
    ...(await import('./callerReads')),
    ...(await import('@/reservations/data/reservationService')),
  }));
  const guest = { guest_name: 'Tom', guest_phone: '+447700900456' };
  const load = () => loadCallerBooking(restaurantId, guest, new AbortController().signal);
  const { initial, ...service } = await load();
  device.online.set(false);
  const offline = await load();
  const pos_request_id = expect.any(String);
  expect(offline).toEqual({ ...service, initial: { ...initial, pos_request_id, room_id: null } });
  const tables = await availability(restaurantId, offline.initial);
  expect(tables.filter(({ available }) => available)).not.toEqual([]);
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
