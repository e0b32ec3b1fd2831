import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Booking } from '@/reservations/model/booking';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { Tab } from '@/tabs/model/tab';
import type { TableSession } from '../../model/tableSession';

async function openFloor() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { rooms, tableIds } = restaurant.seeded.floor;
  const device = await signedInDevice(restaurant);
  const app = await device.startUnlocked(async () => ({
    ...(await import('@/tabs/data/handOffs')),
    ...(await import('@/floor/data/plan/floorPlan')),
    ...(await import('./tableService')),
    ...(await import('./floorArrivals')),
  }));
  const plan = app.createFloorPlan(restaurant.restaurantId);
  const { registerId, staffId } = device.register;
  const service = app.createTableService({
    plan,
    registerId,
    staffId,
    sessions: () => [],
    refresh() {},
  });
  const arrivals = app.createFloorArrivals(service);
  const roomLoaded = () => vi.waitUntil(() => !plan.store.get().loading, 10_000);
  const walkIn = { id: 'walk-in', status: 'seated', room_id: rooms[1]!.id, table_id: tableIds.P1 } as Booking;
  plan.start();
  await roomLoaded();
  service.selectServiceTable(tableIds.T4!);
  return { app, plan, service, arrivals, roomLoaded, walkIn, rooms, tableIds };
}

it('follows a walk-in to another room, after any checkout and ahead of the table last shown', async () => {
  const { app, plan, service, arrivals, roomLoaded, walkIn, rooms, tableIds } = await openFloor();

  service.drawer.holdForCheckout({} as TableSession);
  app.followWalkIn(walkIn);
  arrivals.advance(null, null, walkIn);
  expect(plan.store.get().roomId).toBe(rooms[0]!.id);

  service.drawer.holdForCheckout(null);
  arrivals.leave();
  arrivals.advance(null, null, walkIn);
  expect(plan.store.get().roomId).toBe(rooms[1]!.id);
  await roomLoaded();
  arrivals.advance(null, null, walkIn);
  expect(service.store.get().drawerTableId).toBe(tableIds.P1);
});

it.each(['another screen', 'the quick tabs', 'the layout editor'])(
  'puts no order on the table that staff open after a look at %s, though they had not cancelled that',
  async (elsewhere) => {
    const { plan, service, arrivals, tableIds } = await openFloor();
    onTestFinished(service.start());
    service.startSeating({ id: 'quick', guestCount: 2 } as Tab);
    if (elsewhere === 'another screen') arrivals.leave();
    if (elsewhere === 'the quick tabs') service.showQuickTabs();
    if (elsewhere === 'the layout editor') {
      plan.editor.open();
      plan.editor.leave();
    }
    arrivals.advance(null, null, undefined);
    service.selectServiceTable(tableIds.T5!);
    expect(service.store.get()).toMatchObject({ selection: null, busy: false, drawerTableId: tableIds.T5 });
  },
);
