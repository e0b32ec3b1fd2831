import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import type { Tab } from '@/order/model/tab';
import type { Booking } from '@/reservations/model/booking';
import type { TableSession } from '../../model/tableSession';

async function openFloor() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { rooms, tableIds } = restaurant.seeded.floor;
  const device = await signedInDevice(restaurant);
  const app = await device.startUnlocked(async () => ({
    ...(await import('@/app/session/data/handOffs')),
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

it('follows a walk-in to another room, after any checkout and ahead of the table last shown, until it is refused', async () => {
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

  // Another tablet's party got that table first.
  arrivals.advance(null, null, { ...walkIn, sync_state: 'blocked' });
  expect(service.store.get().drawerTableId).toBeFalsy();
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

it.each(['a tap', 'another screen'])(
  'leaves staff at the table that they have opened by %s while a walk-in was being accepted',
  async (opener) => {
    const { app, service, arrivals, walkIn, rooms, tableIds } = await openFloor();
    const accepted = { ...walkIn, room_id: rooms[0]!.id, table_id: tableIds.T4! };
    const opened = { roomId: rooms[0]!.id, tableId: tableIds.T5! };
    app.followWalkIn(accepted);
    arrivals.advance(null, null, { ...accepted, sync_state: 'pending' });
    if (opener === 'a tap') service.selectServiceTable(opened.tableId);
    else arrivals.advance(opened, null, { ...accepted, sync_state: 'pending' });
    arrivals.advance(null, null, app.walkInToFollow.get() ? accepted : undefined);
    expect([service.store.get().drawerTableId, app.walkInToFollow.get()]).toEqual([tableIds.T5, null]);
  },
);

it.each(['for the next guests’ form', 'for a quick tab'])(
  'keeps the room in which staff are choosing a table %s when an earlier walk-in is accepted elsewhere',
  async (purpose) => {
    const { app, plan, arrivals, walkIn, rooms } = await openFloor();
    app.followWalkIn(walkIn);
    arrivals.advance(null, null, { ...walkIn, sync_state: 'pending' });
    const tab = purpose === 'for a quick tab' ? ({ id: 'quick', guestCount: 2 } as Tab) : undefined;
    arrivals.advance(null, { tab }, { ...walkIn, sync_state: 'pending' });
    arrivals.advance(null, null, walkIn);
    expect([plan.store.get().roomId, app.walkInToFollow.get()]).toEqual([rooms[0]!.id, null]);
  },
);

it('comes up at the walk-in that staff have just seated, not at the table that they had served before', async () => {
  const { app, service, arrivals, walkIn, rooms, tableIds } = await openFloor();
  const accepted = { ...walkIn, room_id: rooms[0]!.id, table_id: tableIds.T4! };
  app.tableToOpen.leave({ roomId: rooms[0]!.id, tableId: tableIds.T5! });
  app.followWalkIn(accepted);
  arrivals.advance(app.tableToOpen.get(), null, accepted);
  expect(service.store.get().drawerTableId).toBe(tableIds.T4);
});

it('stays in the layout editor, whatever table staff have served on the order screen', async () => {
  const { app, plan, arrivals, rooms, tableIds } = await openFloor();
  plan.editor.open();
  app.tableToOpen.leave({ roomId: rooms[0]!.id, tableId: tableIds.T5!, isServed: true });
  arrivals.advance(app.tableToOpen.get(), null, undefined);
  expect([plan.store.get().editing, app.tableToOpen.get()]).toEqual([true, null]);
});
