import { centreOf, swipe } from '@e2e/support/fingers';
import {
  addItems,
  checkoutButton,
  expectSavedTotals,
  itemCard,
  orderLine,
  railRow,
} from '@e2e/support/orders';
import { finishPayment, payByCard } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';

test('the cached menu serves while the backend is out of reach, and the fresh one follows', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  await expect(itemCard(page, 'Calamari')).toContainText('£8.50');
  const mend = await till.failRequests('get_pos_menu_snapshot');
  await restaurant.sql('update items set price_cents = 900 where id = $1', [
    restaurant.seeded.menu.items.Calamari,
  ]);

  await till.restart();
  await till.unlock();
  await expect(itemCard(page, 'Calamari')).toContainText('£8.50');
  await expect(page.getByText(/Could not fetch|Connection unavailable/)).toHaveCount(0);

  await till.goOffline();
  await skipTime(12_000);
  await mend();
  await till.goOnline();
  await skipTime(5_000);
  await expect(itemCard(page, 'Calamari')).toContainText('£9.00');
});

test('an order can be paid after the last menu has been switched off', async ({ till, restaurant }) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await restaurant.sql('update catalogue_menus set is_active = false where restaurant_id = $1', [
    restaurant.restaurantId,
  ]);
  await page.getByRole('button', { name: 'Refresh' }).tap();
  const missing = page.getByText('No active menus are assigned to this location.');
  await expect(missing).toBeVisible();
  await checkoutButton(page).tap();
  await payByCard(page);
  await finishPayment(page);
  await expect(missing).toBeVisible();
});

test('staff filter across categories, page the grid and switch menus', async ({ till: { page } }) => {
  const grid = page.getByRole('group', { name: 'Items' });
  const filter = page.getByRole('textbox', { name: 'Filter items' });
  await filter.fill('halloumi');
  await expect(grid.getByRole('button')).toHaveText([/^Halloumi fries/, /^Halloumi burger/]);
  await filter.fill('haggis');
  await expect(grid).toHaveText('No items match this filter.');

  await filter.fill('e');
  const firstCard = itemCard(page, 'Marinated olives');
  const top = (await firstCard.boundingBox())!.y;
  const pageHeight = (await grid.boundingBox())!.height;
  await swipe(page, await centreOf(itemCard(page, 'Scotch egg')), { y: -0.6 * pageHeight });
  await expect.poll(async () => (await firstCard.boundingBox())?.y).toBeCloseTo(top - pageHeight, 0);

  await page.getByRole('button', { name: 'Current menu: Main menu' }).tap();
  await page.getByRole('radio', { name: 'Lunch menu 11:30AM – 3:00PM' }).tap();
  await expect(railRow(page, 'Lunch')).toHaveAttribute('aria-selected', 'true');
  await expect(itemCard(page, 'Greek salad')).toBeInViewport();
  await expect(railRow(page, 'Grill')).toHaveCount(0);
});

test('a deal shows on its cards and comes off the order once, also when the draft is reopened', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const { y } = await centreOf(railRow(page, 'Grill'));
  await swipe(page, { x: 180, y }, { x: -170 });
  await railRow(page, '£7.50 each').tap();
  await expect(itemCard(page, 'Negroni')).toHaveAccessibleName(
    'Negroni, £7.50, originally £10.00, £7.50 each',
  );
  await addItems(page, 'Negroni', 'Negroni');
  await expectSavedTotals(restaurant, [1500]);

  await till.restart();
  await till.unlock();
  await expect(orderLine(page, 'Negroni')).toContainText('−£5.00');
  await addItems(page, 'Marinated olives');
  await expectSavedTotals(restaurant, [1900]);
});
