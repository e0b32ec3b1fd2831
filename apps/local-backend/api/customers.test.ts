/*
 * Checks a customer's spending, membership card and access rules through the HTTP API, against one
 * restaurant that is set up once as the module loads. Five orders are placed for the same guest,
 * then two payment rows are changed by SQL, so that the tests start from a partial refund and from
 * a payment moved out of test mode. The tests share this data and the customer id read from the
 * first order.
 */
import { expect, it } from 'vitest';
import type { CustomerProfile } from '@/reservations/model/guest/customerProfile';
import { createRestaurant } from '../testing/createRestaurant';
import { placeOnlineOrder } from '../testing/placeOnlineOrder';

const restaurant = await createRestaurant({ only: ['menu', 'membership'] });
const { api, sql, restaurantId } = restaurant;
const guest = { name: 'Ada <b>Byron', phone: '+447700900555' };
const refunded = await placeOnlineOrder(restaurant, guest);
await placeOnlineOrder(restaurant, guest);
await placeOnlineOrder(restaurant, { ...guest, paid: false });
await placeOnlineOrder(restaurant, { ...guest, isTest: true });
const takenInEarnest = await placeOnlineOrder(restaurant, { ...guest, isTest: true });
await sql('update payment_transactions set refunded_amount = 500 where id = $1', [refunded.transactionId]);
// Changes the payment alone, so a payment that counts now hangs on an order placed as a test.
await sql('update payment_transactions set is_test = false where id = $1', [takenInEarnest.transactionId]);
const customerId = await sql.value<string>('select customer_id from orders where id = $1', [
  refunded.orderId,
]);
const pathFor = (id: string) => `/api/pos/customers?restaurant=${id}&customer=${customerId}`;

it('counts what was really paid and kept, leaving out test orders that were paid as such', async () => {
  const { customer, membership } = await api<CustomerProfile>(pathFor(restaurantId));
  // Of the five orders, the one whose payment stayed a test drops out. The 5800 is already less
  // the 500 refunded, and the 58 points below match 5800 / 100.
  expect(customer).toMatchObject({ totalSpent: 5800, orderCount: 4 });
  expect(customer.payments.map(({ transaction }) => transaction?.order.customerId)).toEqual(
    Array(4).fill(customerId),
  );
  expect(membership).toMatchObject({ visits: 1, tiers: [{ name: 'Supper Club', points: 58 }] });
});

it('issues one card, whose page opens by its token alone', async () => {
  const issue = () => api<{ path: string }>(pathFor(restaurantId), { action: 'membership-card' });
  const { path } = await issue();
  expect(await issue()).toEqual({ path });
  expect(await (await fetch(restaurant.url + path)).text()).toContain('Ada &lt;b&gt;Byron');
  // The customer id is no substitute for the token.
  expect((await fetch(`${restaurant.url}/membership/card/${customerId}`)).status).toBe(404);
});

it("keeps a customer from another restaurant's staff", async () => {
  const stranger = await createRestaurant({ only: [] });
  // The second path pairs the stranger's own restaurant with a customer who is not theirs, so
  // access to the named restaurant must not be enough.
  for (const path of [pathFor(restaurantId), pathFor(stranger.restaurantId)]) {
    for (const body of [undefined, { action: 'group', group: 'vip' }, { action: 'membership-card' }]) {
      await expect(stranger.api(path, body)).rejects.toThrow();
    }
  }
});
