import { createRestaurant } from '@backend/testing/createRestaurant';
import { openRegister } from '@backend/testing/openRegister';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { printingDevice } from '@/printing/testing/printingDevice';

it('tells of each table’s ticket that does not print, though both are their tables’ first', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { restaurantId, sql } = restaurant;
  const register = await openRegister(restaurant);
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  for (const table of ['T4', 'T5']) await (await seatTable(restaurant, register, table)).addFired();
  const { kdsRequest } = await import('./kdsRequest');
  const { kitchenOrders } = await import('../model/kitchenOrders');
  const { printKitchenTicket } = await import('./printKitchenTicket');
  const fired = await sql<{ id: string }>('select id from orders where restaurant_id = $1', [restaurantId]);
  const life = new AbortController().signal;
  const feed = await kdsRequest(restaurantId, false, life, undefined, { ids: fired.map(({ id }) => id) });

  till.printers.set('kitchen', { paperOut: true });
  for (const order of kitchenOrders(feed)) await printKitchenTicket(restaurantId, order, '');
  expect(till.app.noticeStore.get()).toMatchObject([
    { title: 'Kitchen ticket #1', message: expect.stringContaining('T4 #1: ') },
    { title: 'Kitchen ticket #1', message: expect.stringContaining('T5 #1: ') },
  ]);
});
