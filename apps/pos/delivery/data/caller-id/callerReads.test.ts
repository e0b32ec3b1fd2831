import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

it('books a caller’s table during an outage, from what the device knows', async () => {
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  const { loadCallerBooking, createRoomList, createFloorPlanCore } = await device.start(async () => ({
    ...(await import('./callerReads')),
    ...(await import('@/floor/data/plan/roomList')),
    ...(await import('@/floor/data/plan/floorPlanCore')),
  }));
  const load = () =>
    loadCallerBooking(
      restaurantId,
      { guest_name: 'Tom', guest_phone: '+447700900456' },
      new AbortController().signal,
    );
  await createRoomList(createFloorPlanCore(restaurantId), async () => {}).reloadRooms();
  const { initial, ...service } = await load();
  device.online.set(false);
  const pos_request_id = expect.any(String);
  expect(await load()).toEqual({ ...service, initial: { ...initial, pos_request_id } });
});
