import { randomUUID } from 'node:crypto';
import { createRestaurant } from '@backend/testing/createRestaurant';
import { openSampleTab, sampleLine, saveLines } from '@backend/testing/sampleTab';
import { seatedTables, seatTable } from '@backend/testing/seatedTables';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

/** Guests sit at T4. */
async function openRestaurant() {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] });
  const { restaurantId, seeded, sql } = restaurant;
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('@/floor/data/floorRooms')),
    ...(await import('@/lib/backendTime')),
    ...(await import('@/menu/data/posItemAdmin')),
    ...(await import('@/payments/data/posPayments')),
    ...(await import('@/kitchen/data/kdsRequest')),
    ...(await import('@/tabs/data/posTabDrafts')),
    ...(await import('./bill/tableBillApi')),
    ...(await import('./seatingApi')),
    ...(await import('./sessionTicketApi')),
  }));
  const guests = await seatTable(restaurant, device.register, 'T4');
  const session = { restaurantId, sessionId: guests.id };
  const tables = seeded.floor.tableIds as Record<string, string>;
  const dish = seeded.menu.items.Burrata!;
  const room = await app.loadRoom(restaurantId, seeded.floor.rooms[0]!.id);
  const order = await openSampleTab(restaurant, device.register);
  const ticket = await guests.addFired();
  const ticketOrder = await sql.value<string>('select id from orders where pos_tab_id = $1', [ticket]);
  const { registerId, staff } = device.register;
  const bill = await app.loadTableBill(session);

  return {
    ...{ app, restaurant, device },
    seat: (table: string) => seatTable(restaurant, device.register, table),
    seated: () => seatedTables(restaurant),
    move: (table: string) => app.moveTableSession(session, tables[table]!),
    join: (...names: string[]) =>
      app.joinTables(
        restaurantId,
        names.map((name) => tables[name]!),
        [],
        { ...device.register, requestId: randomUUID() },
      ),
    setPrice: (price: string) => app.updatePosItemDetails(restaurantId, dish, 'price', price),
    price: () => sql.value('select price_cents from items where id = $1', [dish]),
    keepTables: (count: number) =>
      app.overwriteRoom(restaurantId, { ...room, tables: room.tables.slice(0, count) }),
    tableCount: () => sql.value('select count(*)::int from restaurant_tables where room_id = $1', [room.id]),
    voidOrder: () => app.voidPosDraftTab(restaurantId, order.id, order.staffId, 'other'),
    /** At another till. */
    addDish: () => saveLines(restaurant, order, [sampleLine('Soup', 650), sampleLine('Coffee', 300)]),
    readOrders: () => app.getActiveDayDraftTabs(restaurantId),
    orderStatus: () => sql.value('select status from tabs where id = $1', [order.id]),
    unfire: () => app.unfireSessionTicket(restaurantId, ticketOrder, order.staffId),
    isInKitchen: () =>
      sql.value('select not private.is_called_off(status) from orders where id = $1', [ticketOrder]),
    completeTicket: () => {
      const action = { orderId: ticketOrder, revision: 0, action: 'complete' } as const;
      return app.kdsRequest(restaurantId, false, new AbortController().signal, action);
    },
    isCooked: () => sql.value('select kds_completed_at is not null from orders where id = $1', [ticketOrder]),
    discount: () =>
      app.changeTableBill(session, staff.id, bill.revision, {
        action: 'discount',
        value: { mode: 'percent', value: 5_000, excludeModifiers: false, amountMinor: 325 },
      }),
    billTotal: () => sql.value('select total_amount from tabs where id = $1', [ticket]),
    openOrder: () => app.createQsrTab({ restaurantId, registerId, staffId: staff.id }),
    openOrders: () => sql.value('select count(*)::int from tabs where restaurant_id = $1', [restaurantId]),
    sendLink: () => app.sendPosPaymentLink(order.id, '+447700900123', false),
    linkCount: () =>
      sql.value('select count(*)::int from private.payment_links where tab_id = $1', [order.id]),
  };
}

type Open = Awaited<ReturnType<typeof openRestaurant>>;

