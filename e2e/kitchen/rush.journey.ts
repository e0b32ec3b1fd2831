import { button } from '@e2e/support/buttons';
import { centreOf, swipe } from '@e2e/support/fingers';
import { card, cards, openKitchen } from '@e2e/support/kitchen';
import { finishPayment, payByCard } from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';

const BANQUET = [
  'Burrata',
  'Scotch egg',
  'King prawns',
  'Crab on toast',
  'Halloumi fries',
  'Soup of the day',
];

test('a rush of 45 orders is paged, filtered, focused on and collected', async ({ till, restaurant }) => {
  const { page } = till;
  await placeOnlineOrder(restaurant, { items: BANQUET });
  for (let number = 2; number <= 43; number++) {
    await placeOnlineOrder(restaurant, { type: number % 3 ? 'pickup' : 'delivery', items: ['Calamari'] });
  }
  await placeOnlineOrder(restaurant, { items: [{ title: 'Burrata', quantity: 2, urgent: true }] });
  await placeOnlineOrder(restaurant, { paid: false, items: ['Marinated olives'] });
  await openKitchen(till);

  await test.step('counts take in orders whose details have not been read', async () => {
    await expect(page.getByRole('tab', { name: '45 open' })).toBeVisible();
    await button(page, 'Urgent, 1 orders').tap();
    await expect(cards(page)).toHaveText([/#44.*Urgent/]);
    await button(page, 'Delivery, 14 orders').tap();
    await expect(cards(page).first()).toHaveAccessibleName('#3');
    await button(page, '3 Burrata, filter tickets').tap();
    await expect(cards(page)).toHaveText([/#1/, /#44/]);
    await button(page, 'Clear').tap();
  });

  await test.step('scrolling brings page after page, and lets go of the first', async () => {
    await page.getByTestId('kitchen-grid').hover();
    await expect(async () => {
      await page.mouse.wheel(0, 900);
      await expect(card(page, '#45')).toBeInViewport({ timeout: 300 });
    }).toPass({ intervals: [0], timeout: 30_000 });
    await expect(card(page, '#1')).toHaveCount(0);
  });

  await test.step('a ticket that arrives at the very end is drawn without another scroll', async () => {
    await page.mouse.wheel(0, 900);
    await expect(card(page, '#45')).toBeInViewport({ ratio: 0.99 });
    await placeOnlineOrder(restaurant, { type: 'delivery', items: ['Calamari'] });
    await expect(card(page, '#46')).toBeAttached();
  });

  await test.step('focus mode shows all of a long ticket, and pages to the next', async () => {
    await button(page, 'Pickup, 31 orders').tap();
    await button(page, 'Show all items for order 1').tap();
    const pager = page.getByTestId('focus-pager');
    await expect(button(pager, 'Accept order 1')).toBeInViewport({ ratio: 1 });
    await swipe(page, await centreOf(pager), { x: -400 });
    await expect(button(pager, 'Accept order 2')).toBeInViewport({ ratio: 1 });
    // A finger that comes down on a page while it still glides stops it, and presses nothing.
    await page.waitForTimeout(500);
    await button(pager, 'Accept order 2').tap();
    await button(page, 'Exit focus mode').tap();
    await expect(button(card(page, '#2'), 'Mark all ready for order 2')).toBeVisible();
  });

  await test.step('an unpaid ticket is printed and collected', async () => {
    // Its copy would wait behind the tickets of all the others.
    const settings = { autoPrintOnline: false };
    const printer = await connectPrinter(till, 'kitchen', { roles: ['kitchen'], settings });
    await button(page, 'Unpaid, 1 orders').tap();
    await button(page, 'Print kitchen ticket 45').tap();
    await expect(page.getByText('Kitchen ticket #45')).toBeVisible();
    expect(await printer.printed()).toContainEqual(expect.stringMatching(/NOT PAID.*Marinated olives/s));
    await button(page, 'Collect payment for unpaid order 45').tap();
    await payByCard(page);
    await finishPayment(page);
    await expect(button(page, 'Unpaid, 0 orders')).toBeVisible();
    await expect(page.getByText('No matching orders')).toBeVisible();
  });
});
