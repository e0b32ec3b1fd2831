import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it } from 'vitest';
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
