/*
 * Tests delivery from the saved settings through to quotes, remembered fees, address search and
 * online orders. Each test creates its own restaurant, so settings changed in one cannot affect
 * another. Settings mostly go through the API by way of a helper that reads, merges and saves
 * them, while SQL is used for states that are set up directly, such as a managed pricing. Quotes
 * and orders are then made through the same endpoints and helpers a client would meet.
 */
import { expect, it } from 'vitest';
import { suggestedDeliveryRates } from '@/delivery/model/settings/deliveryPricing';
import type { DeliveryCustomer } from '@/tabs/model/tabTypes';
import { createRestaurant, type TestRestaurant } from '../../testing/createRestaurant';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { addressesAt } from './gazetteer';

type Answer = { settings: Record<string, unknown> };

const settingsPath = ({ restaurantId }: TestRestaurant) =>
  `/api/pos/delivery-settings?restaurant=${restaurantId}`;

/**
 * Posts the current settings with the change laid over them, because the endpoint validates the
 * availability settings as a whole. The merge is shallow: a new pricing replaces the old one
 * entirely, while changes from earlier saves stay in force.
 */
async function save(restaurant: TestRestaurant, change: object) {
  const { settings } = await restaurant.api<Answer>(settingsPath(restaurant));
  return restaurant.api<Answer>(settingsPath(restaurant), { ...settings, ...change });
}

// The columns are the four invented streets, from nearest to farthest. Zones cover the first two,
// at 2.50 and 4.00. The third, about 5 miles away, gets a fee when ad-hoc pricing may step in. The
// fourth, about 24 miles away, is beyond the 10-mile limit in all modes. Pure ad-hoc pricing
// ignores the zones, so even the nearest street costs 5 instead of 2.50.
it.each([
  ['zones', [2.5, 4, undefined, undefined]],
  ['zones_with_ad_hoc', [2.5, 4, 11.75, undefined]],
  ['ad_hoc', [5, 7.25, 11.75, undefined]],
])('quotes by the saved pricing "%s"', async (pricing_mode, fees) => {
  const restaurant = await createRestaurant({ only: ['delivery'] });
  await save(restaurant, { pricing: { ...suggestedDeliveryRates, pricing_mode } });
  // Takes house number 1 of each street. The spread also sends its id, postcode and text, which
  // the endpoint's schema drops.
  const quotes = ['EC1R 9ZA', 'N1 9ZB', 'E14 9ZD', 'AL1 9ZE'].map((postcode) =>
    restaurant.api<{ zone: { deliveryFee: number } | null }>('/api/pos/delivery-quote', {
      ...addressesAt(postcode)[0],
      restaurantId: restaurant.restaurantId,
    }),
  );
  // A null zone becomes undefined here, which is how the table marks an address out of area.
  expect((await Promise.all(quotes)).map(({ zone }) => zone?.deliveryFee)).toEqual(fees);
});

const saveAdHoc = (restaurant: TestRestaurant) =>
  save(restaurant, { pricing: { ...suggestedDeliveryRates, pricing_mode: 'ad_hoc' } });

// Each case changes something a remembered fee could have rested on. The second one saves zones
// before ad-hoc pricing, so that a pricing already stored is replaced, unlike in the first.
it.each<[string, (restaurant: TestRestaurant) => Promise<unknown>]>([
  ['a first pricing', saveAdHoc],
  [
    'another pricing',
    (restaurant) =>
      save(restaurant, { pricing: { pricing_mode: 'zones' } }).then(() => saveAdHoc(restaurant)),
  ],
  [
    'a dearer zone',
    ({ sql, restaurantId }) =>
      sql('update private.delivery_zones set fee_minor = 600 where restaurant_id = $1', [restaurantId]),
  ],
  [
    'the end of a zone',
    ({ sql, restaurantId }) =>
      sql('delete from private.delivery_zones where restaurant_id = $1', [restaurantId]),
  ],
])('asks a regular no old fee after %s', async (_change, make) => {
  const restaurant = await createRestaurant({ only: ['delivery'] });
  const { regular } = restaurant.seeded.delivery;
  const find = () =>
    restaurant.rpc<DeliveryCustomer>('lookup_pos_delivery_customer', {
      p_restaurant_id: restaurant.restaurantId,
      p_phone: regular.phone,
    });
  // The regular starts with a remembered fee of 250, that is 2.50 in major units. Without this
  // check the test could pass on a customer who never had one.
  expect(await find()).toMatchObject({ address: regular.address, deliveryFeeMinor: 250 });
  await make(restaurant);
  const found = await find();
  expect(found).toMatchObject({ address: regular.address });
  // The address must survive the change while the fee is gone altogether, not merely null.
  expect(found).not.toHaveProperty('deliveryFeeMinor');
});