it.each([
  {
    what: 'price',
    call: 'update_pos_item_details',
    giveUp: (open: Open) => open.setPrice('90'),
    change: (open: Open) => open.setPrice('950'),
    stored: (open: Open) => open.price(),
    expected: 950,
  },
  {
    what: 'layout',
    call: 'overwrite_pos_floor_room',
    giveUp: (open: Open) => open.keepTables(5),
    change: (open: Open) => open.keepTables(7),
    stored: (open: Open) => open.tableCount(),
    expected: 7,
  },
  {
    what: 'joining of tables',
    call: 'join_pos_tables',
    giveUp: (open: Open) => open.join('T4', 'T5'),
    change: (open: Open) => open.seat('T5'),
    stored: (open: Open) => open.seated(),
    expected: ['T4', 'T5'],
  },
  {
    what: 'move',
    call: 'move_pos_table_session',
    giveUp: (open: Open) => open.move('T6'),
    change: (open: Open) => open.move('T7'),
    stored: (open: Open) => open.seated(),
    expected: ['T7'],
  },
  {
    what: 'void',
    call: 'void_pos_draft_tab',
    giveUp: (open: Open) => open.voidOrder(),
    change: (open: Open) => open.addDish(),
    stored: (open: Open) => open.orderStatus(),
    expected: 'open',
  },
  {
    what: 'recall from the kitchen',
    call: 'unfire_pos_ticket',
    giveUp: (open: Open) => open.unfire(),
    change: async (): Promise<void> => {},
    stored: (open: Open) => open.isInKitchen(),
    expected: true,
  },
  {
    what: 'completed kitchen ticket',
    call: 'pos_kds_action',
    giveUp: (open: Open) => open.completeTicket(),
    change: async (): Promise<void> => {},
    stored: (open: Open) => open.isCooked(),
    expected: false,
  },
  {
    what: 'discount of a table',
    call: 'update_pos_table_summary',
    giveUp: (open: Open) => open.discount(),
    change: async (): Promise<void> => {},
    stored: (open: Open) => open.billTotal(),
    expected: 650,
  },
  {
    what: 'new order',
    call: 'open_pos_order_tab',
    giveUp: (open: Open) => open.openOrder(),
    change: (open: Open) => open.openOrder(),
    stored: (open: Open) => open.openOrders(),
    expected: 3,
  },
  {
    what: 'payment link',
    call: 'paylink',
    giveUp: (open: Open) => open.sendLink(),
    change: async (): Promise<void> => {},
    stored: (open: Open) => open.linkCount(),
    expected: 0,
  },
])(
  'a $what that staff gave up on changes nothing when it arrives later',
  async ({ call, giveUp, change, stored, expected }) => {
    const open = await openRestaurant();
    const { app, device } = open;
    let arrive: ((otherwise: Record<string, string>) => Promise<Response>) | undefined;
    device.fetch = async (url, init) => {
      if (arrive || !url.includes(call) || !init?.body) return fetch(url, init);
      const headers = Object.fromEntries(new Headers(init.headers));
      arrive = (otherwise) => fetch(url, { ...init, headers: { ...headers, ...otherwise }, signal: null });
      throw new TypeError('Network request failed');
    };
    // As if a minute passed before it arrives.
    app.noteBackendTime(
      new Response(null, { headers: { date: new Date(Date.now() - 60_000).toUTCString() } }),
    );
    await giveUp(open).catch(() => undefined);
    await change(open);
    expect(await stored(open)).toEqual(expected);

    // A minute later, from a device that has not been heard since.
    await arrive!({ 'x-pos-write': 'silent:1' });
    expect(await stored(open)).toEqual(expected);
    // While it could still be awaited, but after the device's next request.
    await open.readOrders();
    await arrive!({ 'x-pos-until': new Date(Date.now() + 10_000).toISOString() });
    expect(await stored(open)).toEqual(expected);
  },
);

it('a change that a sleeping tablet has held back for half an hour is not made as it wakes', async () => {
  const { app, device, move, seated } = await openRestaurant();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 1_800_000 });
  onTestFinished(() => void vi.useRealTimers());
  app.noteBackendTime(new Response(null, { headers: { date: new Date().toUTCString() } }));
  device.fetch = (url, init) => {
    if (url.includes('move_pos_table_session')) vi.useRealTimers();
    return fetch(url, init);
  };
  await expect(move('T5')).rejects.toThrow('timed out');
  expect(await seated()).toEqual(['T4']);
});
