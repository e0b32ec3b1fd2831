import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, vi } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import { allocateSeats } from '../../model/tables/seating';
import { displayedRoom } from './floorPlanState';

async function floorOf(seeded = true) {
  const restaurant = await createRestaurant(seeded ? { only: ['team', 'floor'] } : { only: ['team'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);

  /** Starts the app afresh and waits for its first room. */
  async function open() {
    const { createFloorPlan, noticeStore } = await device.start(async () => ({
      ...(await import('./floorPlan')),
      ...(await import('@/ui/notices/showNotices')),
    }));
    const plan = createFloorPlan(restaurantId);
    plan.start();
    await vi.waitFor(() => expect(plan.store.get().loading).toBe(false), 10_000);
    const answers = () => noticeStore.get().flatMap(({ actions = [] }) => actions);
    return {
      ...plan,
      state: plan.store.get,
      tableCount: () => displayedRoom(plan.store.get())?.tables.length,
      answers,
      pressNotice: (label: string) =>
        answers()
          .find((action) => action.label === label)!
          .onPress(),
    };
  }

  async function openWithUnsavedTable() {
    const plan = await open();
    plan.editor.open();
    plan.editor.add('circle');
    plan.editor.leave();
    await vi.waitFor(() => expect(device.keyValue.get(draftKey())).toContain('T12'));
    return plan;
  }

  const dining = () => restaurant.seeded.floor.rooms[0]!;
  const draftKey = () => `korvel-floor-draft:v1:${restaurantId}:${dining().id}`;
  const saveElsewhere = (tableCount: number) =>
    restaurant.rpc('overwrite_pos_floor_room', {
      p_restaurant_id: restaurantId,
      p_room: { ...dining(), tables: dining().tables.slice(0, tableCount) },
    });
  return { restaurant, device, open, openWithUnsavedTable, dining, draftKey, saveElsewhere };
}

it('opens the first room by name, whose seeded tables have the seats the editor would give them', async () => {
  const plan = await (await floorOf()).open();
  expect(plan.state().rooms.map(({ name }) => name)).toEqual(['Dining room', 'Terrace']);
  for (const { id } of plan.state().rooms) {
    await plan.selectRoom(id);
    const { tables } = plan.state().document!.room;
    expect(tables.map(allocateSeats)).toEqual(tables);
  }
});

it('creates the first room and opens the editor on it', async () => {
  const plan = await (await floorOf(false)).open();
  await Promise.all([plan.createRoom(), plan.createRoom()]);
  expect(plan.state()).toMatchObject({
    editing: true,
    busy: false,
    rooms: [{ name: 'Room 1', revision: 1 }],
  });
  expect(plan.tableCount()).toBe(0);
});

it.each(['save', 'discard'] as const)('leaves an editor that has no room on %s', async (wayOut) => {
  const plan = await (await floorOf(false)).open();
  plan.editor.open();
  await plan.editor[wayOut]();
  expect(plan.state().editing).toBe(false);
});

it('holds a newer room aside while there are unsaved changes, and adopts it on discard', async () => {
  const { openWithUnsavedTable, saveElsewhere } = await floorOf();
  const plan = await openWithUnsavedTable();
  expect(plan.tableCount()).toBe(15);
  await saveElsewhere(3);
  await plan.reloadRooms();
  expect([plan.tableCount(), plan.state().conflict]).toEqual([3, true]);

  plan.editor.open();
  await plan.editor.save();
  expect([plan.tableCount(), plan.state().editing]).toEqual([16, true]);
  await plan.editor.discard();
  expect(plan.state()).toMatchObject({
    editing: false,
    conflict: false,
    document: { past: [], room: { revision: 2 } },
  });
  expect(plan.tableCount()).toBe(3);
});

it('asks before a save replaces what another device has saved while the editor was open', async () => {
  const { restaurant, device, open, saveElsewhere, dining } = await floorOf();
  const plan = await open();
  const storedCount = () =>
    restaurant.sql.value('select count(*)::integer from restaurant_tables where room_id = $1', [dining().id]);
  plan.editor.open();
  plan.editor.add('circle');
  await saveElsewhere(3);
  // Locked before the answer: whoever is at the PIN pad has no say in it.
  const saving = plan.editor.save();
  plan.editor.leave();
  await saving;
  expect(plan.answers()).toEqual([]);
  plan.editor.open();
  await plan.editor.save();
  // An impatient press neither replaces theirs nor asks the backend again.
  const letThrough = device.failRequests('restaurant_rooms');
  await plan.editor.save();
  letThrough();
  expect(plan.state()).toMatchObject({ editing: true, roomError: '' });
  expect([await storedCount(), plan.tableCount()]).toEqual([3, 16]);
  plan.pressNotice('Replace theirs');
  await vi.waitFor(() => expect(plan.state().editing).toBe(false), 10_000);
  expect([await storedCount(), plan.tableCount()]).toEqual([16, 16]);
});

it('saves a room that was removed elsewhere back, even without an edit', async () => {
  const { restaurant, open, dining } = await floorOf();
  const plan = await open();
  await restaurant.sql('delete from restaurant_rooms where id = $1', [dining().id]);
  await plan.reloadRooms();
  plan.editor.open();
  await plan.editor.save();
  expect(
    plan
      .state()
      .rooms.map(({ name }) => name)
      .sort(),
  ).toEqual(['Dining room', 'Terrace']);
  expect(
    await restaurant.sql('select id from restaurant_tables where room_id = $1', [dining().id]),
  ).toHaveLength(15);
});

it.each(['{broken', 'null', '{"x":0,"y":0,"zoom":9}'])(
  'keeps the draft when the stored camera is %s',
  async (camera) => {
    const { device, open, openWithUnsavedTable, draftKey } = await floorOf();
    await openWithUnsavedTable();
    device.keyValue.set(`${draftKey()}:camera`, camera);
    const plan = await open();
    plan.editor.open();
    expect([plan.tableCount(), plan.camera().zoom, plan.state().roomError]).toEqual([16, 0.8, '']);
  },
);

it('reports an unreadable draft, and replaces it on retry', async () => {
  const { device, open, draftKey } = await floorOf();
  device.keyValue.set(draftKey(), '{"version":2,"ro');
  const plan = await open();
  expect(plan.state()).toMatchObject({ document: null, roomError: 'Invalid saved draft' });
  await plan.reloadRoom();
  await vi.waitFor(() => expect(device.keyValue.get(draftKey())).toContain('Dining room'));
  expect([plan.tableCount(), plan.state().roomError]).toEqual([15, '']);
});

it('says why a layout is refused, and keeps it', async () => {
  const { restaurant, open, dining } = await floorOf();
  const { id } = dining().tables[0]!;
  await restaurant.sql('insert into table_sessions (restaurant_id, table_id) values ($1, $2)', [
    restaurant.restaurantId,
    id,
  ]);
  const plan = await open();
  plan.editor.open();
  plan.select(id);
  plan.editor.remove(id);
  await plan.editor.save();
  expect(plan.state().roomError).toContain('has guests');
  expect([plan.tableCount(), plan.state().editing]).toEqual([14, true]);
});

it('goes on from memory when storage is full, but does not pretend to have discarded', async () => {
  const { device, openWithUnsavedTable } = await floorOf();
  const plan = await openWithUnsavedTable();
  vi.spyOn(device.keyValue, 'set').mockImplementation(() => {
    throw new Error('Storage is full.');
  });
  plan.editor.open();
  plan.editor.add('rectangle');
  await vi.waitFor(() => expect(plan.state().roomError).toContain('The layout is in memory'));
  await plan.editor.discard();
  expect([plan.tableCount(), plan.state().discardError]).toEqual([17, 'Storage is full.']);
});

it('shows the room chosen last, whichever answer comes last', async () => {
  const { open, dining } = await floorOf();
  const plan = await open();
  await Promise.all([plan.selectRoom(plan.state().rooms[1]!.id), plan.selectRoom(dining().id)]);
  expect(plan.state().document!.room.id).toBe(dining().id);
});