it('refuses unsound settings and strangers, and leaves a managed pricing alone', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const stranger = await createRestaurant({ only: [] });
  await expect(save(restaurant, { delivery_schedule: [] })).rejects.toThrow('at least one day for delivery');
  await expect(save(restaurant, { pricing: { pricing_mode: 'ad_hoc' } })).rejects.toThrow('an hourly rate');
  await expect(stranger.api(settingsPath(restaurant))).rejects.toThrow();

  const pricing = { ...suggestedDeliveryRates, pricing_mode: 'ad_hoc' };
  // Inserted by SQL to set the managed flag, which the settings endpoint does not accept as a
  // field.
  await restaurant.sql.insert('private.delivery_settings', [
    { restaurant_id: restaurant.restaurantId, pricing, pricing_managed: true },
  ]);
  // One request carries both a permitted change and a forbidden one. The closure is stored and the
  // pricing is passed over without an error.
  const { settings } = await save(restaurant, {
    is_manually_closed: true,
    pricing: { pricing_mode: 'zones' },
  });
  expect(settings).toMatchObject({ is_manually_closed: true, pricing, pricingManaged: true });
});

it('refuses to search for an address without end', async () => {
  const { api } = await createRestaurant({ only: [] });
  // The spaces stand between two words, so trimming does not shorten the text: 1 + 50,000 + 11
  // characters are far above the limit of 500.
  const search = { input: `1${' '.repeat(50_000)}Lantern Row`, sessionToken: 'x', countryCode: 'GB' };
  await expect(api('/api/places/autocomplete', search)).rejects.toMatchObject({ status: 400 });
});

it('accepts online orders as they print, and holds back those that staff are to accept', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  await save(restaurant, { auto_accept_delivery_orders: false });
  await placeOnlineOrder(restaurant, { type: 'delivery' });
  const { orderId } = await placeOnlineOrder(restaurant, { type: 'pickup' });
  const due = `/api/pos/receipts?restaurant=${restaurant.restaurantId}&test=false&device=${crypto.randomUUID()}`;
  expect(await restaurant.api(due)).toMatchObject({ orders: [{ id: orderId }] });
  // Posting to the same address claims the receipt for this device, and that is what moves the
  // pickup order to accepted.
  await restaurant.api(due, { orderId });
  const statuses = 'select status from orders where restaurant_id = $1 order by order_number';
  // Sorted by order number, the delivery order placed first comes first. It was not offered for
  // printing and still waits for staff.
  expect(await restaurant.sql(statuses, [restaurant.restaurantId])).toMatchObject([
    { status: 'payment_confirmed' },
    { status: 'accepted' },
  ]);
});

it('turns guests away from a method that is switched off, and from a closed store', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  await save(restaurant, { delivery_enabled: false });
  await expect(placeOnlineOrder(restaurant, { type: 'delivery' })).rejects.toThrow('not taking delivery');
  // Shows that switching off delivery leaves pickup open, so the refusal further down is due to
  // the closure.
  await placeOnlineOrder(restaurant, { type: 'pickup' });
  await save(restaurant, { is_manually_closed: true });
  await expect(placeOnlineOrder(restaurant, { type: 'pickup' })).rejects.toThrow('closed');
});
