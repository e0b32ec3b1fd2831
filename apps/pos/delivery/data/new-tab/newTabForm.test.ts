import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { NewTabSeed } from './newTabState';

const TOM = { name: 'Tom', phone: '+447700900456', address: '', instructions: '' };

async function openForm(seed: NewTabSeed, mode = 'postcode', online = true) {
  const restaurant = await createRestaurant({ only: ['team', 'delivery'] });
  const settings = { pos_address_lookup: mode };
  await restaurant.sql.insert('private.delivery_settings', [
    { restaurant_id: restaurant.restaurantId, settings },
  ]);
  const device = await signedInDevice(restaurant);
  device.online.set(online);
  const { createNewTabForm } = await device.start(() => import('./newTabForm'));
  const host = { onCreate: vi.fn(async () => {}), onClose: vi.fn(), focusName() {}, dismissKeyboard() {} };
  const form = createNewTabForm(restaurant.restaurantId, seed, host);
  onTestFinished(form.start());
  const reaches = (state: object) => expect.poll(form.state.get, { timeout: 10_000 }).toMatchObject(state);
  return { form, host, reaches, device };
}

it.each([
  ['postcode', '2 Juniper Walk London N1 9ZB, United Kingdom'],
  ['autocomplete', '2 Juniper Walk, London'],
])('finds a saved address without a fee again by %s, and quotes it', async (mode, address) => {
  const { reaches } = await openForm({ panel: 'delivery', details: { ...TOM, address } }, mode);
  await reaches({ deliveryFee: 400, addressConfirmed: true, details: { address } });
});

it('offers the postcode of a saved address that cannot be found, until one is chosen', async () => {
  const { form, reaches } = await openForm({
    panel: 'delivery',
    details: { ...TOM, address: 'The Old Mill, N1 9ZB' },
  });
  const quoteError = 'Select the saved address again to calculate delivery cost.';
  await reaches({ addressConfirmed: false, quoteError, searchText: 'N1 9ZB', searched: true });
  await form.address.chooseAddress(form.state.get().suggestions[0]!);
  await reaches({ deliveryFee: 400, quoteError: '' });
});

it('searches from two characters on, and drops a selection that typing has overtaken', async () => {
  const { form, reaches } = await openForm({ panel: 'delivery', details: TOM }, 'autocomplete');
  await reaches({ settings: { mode: 'autocomplete' }, origin: {} });
  form.address.changeDeliveryAddress('l');
  expect(form.state.get().searchBusy).toBe(false);
  form.address.changeDeliveryAddress('3 lan');
  await reaches({ suggestions: [{ text: '3 Lantern Row, London EC1R 9ZA' }] });

  const selection = form.address.chooseAddress(form.state.get().suggestions[0]!);
  form.address.changeDeliveryAddress('nowhere');
  await selection;
  await reaches({ searched: true, suggestions: [], point: null, details: { address: 'nowhere' } });
});

it.each(['by itself', 'at the next lookup'])('opened offline, can take an address again %s', async (how) => {
  const { form, reaches, device } = await openForm({ panel: 'delivery', details: TOM }, 'postcode', false);
  await reaches({ settingsError: 'Network request failed' });
  device.online.set(true);
  if (how === 'at the next lookup') await form.choose('delivery');
  await reaches({ settings: { mode: 'postcode' }, settingsError: '', error: '' });
});

it('finds and quotes an address by itself once an outage is over', async () => {
  const { form, reaches, device } = await openForm({ panel: 'delivery', details: TOM });
  await reaches({ settings: { mode: 'postcode' } });
  const mendLookups = device.failRequests('address-lookup');
  form.address.changeDeliveryAddress('N1 9ZB');
  await reaches({ searchError: 'Network request failed' });
  const mendQuotes = device.failRequests('delivery-quote');
  mendLookups();
  await reaches({ searched: true, searchError: '' });
  await form.address.chooseAddress(form.state.get().suggestions[0]!);
  await reaches({ deliveryFee: null, quoteError: 'Network request failed' });
  mendQuotes();
  await reaches({ deliveryFee: 400, quoteError: '' });
}, 20_000);

it('keeps an address that is being typed while the customer is looked up unconfirmed', async () => {
  const { form } = await openForm({ details: { ...TOM, address: 'Old Street', deliveryFeeMinor: 250 } });
  const lookup = form.choose('delivery');
  form.address.changeDeliveryAddress('N1');
  await lookup;
  expect(form.state.get()).toMatchObject({ addressConfirmed: false, deliveryFee: null });
});

it('creates once, never below a fee of nothing, and keeps its input after a failure', async () => {
  const details = { ...TOM, address: 'Old Street', deliveryFeeMinor: 50 };
  const { form, host } = await openForm({ panel: 'delivery', details });
  form.stepFee(-1);
  host.onCreate.mockRejectedValueOnce(new Error('Not now.'));
  await form.create('delivery');
  expect(form.state.get().error).toBe('Not now.');
  await Promise.all([form.create('delivery'), form.create('delivery')]);
  expect(host.onCreate.mock.calls).toEqual(Array(2).fill(['delivery', { ...details, deliveryFeeMinor: 0 }]));
  expect(host.onClose).toHaveBeenCalledOnce();
});
