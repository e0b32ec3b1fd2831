import { press } from '@e2e/support/buttons';
import { centreOf, swipe, tapAt, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { expect, type Locator } from '@playwright/test';

test.use({ seed: { only: ['team'], columns: { team_enabled: true } } });

const ROW = 38;

/** A wheel is at rest when one row alone is fully opaque. */
const restingRow = (wheel: Locator) => wheel.locator('[style*="opacity: 1;"]');

test('a wheel turns under a finger, loops, and rests on the value it reports', async ({ newTill }) => {
  const { page } = await newTill({ locked: true });
  await press(page, 'Clock in');
  const hour = page.getByRole('slider', { name: 'Hour' });
  const centre = await centreOf(hour);
  const expectHour = async (value: string) => {
    await expect(hour).toHaveAttribute('aria-valuetext', value);
    await expect(restingRow(hour)).toHaveText(value);
  };
  async function turnBack(rows: number, value: string) {
    const finger = await touch(page, centre);
    await finger.moveTo([{ ...centre, y: centre.y + (rows + 0.1) * ROW }], 20);
    // The pause before letting go is what tells a drag from a fling.
    await page.evaluate(() => skipTime(200));
    await finger.lift();
    await expectHour(value);
  }

  await turnBack(2, '10');
  await turnBack(6, '04');
  await turnBack(5, '23');
  await expect(page.getByText('Clock in time cannot be in the future.')).toBeVisible();

  await swipe(page, centre, { y: -3 * ROW }, 4);
  await expect(hour).not.toHaveAttribute('aria-valuetext', '23');
  await expectHour((await hour.getAttribute('aria-valuetext'))!);
});

test('a modal closes on an outside tap but not on a drag', async ({ till }) => {
  const { page } = till;
  const modal = page.getByRole('dialog');
  const outside = { x: 100, y: 400 };
  await till.goTo('Transactions');
  await press(page, 'Reports');
  await expect(modal).toBeVisible();

  await swipe(page, outside, { y: 60 });
  await modal.getByRole('button').first().click({ trial: true });
  await tapAt(page, outside);
  await expect(modal).toBeHidden();
});

test('a notice leaves by itself, or sooner when swiped, also under reduced motion', async ({
  newTill,
  skipTime,
}) => {
  const { page } = await newTill({ locked: true });
  const notice = page.getByText('You entered the wrong PIN.');

  await pressDigits(page, '0000');
  await expect(notice).toBeVisible();
  await skipTime(3900);
  await expect(notice).toBeHidden();

  for (const reducedMotion of ['no-preference', 'reduce'] as const) {
    await page.emulateMedia({ reducedMotion });
    await pressDigits(page, '0000');
    await swipe(page, await centreOf(notice), { x: 120 }, 4);
    await expect(notice).toBeHidden({ timeout: 2000 });
  }
});

test('the appearance follows the device until one is saved', async ({ newDevice }) => {
  const { page, restart } = await newDevice();
  const ink = () => page.getByRole('textbox').evaluate((field) => getComputedStyle(field).color);
  const onLight = await ink();
  await page.emulateMedia({ colorScheme: 'dark' });
  await restart();
  await expect.poll(ink).not.toBe(onLight);

  await page.evaluate(() => localStorage.setItem('korvel.appearance.v1', 'light'));
  await restart();
  await expect.poll(ink).toBe(onLight);
});
