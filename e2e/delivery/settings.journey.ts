/*
 * Changes the delivery settings on the till and checks each change by the quote that the next
 * delivery gets. Loading and saving are first made to fail, to see that the screen recovers.
 * Pricing is then saved by the hour in miles, and after that by distance in kilometres. What the
 * backend holds at the end is compared once more, so every choice along the way shows in the last
 * expectation.
 */
import { chooseAddress, deliveryCost, modalButton, startOrderFor } from '@e2e/support/delivery';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';

test.use({ seed: { skip: ['floor', 'reservations'] } });

test('hours and pricing are saved, in miles and in kilometres, and the next quote follows', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const choose = (name: string) => page.getByRole('radio', { name }).first().tap();
  const rate = (name: string) => page.getByRole('textbox', { name });
  async function openSettings() {
    await till.goTo('Settings');
    await page.getByRole('tab', { name: 'Delivery settings' }).tap();
  }
  async function saveAndStartDelivery() {
    await button('Save changes').tap();
    await expect(page.getByText('Delivery settings saved.')).toBeVisible();
    await till.goTo('Order taking');
    await startOrderFor(page, 'Delivery', '447700900456');
  }

  // Set up before the screen is opened, so that the first load fails. The function it gives back
  // ends the failure, and must be called before Retry.
  const mend = await till.failRequests('delivery-settings', { status: 503, json: {} });
  await openSettings();
  await expect(page.getByText('Delivery settings are unavailable.')).toBeVisible();
  await mend();
  await button('Retry').tap();
  await expect(button('Save changes')).toBeEnabled();

  await till.loseNextAnswer('delivery-settings');
  await button('Save changes').tap();
  await expect(page.getByRole('status').filter({ hasText: 'Connection unavailable.' })).toBeVisible();

  // Has to come first, since the time buttons below are found by names in the 12-hour format.
  await choose('12-hour format');
  await page.getByRole('checkbox', { name: 'Delivery Sunday' }).tap();
  await button('Delivery Monday start 8:00 AM').tap();
  await page.getByRole('slider', { name: 'Hour' }).press('ArrowUp');
  await button('Select time').tap();
  await expect(button('Delivery Monday start 9:00 AM')).toBeVisible();

  await choose('Ad-hoc pricing only');
  await button('Save changes').tap();
  await expect(page.getByRole('status').filter({ hasText: 'Enter an hourly rate' })).toBeVisible();
  await button('Use suggested rates').tap();
  // The suggested rates rise by £1.50 a mile. The £11.75 quoted below lies on the same line at 5.5
  // miles: £8.00 for 3 and £3.75 for 2.5 more.
  await expect(page.getByRole('listitem')).toHaveText(['2 mi£6.50', '3 mi£8.00', '6 mi£12.50']);
  await saveAndStartDelivery();
  await chooseAddress(page, '1 Heron Wharf, London E14 9ZD');
  await expect(deliveryCost(page)).toContainText('£11.75');
  await till.pressBack();

  await openSettings();
  await choose('Kilometres (km)');
  // The spaces are meant to be ignored. The 5 km are stored as miles: 5 / 1.609344 gives the
  // 3.106855961187 expected at the end.
  await rate('Distance included (km)').fill(' 5 ');
  await rate('Distance increment (km)').fill('2');
  await page
    .getByRole('radiogroup', { name: 'POS address lookup' })
    .getByRole('radio', { name: 'Address search' })
    .tap();
  await saveAndStartDelivery();
  await page.getByRole('textbox', { name: 'Delivery address' }).fill('1 heron');
  await expect(page.getByText('Powered by Google')).toBeVisible();
  await modalButton(page, '1 Heron Wharf, London E14 9ZD').tap();
  // A little over 8 km: the base fee and two steps.
  await expect(deliveryCost(page)).toContainText('£6.50');

  // Sunday was unticked, so it must be missing altogether: `toMatchObject` wants arrays of equal
  // length. Monday starts an hour later, and the times are kept in 24-hour form whatever format is
  // displayed.
  const days = [1, 2, 3, 4, 5, 6].map((day) => ({
    day_of_week: day,
    start_time: day === 1 ? '09:00' : '08:00',
  }));
  expect(
    await restaurant.api(`/api/pos/delivery-settings?restaurant=${restaurant.restaurantId}`),
  ).toMatchObject({
    settings: { time_format: '12h', delivery_schedule: days, pricing: { included_miles: 3.106855961187 } },
  });
});
