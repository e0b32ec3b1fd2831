import { placeOnlineOrder } from '@backend/testing/placeOnlineOrder';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { type Till, tillOf, tillStorage } from '@e2e/support/till';
import { expect } from '@playwright/test';
import type {} from '@/platform/simulator/speaker';
import { button, expectText, openPrinting } from './printingPage';

test.use({ seed: { only: ['team', 'menu'] } });

const soundsOn = ({ page }: Till) => page.evaluate(() => korvelSimulator.speaker.played.length);

test('an online order prints and sounds on one of two tills, also when its claim’s answer is lost', async ({
  newTill,
  restaurant,
  skipTime,
}) => {
  const first = await newTill({ locked: true });
  const second = await newTill({ name: 'Bar', locked: true });
  await expectText(second.page, 'Bar locked');
  const [counter, kitchen] = [await connectPrinter(first), await connectPrinter(second, 'kitchen')];
  const tickets = async () => [...(await counter.printed()), ...(await kitchen.printed())];
  const sounds = async () => (await soundsOn(first)) + (await soundsOn(second));

  await placeOnlineOrder(restaurant);
  await expect.poll(tickets).toEqual([expect.stringContaining('Calamari')]);
  expect(await sounds()).toBe(1);

  // Whichever till wins the next claim does not hear of it.
  for (const { page } of [first, second]) {
    await page.route('**/api/pos/receipts?*', async (route) => {
      if (route.request().method() !== 'POST') return route.fallback();
      await route.fetch();
      await route.abort();
    });
  }
  await placeOnlineOrder(restaurant, { items: ['Marinated olives'] });
  const blocked = ({ page }: Till) =>
    page.evaluate(async () => (await korvelSimulator.printers.jobs())[0]?.state === 'blocked');
  await expect.poll(async () => (await blocked(first)) || blocked(second)).toBe(true);
  expect(await tickets()).toHaveLength(1);

  for (const { page } of [first, second]) await page.unrouteAll({ behavior: 'wait' });
  await expect(async () => {
    await skipTime(45_000);
    await expect.poll(async () => (await blocked(first)) || blocked(second), { timeout: 3_000 }).toBe(false);
  }).toPass();
  await expect.poll(tickets).toHaveLength(2);
  expect(await sounds()).toBe(2);
});

test('an online order waits for an unplugged printer, and staff and the backend are told', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const printer = await connectPrinter(till);
  await printer.unplug();
  await placeOnlineOrder(restaurant);
  await expectText(till.page, /Print job 1: Assigned printer is disconnected/);

  await printer.plugIn();
  await skipTime(30_000);
  await expect.poll(printer.printed).toHaveLength(1);
  const reported = () =>
    restaurant.sql(`select event ->> 'error' as error from private.print_errors where restaurant_id = $1`, [
      restaurant.restaurantId,
    ]);
  await expect.poll(reported).toEqual([{ error: expect.stringContaining('disconnected') }]);
});

test('a till whose printing database was wiped gets its printers back', async ({
  till,
  restaurant,
  newDevice,
  skipTime,
}) => {
  await connectPrinter(till);
  const backup = () =>
    restaurant.sql(`select from pos_receipt_settings where restaurant_id = $1 and key = 'printers'`, [
      restaurant.restaurantId,
    ]);
  await expect(async () => {
    await skipTime(15_000);
    expect(await backup()).toHaveLength(1);
  }).toPass();
  await till.page.close();

  // The same installation, without its databases.
  const wiped = tillOf(await newDevice({ storage: tillStorage(restaurant, till.register) }), till.register);
  await wiped.unlock();
  await openPrinting(wiped);
  await expect(button(wiped.page, 'Counter')).toBeVisible();
});
