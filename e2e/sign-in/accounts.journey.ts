import { press } from '@e2e/support/buttons';
import { test } from '@e2e/support/test';
import { pressDigits, userButton } from '@e2e/support/till';
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect } from '@playwright/test';
import { enterCode, enterEmail, enterPassword, fillIn, heading, latestCode } from './steps';

test.use({ seed: { only: ['team'] } });

test('a newcomer sets the tablet up, opens the day and finds the same register after a restart', async ({
  restaurant,
  newDevice,
  skipTime,
}) => {
  await restaurant.sql('delete from private.staff_pins where staff_id = $1', [restaurant.ownerStaffId]);
  const { page, restart } = await newDevice();

  await enterEmail(page, restaurant.ownerEmail);
  await expect(page.getByText(`by email to ${restaurant.ownerEmail}.`)).toBeVisible();
  await enterCode(page, (await latestCode(restaurant)) === '000000' ? '111111' : '000000');
  await expect(page.getByText('That code is not correct.')).toBeVisible();
  await skipTime(30_000);
  await press(page, 'Resend code');
  await expect(page.getByRole('button', { name: /^Resend in \d+s$/ })).toBeDisabled();
  await enterCode(page, await latestCode(restaurant));

  await page.getByLabel('New admin POS PIN').fill('9753');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Confirm admin POS PIN')).toBeFocused();
  await fillIn(page, 'Confirm admin POS PIN', '9754');
  await press(page, 'Save PIN and continue');
  await expect(page.getByText('PINs do not match')).toBeVisible();
  await fillIn(page, 'Confirm admin POS PIN', '9753');
  await press(page, 'Save PIN and continue');
  await page.getByLabel('Device name').fill('  Bar 2 ');
  await press(page, 'Continue');

  await expect(heading(page, 'Bar 2 closed')).toBeVisible();
  await pressDigits(page, '9753');
  await expect(heading(page, 'Enter control sum')).toBeVisible();
  await pressDigits(page, '120');
  await press(page, /decimal/i);
  await pressDigits(page, '5');
  await press(page, 'Next');
  await expect(heading(page, 'Bar 2 locked')).toBeVisible();
  await pressDigits(page, '9753');
  await expect(userButton(page)).toHaveAccessibleName('Olivia Hart, COPPER, lock POS');

  await restart();
  await expect(heading(page, 'Bar 2 locked')).toBeVisible();
  const stored = await restaurant.sql(
    `select g.name, d.opening_amount::int from pos_registers g
     left join pos_register_days d on d.cash_register_id = g.id where g.restaurant_id = $1`,
    [restaurant.restaurantId],
  );
  expect(stored).toEqual([{ name: 'Bar 2', opening_amount: 12_050 }]);
});

test('an owner chooses among several locations, and needs the owner PIN to sign out', async ({
  restaurant,
  newDevice,
}) => {
  await createRestaurant({ only: ['team'], name: 'Second Helping', ownerEmail: restaurant.ownerEmail });
  const { page } = await newDevice();
  await page.getByLabel('Account email address').fill(restaurant.ownerEmail);
  // The button stays under a slow finger.
  await page.getByRole('button', { name: 'Continue' }).click({ delay: 300 });
  await expect(heading(page, 'Enter your code')).toBeVisible();
  await enterCode(page, await latestCode(restaurant));

  await page.getByRole('radio', { name: /^The Copper Pot/ }).tap();
  await press(page, 'Next');
  await expect(page.getByText('Give this POS at The Copper Pot a name')).toBeVisible();
  await page.getByLabel('Device name').fill('Terrace');
  await press(page, 'Continue');

  await press(page, 'Owner sign out');
  await pressDigits(page, restaurant.seeded.team.manager.pin);
  await expect(page.getByText('Enter the signed-in owner’s PIN.')).toBeVisible();
  await pressDigits(page, restaurant.seeded.team.ownerPin);
  await expect(heading(page, 'Restaurant sign in')).toBeVisible();
});

test('a superadmin opens a reseller’s location without a PIN, and finds another by its callsign', async ({
  restaurant,
  newDevice,
}) => {
  const tag = restaurant.restaurantId.slice(0, 8);
  const account = { email: `admin-${tag}@korvel.test`, password: 'correct horse' };
  await createRestaurant({ only: [], name: 'Far Away', columns: { friendly_id: `FAR-${tag}` } });
  await restaurant.control('new-superadmin', account);
  await restaurant.control('new-reseller', {
    ...account,
    email: `partner-${tag}@korvel.test`,
    name: `Tills ${tag}`,
    restaurantIds: [restaurant.restaurantId],
  });
  const { page } = await newDevice();

  await enterEmail(page, account.email);
  await expect(heading(page, 'Superadmin login')).toBeVisible();
  await enterPassword(page, 'wrong');
  await expect(page.getByText('Wrong email address or password.')).toBeVisible();
  await enterPassword(page, account.password);

  await page.getByRole('radio', { name: `Tills ${tag}` }).tap();
  await press(page, 'Next');
  await expect(page.getByRole('radio')).toHaveText([/The Copper Pot/]);
  await press(page, 'Next');
  await press(page, 'Superadmin, COPPER, switch location');

  await page.getByLabel('Search by name or callsign').fill(`far ${tag}`);
  await press(page, `Far Away, FAR-${tag}, open location`);
  await expect(userButton(page)).toHaveAccessibleName(`Superadmin, FAR-${tag}, switch location`);
});

test('a review account needs neither code nor PIN, and works in test mode', async ({
  restaurant,
  newDevice,
}) => {
  await restaurant.control('mark-review-account', { ownerId: restaurant.ownerId });
  const { page } = await newDevice();
  await enterEmail(page, restaurant.ownerEmail);

  await press(page, 'Next');
  await expect(userButton(page)).toHaveAccessibleName('Olivia Hart, COPPER, lock POS');
  await expect(page.getByText(/^Test mode is enabled/)).toBeVisible();
});
