import { press } from '@e2e/support/buttons';
import { test } from '@e2e/support/test';
import { pressDigits, userButton } from '@e2e/support/till';
import { expect } from '@playwright/test';
import { heading } from './steps';

test.use({ seed: { only: ['team'], columns: { team_enabled: true } } });

test('wrong PINs lock the pad for a time', async ({ newTill, skipTime }) => {
  const { page, register, unlock } = await newTill({ locked: true });
  await pressDigits(page, '0000');
  await expect(page.getByText('You entered the wrong PIN.')).toBeVisible();
  for (let again = 0; again < 9; again += 1) {
    await expect(page.getByRole('img', { name: '0 of 4 digits entered' })).toBeVisible();
    await pressDigits(page, '0000');
  }
  await expect(page.getByText('PIN temporarily locked')).toBeVisible();

  await skipTime(30_000);
  await pressDigits(page, register.staff.pin);
  await expect(page.getByText(/Try again in \d+s\./)).toBeVisible();
  await skipTime(30_000);
  await unlock();
});

test('a shift: in at a chosen time, a break that refuses the unlock, and out', async ({
  restaurant,
  newTill,
}) => {
  const { page, register, pressBack } = await newTill({ locked: true });
  const { pin } = register.staff;
  const chooseTime = (action: string) =>
    page.getByRole('button', { name: action, exact: true }).first().tap();

  await press(page, 'Clock out');
  await expect(page.getByRole('slider', { name: /hour/i })).toBeVisible();
  await pressBack();
  await expect(page.getByRole('slider', { name: /hour/i })).toBeHidden();
  await press(page, 'Clock in');
  await page.getByRole('slider', { name: /hour/i }).press('ArrowDown');
  await expect(page.getByRole('slider', { name: /hour/i })).toHaveAttribute('aria-valuetext', '11');
  await chooseTime('Clock in');
  await pressDigits(page, pin);
  await expect(page.getByText(/Maya Patel at 11:3\d/)).toBeVisible();

  await press(page, 'Take a break');
  await pressDigits(page, pin);
  await press(page, 'Dismiss break confirmation');
  await pressDigits(page, pin);
  await expect(page.getByText('Clock in again to end your break')).toBeVisible();

  for (const [action, outcome] of [
    ['Clock in', 'Break ended'],
    ['Clock out', 'Clocked out'],
  ] as const) {
    await press(page, action);
    await chooseTime(action);
    await pressDigits(page, pin);
    await expect(page.getByText(outcome)).toBeVisible();
  }
  const shifts = await restaurant.sql(
    `select round(extract(epoch from clocked_out_at - clocked_in_at) / 3600)::int as hours, b.ended_at is not null as rested
     from private.shifts s join private.shift_breaks b on b.shift_id = s.id where s.staff_id = $1`,
    [register.staffId],
  );
  expect(shifts).toEqual([{ hours: 1, rested: true }]);
});

test('the closing count survives a restart on its own register only, and can be cancelled', async ({
  newTill,
  skipTime,
}) => {
  const till = await newTill({ locked: true });
  await press(till.page, 'Close Front counter');
  await expect(till.page.getByText(/This ends the day at every register/)).toBeVisible();
  await skipTime(60_000);
  // Nobody who comes to unlock may close the day.
  await expect(heading(till.page, 'Front counter locked')).toBeVisible();
  await press(till.page, 'Close Front counter');
  await pressDigits(till.page, till.register.staff.pin);
  await expect(heading(till.page, 'Enter control sum')).toBeVisible();

  await till.restart();
  await expect(till.page.getByText('The close-out report will show')).toBeVisible();
  const bar = await newTill({ name: 'Bar', locked: true, dayOpen: false });
  await expect(heading(bar.page, 'Bar closed')).toBeVisible();
  await pressDigits(bar.page, bar.register.staff.pin);
  await expect(bar.page.getByText('The day is being closed at Front counter.')).toBeVisible();

  await press(till.page, 'Cancel');
  await expect(heading(till.page, 'Front counter locked')).toBeVisible();
  await bar.unlock();
});

test('with its PIN switched off, a register signs the owner in and stays unlocked', async ({
  restaurant,
  till,
  skipTime,
}) => {
  const { page } = till;
  await restaurant.control('switches', { pinDisabled: true });
  await skipTime(10_000);
  await expect(userButton(page)).toHaveAccessibleName(/^Olivia Hart/);

  await till.sendToBackground();
  await till.bringToForeground();
  await userButton(page).tap();
  await press(page, 'Close Front counter');
  await expect(page.getByText(/This ends the day at every register/)).toBeVisible();
  await till.pressBack();
  await press(page, 'Continue as Owner');
  await expect(userButton(page)).toBeVisible();

  await restaurant.control('switches', { pinDisabled: false });
  await skipTime(10_000);
  await expect(heading(page, 'Front counter locked')).toBeVisible();
});
