/*
 * Opens the app in two tabs that share one browser context, and so count as one tablet, and checks
 * that the second waits its turn until the first is closed.
 */
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';

test.use({ seed: { only: [] } });

test('a second tab of one tablet says so, and takes over when the first is closed', async ({
  newDevice,
  restaurant,
}) => {
  const { page } = await newDevice();
  const second = await page.context().newPage();
  await second.goto(restaurant.url);
  await expect(second.getByText('Korvel is open in another tab.')).toBeVisible();

  await page.close();
  await second.getByRole('button', { name: 'Simulator' }).click();
  await expect(second.getByRole('region', { name: 'Messages' })).toBeVisible();
});
