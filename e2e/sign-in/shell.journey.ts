/*
 * Drives a simulated till through lost connections, changes made on the restaurant's side and
 * locking, and checks what the shell shows after each. Waiting is done by jumping the page's clock
 * with `skipTime`, so timers that fall due run without real delay. The steps within a journey
 * build on each other: network state, lock state and the selected tab carry over from one block to
 * the next.
 */
import { button, press } from '@e2e/support/buttons';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';
import { heading } from './steps';

test('an outage at the start, at the PIN pad and in the shell heals by itself', async ({
  newTill,
  skipTime,
}) => {
  const till = await newTill({ locked: true });
  const { page } = till;
  await till.goOffline();
  await till.restart();
  await expect(page.getByText('Reconnecting to Korvel…')).toBeVisible();

  // The failure has to be in place before the network returns, or the first assignment could
  // succeed and the PIN pad would never be tested in this state.
  const letThrough = await till.failRequests('assign_pos_register');
  // `waitForEvent` hears only what happens after it is called, so it starts before `goOnline` and
  // is awaited after the jump.
  const refused = page.waitForEvent('requestfailed', (request) =>
    request.url().includes('assign_pos_register'),
  );
  await till.goOnline();
  // The app notices the network within four seconds, so five cover its next probe.
  await skipTime(5_000);
  await refused;
  await expect(heading(page, 'Owner POS PIN')).toBeVisible();
  await expect(button(page, 'Use another account')).toHaveCount(0);
  await letThrough();
  await skipTime(5_000);
  await expect(heading(page, 'Front counter locked')).toBeVisible();

  await till.goOffline();
  await pressDigits(page, till.register.staff.pin);
  await expect(page.getByText('Could not unlock')).toBeVisible();
  await till.goOnline();
  await till.unlock();

  await till.goTo('Settings');
  await till.goOffline();
  await skipTime(12_000);
  await expect(page.getByText('Device is offline').first()).toBeVisible();
  await skipTime(12_000);
  // A count of zero passes at once when nothing is there, so the second jump comes first, to give
  // a late failure notice time to appear.
  await expect(page.getByText(/Could not|Connection unavailable/)).toHaveCount(0);
  await till.goOnline();
  await skipTime(4_000);
  await expect(page.getByText('Device is offline')).toHaveCount(0);
});

test('the shell follows the back office and the guests, and locks when the app is left', async ({
  restaurant,
  till,
  skipTime,
}) => {
  const { page } = till;
  const selectedTab = (name: string) =>
    page.getByRole('tablist').getByRole('tab', { name, exact: true, selected: true });
  await till.goTo('Expedite');
  await till.sendToBackground();
  await till.bringToForeground();
  await till.unlock();
  await expect(selectedTab('Expedite')).toBeVisible();

  await restaurant.control('revise-data', { topic: 'menu' });
  await expect(page.getByText('Menu has been updated')).toBeVisible();
  await press(page, 'Refresh');
  await expect(page.getByText('Menu has been updated')).toBeHidden();

  await restaurant.control('call-staff');
  await page.getByText('Staff needed').tap();
  await expect(selectedTab('Restaurant')).toBeVisible();

  await restaurant.control('switches', { reservations: false });
  await skipTime(10_000);
  await expect(selectedTab('Order taking')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Reservations' })).toHaveCount(0);
});

test('no notice lies over the PIN pad, or for long over a screen', async ({
  restaurant,
  newTill,
  skipTime,
}) => {
  const till = await newTill({ locked: true, viewport: { width: 1024, height: 768 } });
  const { page } = till;
  await (await connectPrinter(till)).unplug();
  await placeOnlineOrder(restaurant);
  const problem = page.getByText(/Assigned printer is disconnected/);
  // Each attempt moves the clock on by 30 seconds and then waits up to five for the notice, so no
  // exact moment is assumed.
  await expect(async () => {
    await skipTime(30_000);
    await expect(problem).toBeVisible({ timeout: 5_000 });
  }).toPass();

  await restaurant.control('revise-data', { topic: 'menu' });
  await restaurant.control('revise-data', { topic: 'campaigns' });
  await till.unlock();
  const refresh = button(page, 'Refresh');
  await expect(refresh).toHaveCount(2);
  // A tap needs a locator that matches exactly one element. With two buttons the last is picked
  // explicitly; once its notice has gone, the plain locator fits the one that remains.
  await refresh.last().tap();
  await refresh.tap();
  await expect(page.getByText('Menu has been updated')).toBeHidden();
  await skipTime(8_000);
  await till.goTo('Restaurant');
  await page.getByRole('tab', { name: 'Terrace' }).tap();
  await press(page, 'Join tables');
  await press(page, 'Printing');
  await expect(problem).toBeVisible();
});
