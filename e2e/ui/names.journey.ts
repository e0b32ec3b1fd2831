import { addItems, orderPanel } from '@e2e/support/orders';
import { openCharge } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import type { ScreenLabel } from '@e2e/support/till';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';

/** Each screen, with a control that it shows once it has loaded. */
const SCREENS: [ScreenLabel, RegExp][] = [
  ['Order taking', /Actions for Calamari/],
  ['Restaurant', /Edit layout/],
  ['Reservations', /13:00, 2 reservations/],
  ['Expedite', /Accept order/],
  ['Transactions', /£21\.00/],
  ['Settings', /Appearance/],
];

const CONTROL =
  /^\s*- '?(button|tab|link|textbox|searchbox|checkbox|radio|switch|slider|combobox|menuitem)\b/;

test('every control of the main screens has a name', async ({ till, restaurant }) => {
  const { page } = till;
  await placeOnlineOrder(restaurant);
  await addItems(page, 'Calamari');
  const tree = () => page.locator('body').ariaSnapshot();

  for (const [screen, loaded] of SCREENS) {
    await till.goTo(screen);
    await expect.poll(tree).toMatch(loaded);
    const controls = (await tree()).split('\n').filter((line) => CONTROL.test(line));
    expect(controls.length).toBeGreaterThan(SCREENS.length);
    expect
      .soft(
        controls.filter((line) => !/- '?\w+ "/.test(line)),
        screen,
      )
      .toEqual([]);
  }
});

test('the charge screen keeps a screen reader out of the screen beneath it', async ({ till }) => {
  const { page } = till;
  await openCharge(page, 'Calamari');
  await expect(orderPanel(page)).toHaveCount(0);
  await till.pressBack();
  await expect(orderPanel(page)).toBeVisible();
});
