import { centreOf, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { openWorkspace } from './workspacePage';

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

const HOUR = 134;

test('the clock, the clicks and the floor follow a finger and a hold', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const { clock, timeline, slot, button, press, showsInitials, chooseLayoutAction } = await openWorkspace(
    till,
    restaurant,
  );
  const bubble = page.getByLabel('Selected reservation time').last();
  const clicks = () => page.evaluate(() => korvelSimulator.speaker.played.length);
  const { x, y } = await centreOf(timeline);
  await expect(clock).toHaveText(/^12:3/);

  await expect(slot('12:30')).toBeInViewport();
  await expect(slot('11:30')).not.toBeInViewport();

  const finger = await touch(page, { x, y });
  async function scrubBy(hours: number, time: string) {
    await finger.moveTo([{ x, y: y - 30 - hours * HOUR }]);
    await expect(bubble).toBeVisible();
    await expect(bubble).toHaveText(time);
  }
  await scrubBy(1, '13:30');
  await scrubBy(-2.5, '10:00');
  await expect.poll(() => showsInitials('T7')).toBe(false);
  await scrubBy(0.5, '13:00');
  // The pause before letting go is what tells a drag from a fling.
  await skipTime(200);
  await finger.lift();
  await expect(bubble).toBeHidden();
  await expect(clock).toHaveText('13:00');
  await expect(button('Expected: 2 reservations')).toBeVisible();
  await expect.poll(() => showsInitials('T7')).toBe(true);
  expect(await clicks()).toBeGreaterThan(0);

  const hold = await touch(page, await centreOf(button('New reservation')));
  await expect(clock).toHaveText(/^(1[5-9]|2)/);
  await hold.lift();
  await expect(bubble).toBeHidden();
  await expect(button('Walk-in')).toBeHidden();
  expect(await showsInitials('T7')).toBe(false);

  const reached = await clock.innerText();
  await press('Next day');
  await expect(button('Choose date')).toHaveText('Sat Jun 13');
  await expect(slot(`${reached.slice(0, 2)}:30`)).toBeInViewport();
  await expect(clock).toHaveText(reached);

  // Left on past midnight, the header knows that this day is now today.
  await expect(button('Today')).toBeVisible();
  await skipTime(12 * 3_600_000);
  await expect(button('Today')).toBeHidden();
  // And once its last service has closed, the list goes on to the next.
  await skipTime(26 * 3_600_000);
  await expect(button('Choose date')).toHaveText('Sun Jun 14');

  await chooseLayoutAction('Edit layout');
  await expect(button('New table')).toBeVisible();
});
