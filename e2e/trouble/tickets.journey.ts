import { button } from '@e2e/support/buttons';
import { addItems, checkoutButton, fireOrder, openNewTab } from '@e2e/support/orders';
import { finishPayment, openCharge, payByCard, sendLink } from '@e2e/support/payments';
import { connectPrinter, soundsOn } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import type { Till } from '@e2e/support/till';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';

const MINUTE = 60_000;
/** By then the backend has heard of a till's new printer. */
const BACKUP = 15_000;

async function fire({ page }: Till, dish: string) {
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, dish);
  await fireOrder(page);
}

/** The notice of a printer in trouble, at its full height or folded. */
const troubles = ({ page }: Till) => page.getByText('Printing', { exact: true });

test('a printer that is unplugged for five minutes of a busy service costs one notice and no ticket', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'kitchen', { roles: ['kitchen'] });
  await printer.unplug();
  await fire(till, 'Calamari');
  await skipTime(MINUTE);
  await placeOnlineOrder(restaurant, { items: ['Marinated olives'] });
  await skipTime(MINUTE);
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Burrata');
  await checkoutButton(page).tap();
  await payByCard(page);
  await finishPayment(page);
  await skipTime(MINUTE);
  await expect(troubles(till)).toHaveCount(1);
  await troubles(till).tap();
  await expect(page.getByText(/Assigned printer is disconnected/)).toBeVisible();
  await button(page, 'Dismiss notification').tap();
  await fire(till, 'Halloumi fries');
  await skipTime(2 * MINUTE);
  await expect(troubles(till)).toHaveCount(0);

  await printer.plugIn();
  await skipTime(MINUTE);
  const dishes = ['Calamari', 'Marinated olives', 'Burrata', 'Halloumi fries'];
  const printed = async () => {
    const text = (await printer.printed()).join('\n');
    return dishes.map((dish) => text.split(`1 ${dish}`).length - 1);
  };
  await expect.poll(printed).toEqual([1, 1, 1, 1]);
  await skipTime(MINUTE);
  expect(await printed()).toEqual([1, 1, 1, 1]);
  await expect(troubles(till)).toHaveCount(0);
});

test('a website order prints once on whichever of two tablets has paper', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const pass = await newTill({ name: 'Pass' });
  const tills = [till, pass];
  const printers = await Promise.all(
    tills.map((each) => connectPrinter(each, 'kitchen', { roles: ['kitchen'] })),
  );
  await skipTime(BACKUP);
  for (const [index, dish] of ['Marinated olives', 'Scotch egg'].entries()) {
    const [without, other] = [printers[index]!, printers[1 - index]!];
    await without.set({ paperOut: true });
    await fire(tills[index]!, 'Calamari');
    await expect(troubles(tills[index]!)).toHaveCount(1);
    await placeOnlineOrder(restaurant, { items: [dish] });
    const ofDish = async () => (await other.printed()).filter((text) => text.includes(dish));
    await expect.poll(ofDish).toHaveLength(1);

    await without.set({ paperOut: false });
    await skipTime(MINUTE);
    await expect(troubles(tills[index]!)).toHaveCount(0);
    expect((await without.printed()).filter((text) => text.includes(dish))).toEqual([]);
    expect(await ofDish()).toHaveLength(1);
  }
});

test('what is sent off on a tablet without a printer prints once in the kitchen, with nothing to read or hear', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const kitchen = await newTill({ name: 'Kitchen' });
  const printer = await connectPrinter(kitchen, 'kitchen', { roles: ['kitchen'] });
  await skipTime(BACKUP);
  const backup = "select from pos_receipt_settings where restaurant_id = $1 and key = 'printers'";
  await expect.poll(() => restaurant.sql(backup, [restaurant.restaurantId])).toHaveLength(1);
  await fire(till, 'Calamari');
  await skipTime(MINUTE / 2);
  await expect.poll(printer.printed).toEqual([expect.stringMatching(/NOT PAID.*Calamari/s)]);

  await openNewTab(page, 'Eat here (quick service)');
  await openCharge(page, 'Burrata');
  await payByCard(page);
  await finishPayment(page);
  await expect.poll(printer.printed).toHaveLength(2);
  expect((await printer.printed())[1]).toMatch(/PAID.*Burrata/s);

  await openNewTab(page, 'Takeaway');
  await openCharge(page, 'Halloumi fries');
  await sendLink(page);
  await restaurant.control('pay-link');
  await expect.poll(printer.printed).toHaveLength(3);

  await skipTime(2 * MINUTE);
  expect(await printer.printed()).toHaveLength(3);
  expect(await soundsOn(kitchen)).toBe(0);
  for (const each of [till, kitchen]) await expect(troubles(each)).toHaveCount(0);
});
