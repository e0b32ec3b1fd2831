import { createRestaurant } from '@backend/testing/createRestaurant';
import { openSampleTab, sampleLine, saveLines } from '@backend/testing/sampleTab';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

/** Guests sit at T4. */
async function openRestaurant() {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] });
  const { restaurantId, seeded, sql } = restaurant;
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('@/lib/backendTime')),
    ...(await import('@/menu/data/posItemAdmin')),
    ...(await import('@/payments/data/posPayments')),
    ...(await import('@/kitchen/data/kdsRequest')),
    ...(await import('@/tabs/data/posTabDrafts')),
  }));
  const guests = await seatTable(restaurant, device.register, 'T4');
  const dish = seeded.menu.items.Burrata!;
  const order = await openSampleTab(restaurant, device.register);
  const ticket = await guests.addFired();
  const ticketOrder = await sql.value<string>('select id from orders where pos_tab_id = $1', [ticket]);
  const { registerId, staff } = device.register;

  return {
    ...{ app, device },
    setPrice: (price: string) => app.updatePosItemDetails(restaurantId, dish, 'price', price),
    price: () => sql.value('select price_cents from items where id = $1', [dish]),
    voidOrder: () => app.voidPosDraftTab(restaurantId, order.id, order.staffId, 'other'),
    /** At another till. */
    addDish: () => saveLines(restaurant, order, [sampleLine('Soup', 650), sampleLine('Coffee', 300)]),
    readOrders: () => app.getActiveDayDraftTabs(restaurantId),
    orderStatus: () => sql.value('select status from tabs where id = $1', [order.id]),
    completeTicket: () => {
      const action = { orderId: ticketOrder, revision: 0, action: 'complete' } as const;
      return app.kdsRequest(restaurantId, false, new AbortController().signal, action);
    },
    isCooked: () => sql.value('select kds_completed_at is not null from orders where id = $1', [ticketOrder]),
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
    what: 'void',
    call: 'void_pos_draft_tab',
    giveUp: (open: Open) => open.voidOrder(),
    change: (open: Open) => open.addDish(),
    stored: (open: Open) => open.orderStatus(),
    expected: 'open',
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
