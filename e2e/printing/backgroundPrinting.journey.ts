/*
 * Prints online orders on tills that nobody is using, and checks that neither a lost answer, a
 * missing printer nor a wiped database loses or doubles a ticket. The background work runs on a
 * clock that the tests move forward, so a check is often repeated with more time skipped before
 * each try. Tickets and sounds are counted over both tills where either of them may take the
 * order.
 */
import { connectPrinter, printerOn, soundsOn } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { type Till, tillStorage } from '@e2e/support/till';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';
import { deferred } from '@/lib/deferred';
import { expectText } from './printingPage';

test.use({ seed: { only: ['team', 'menu'] } });

test('an online order prints and sounds on one of two tills, also when its claim’s answer is lost', async ({
  newTill,
  restaurant,
  skipTime,
}) => {
  const first = await newTill({ locked: true });
  const second = await newTill({ name: 'Bar', locked: true });
  await expectText(second.page, 'Bar locked');
  const [counter, kitchen] = [await connectPrinter(first), await connectPrinter(second, 'kitchen')];
  // Either till may print, so the printouts are pooled. They are grouped by printer and not by
  // time, which is why the later check counts them.
  const tickets = async () => [...(await counter.printed()), ...(await kitchen.printed())];
  const sounds = async () => (await soundsOn(first)) + (await soundsOn(second));

  await placeOnlineOrder(restaurant);
  await expect.poll(tickets).toEqual([expect.stringContaining('PICKUP #1 · Priya S')]);
  expect(await sounds()).toBe(1);

  // Whichever till wins the next claim does not hear of it.
  for (const { page } of [first, second]) {
    await page.route('**/api/pos/receipts?*', async (route) => {
      // Just the POST is tampered with. It is carried out on the backend and then aborted, so the
      // claim stands while the till sees a failure; other requests pass as usual.
      if (route.request().method() !== 'POST') return route.fallback();
      await route.fetch();
      await route.abort();
    });
  }
  await placeOnlineOrder(restaurant, { items: ['Marinated olives'] });
  const blocked = ({ page }: Till) =>
    page.evaluate(async () => (await korvelSimulator.printers.jobs())[0]?.state === 'blocked');
  // Only the till that made the claim gets blocked, so one of the two is enough.
  await expect.poll(async () => (await blocked(first)) || blocked(second)).toBe(true);
  expect(await tickets()).toHaveLength(1);

  // Waiting for handlers already running keeps a late one from aborting a request after the
  // network is meant to be back.
  for (const { page } of [first, second]) await page.unrouteAll({ behavior: 'wait' });
  // Each attempt moves the clock 45 seconds and then looks for up to 3, which gives the blocked
  // job another turn if the last was too early.
  await expect(async () => {
    await skipTime(45_000);
    await expect.poll(async () => (await blocked(first)) || blocked(second), { timeout: 3_000 }).toBe(false);
  }).toPass();
  await expect.poll(tickets).toHaveLength(2);
  // One sound per order: the retries after the lost answer added none.
  expect(await sounds()).toBe(2);
});

test('an online order waits for an unplugged printer, which the till gets back after its database is wiped', async ({
  newTill,
  newDevice,
  restaurant,
  skipTime,
}) => {
  const { sql, restaurantId } = restaurant;
  /** Brings the background work's next turn forward until the check holds. */
  const inDueCourse = (check: () => Promise<void>) =>
    expect(async () => {
      await skipTime(30_000);
      await check();
    }).toPass();
  // Checks inside `inDueCourse` have to give up quickly, so that the next attempt can skip more
  // time.
  const soon = expect.configure({ timeout: 5_000 });

  const till = await newTill({ locked: true });
  await expectText(till.page, 'Front counter locked');
  const printer = await connectPrinter(till);

  await test.step('staff and the backend are told, and it prints on the printer’s return', async () => {
    await printer.unplug();
    await placeOnlineOrder(restaurant);
    // Another till could have printed it meanwhile.
    await inDueCourse(() => soon(till.page.getByText(/Print job 1: Assigned printer is disc/)).toBeVisible());
    await printer.plugIn();
    const reported = () =>
      sql(`select event ->> 'error' as error from private.print_errors where restaurant_id = $1`, [
        restaurantId,
      ]);
    await inDueCourse(async () => {
      await soon.poll(printer.printed).toHaveLength(1);
      await soon(till.page.getByText(/Assigned printer is disconnected/)).toBeHidden();
      // The list must equal one row, so the repeated turns may not report the same failure again.
      await soon.poll(reported).toEqual([{ error: expect.stringContaining('disconnected') }]);
    });
  });

  await test.step('the same installation, without its databases, prints the next order', async () => {
    // The query selects no columns because just the number of rows matters.
    const backup = () =>
      sql(`select from pos_receipt_settings where restaurant_id = $1 and key = 'printers'`, [restaurantId]);
    // The backup must have reached the backend before the page closes, as the new device has no
    // database to find its printer in.
    await inDueCourse(() => soon.poll(backup).toHaveLength(1));
    await till.page.close();

    const backupRead = deferred();
    const wiped = await newDevice({
      storage: tillStorage(restaurant, till.register),
      // The listener is attached before the app starts, or the read of the backup could finish
      // unnoticed. Further matches do no harm, since a promise settles once.
      beforeStart: ({ page }) =>
        page.on(
          'requestfinished',
          (request) => request.url().includes('scope=eq.device') && backupRead.resolve(),
        ),
    });
    const restored = printerOn(wiped);
    await restored.plugIn();
    // The order is placed only after the backup was read, so that the till is already on its way
    // to having its printer back.
    await backupRead.promise;
    await placeOnlineOrder(restaurant, { items: ['Marinated olives'] });
    // Long enough for the next poll, should the order arrive just before the printer is stored.
    await expect
      .poll(restored.printed, { timeout: 40_000 })
      .toEqual([expect.stringContaining('Marinated olives')]);
  });
});
