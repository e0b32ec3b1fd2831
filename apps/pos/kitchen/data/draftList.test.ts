/*
 * Runs the draft list on a signed-in test device against a test restaurant, once with failing
 * requests and once while voiding. Both tests follow the list, poll until the expected state
 * appears, and then stop following.
 */
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { sampleLine } from '@local-backend/testing/sampleTab';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect, test } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

test('in an outage, tabs that could not be read are not taken for none', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const device = await signedInDevice(restaurant);
  const app = await device.startUnlocked(async () => ({
    ...(await import('./draftList')),
    ...(await import('@/backend/posConnection')),
  }));
  device.failRequests('');
  const list = app.createDraftList({ restaurantId: restaurant.restaurantId, barOnly: true, pageSize: 10 });
  const leave = list.follow();
  await expect.poll(app.isPosOffline, { timeout: 15_000 }).toBe(true);
  // A connection error is thrown on by the list's load before it can clear the flag, so loading
  // stays true through the outage.
  expect(list.state.get().loading).toBe(true);
  leave();
});

test('two drafts of a table are voided at once, though its service charge passes from the first to the second', async () => {
  const charge = { service_charge_type: 'amount', service_charge_amount: 300 };
  const restaurant = await createRestaurant({ only: ['team', 'floor'], columns: charge });
  const device = await signedInDevice(restaurant);
  const table = await seatTable(restaurant, device.register, 'T4');
  const tabIds = [await table.addDraft([sampleLine('Steak', 2000)]), await table.addDraft()];
  await table.change('service_charge', true);
  const { createDraftList } = await device.startUnlocked(() => import('./draftList'));
  const list = createDraftList({ restaurantId: restaurant.restaurantId, barOnly: false, pageSize: 10 });
  const leave = list.follow();
  await expect.poll(() => list.state.get().entries, { timeout: 15_000 }).toHaveLength(2);
  // Following ends before the voids, so the entries must disappear through voidTab itself and not
  // through a later poll.
  leave();
  // Each void is awaited, because voidTab returns without doing anything while another is running.
  for (const tabId of tabIds) await list.voidTab(tabId, device.register.staffId);
  // voidTab stores a failure in the state and does not throw, so the empty error is what shows
  // that both voids succeeded.
  expect(list.state.get()).toMatchObject({ entries: [], error: '' });
});
