import { centreOf, swipe, touch } from '@e2e/support/fingers';
import { untilFreshAt } from '@e2e/support/patience';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { expect, type Locator } from '@playwright/test';
import { press } from '../sign-in/steps';

test.use({ seed: { only: ['team'], columns: { team_enabled: true } }, blur: true });

const ROW = 38;

/** A wheel is at rest when one row alone is fully opaque. */
const restingRow = (wheel: Locator) => wheel.locator('[style*="opacity: 1;"]');

test('a wheel turns by finger, mouse and mouse wheel, loops, and rests on the value it reports', async ({
  newTill,
}) => {
  const { page } = await newTill({ locked: true });
  await press(page, 'Clock in');
  const hour = page.getByRole('slider', { name: 'Hour' });
  const centre = await centreOf(hour);
  const expectHour = async (value: string) => {
    await expect(hour).toHaveAttribute('aria-valuetext', value);
    await expect(restingRow(hour)).toHaveText(value);
  };
  // The pause before letting go is what tells a drag from a fling.
  const holdStill = () => page.evaluate(() => skipTime(200));

  const finger = await touch(page, centre);
  await finger.moveTo([{ ...centre, y: centre.y + 2.4 * ROW }], 20);
  await holdStill();
  await finger.lift();
  await expectHour('10');

  await page.mouse.move(centre.x, centre.y);
  await page.mouse.down();
  await page.mouse.move(centre.x, centre.y + 2.2 * ROW, { steps: 20 });
  await holdStill();
  await page.mouse.up();
  await expectHour('08');

  for (let notch = 0; notch < 9; notch++) await page.mouse.wheel(0, -100);
  await expectHour('23');
  await expect(page.getByText('Clock in time cannot be in the future.')).toBeVisible();

  await swipe(page, centre, { y: -3 * ROW }, 4);
  await expect(hour).not.toHaveAttribute('aria-valuetext', '23');
  await expectHour((await hour.getAttribute('aria-valuetext'))!);
});

test('a modal blurs the screen, and closes on an outside tap but not on a drag', async ({ till }) => {
  const { page } = till;
  const modal = page.getByRole('dialog');
  const outside = { x: 100, y: 400 };
  await till.goTo('Transactions');

  for (const pointer of ['finger', 'mouse'] as const) {
    await press(page, 'Reports');
    await expect(modal.locator('[data-fading-blur]')).toHaveCSS('backdrop-filter', /blur/);

    if (pointer === 'finger') await swipe(page, outside, { y: 60 });
    else {
      await page.mouse.move(outside.x, outside.y);
      await page.mouse.down();
      await page.mouse.move(outside.x, outside.y + 60, { steps: 4 });
      await page.mouse.up();
    }
    await modal.getByRole('button').first().click({ trial: true });

    await untilFreshAt(page, outside);
    if (pointer === 'finger') await page.touchscreen.tap(outside.x, outside.y);
    else await page.mouse.click(outside.x, outside.y);
    await expect(modal).toBeHidden();
  }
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
  const wordmark = page.getByRole('img', { name: 'Korvel' }).locator('path');
  await expect(wordmark).toHaveAttribute('fill', '#000000');
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect(wordmark).toHaveAttribute('fill', '#F8FAFC');

  await page.evaluate(() => localStorage.setItem('korvel.appearance.v1', 'light'));
  await restart();
  await expect(wordmark).toHaveAttribute('fill', '#000000');
});
