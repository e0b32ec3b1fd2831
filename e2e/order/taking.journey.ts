import { button } from '@e2e/support/buttons';
import {
  addItems,
  checkoutButton,
  expectSavedTotals,
  itemCard,
  openNewTab,
  orderLine,
  orderPanel,
  tapItem,
} from '@e2e/support/orders';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { expect, type Page } from '@playwright/test';

async function discountByPercent(page: Page, percent: string) {
  await page.getByText('Percent', { exact: true }).tap();
  await pressDigits(page, percent);
  await button(page, 'Apply discount').tap();
}

test('quick taps open one tab, and what staff add to it survives a restart', async ({ till, restaurant }) => {
  const { page } = till;
  const opening = await till.holdNextAnswer('open_pos_order_tab');
  await itemCard(page, 'Calamari').click({ clickCount: 3 });
  await expect(orderLine(page, 'Calamari')).toHaveText('3x Calamari£25.50');
  opening.release();
  await addItems(page, 'Marinated olives');

  await button(page, 'Add tab note').tap();
  await page.getByRole('textbox', { name: 'Add note to tab' }).fill('Window seat');
  await button(page, 'Add note').tap();
  await orderLine(page, 'Marinated olives').tap();
  await button(page, 'Add discount').tap();
  await discountByPercent(page, '50');
  await button(page, 'Add tab discount').tap();
  await discountByPercent(page, '10');
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £24.75');
  await expectSavedTotals(restaurant, [2475]);

  await till.restart();
  await till.unlock();
  await expect(orderLine(page, 'Marinated olives')).toHaveText('Marinated olives£2.00Discount−£2.00');
  await expect(button(page, 'Edit tab note')).toHaveText('Window seat');
  await expect(button(page, 'Edit tab discount')).toHaveText('−£2.75');
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £24.75');
});

test('a ticket fires once though its answer is lost, and another waits for its timer', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const { sql, restaurantId } = restaurant;
  const printer = await connectPrinter(till);
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Calamari');
  await button(page, 'Fire order').tap();
  await page.getByRole('tab', { name: 'Mains' }).tap();
  await page.getByRole('switch', { name: 'Rush ticket' }).tap();
  // The panel and its choices outlast the item editor.
  await tapItem(page, 'Grill', 'Ribeye');
  await expect(button(page, 'Increase item quantity')).toBeVisible();
  await till.pressBack();
  await expect(button(page, 'Increase item quantity')).toBeHidden();

  await till.loseNextAnswer('schedule_pos_ticket_fire');
  await button(page, 'Fire ticket').tap();
  await expect(page.getByText('Ticket not confirmed')).toBeVisible();
  await button(page, 'Fire ticket').tap();
  await expect(page.getByText('Ticket confirmed')).toBeVisible();
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();

  await openNewTab(page, 'Eat here (quick service)');
  await tapItem(page, 'Starters', 'Burrata');
  await button(page, 'Fire order').tap();
  await page.getByRole('switch', { name: 'Schedule order' }).tap();
  await page.getByRole('slider', { name: 'Minutes until order fires' }).press('ArrowUp');
  await button(page, 'Fire ticket').tap();
  await expect(page.getByText(/^Will fire at 13:1\d\.$/)).toBeVisible();

  const orders = await sql(
    `select fulfillment_snapshot ->> 'ticket_title' as title, configuration_snapshot -> 'expedited' as rush
     from orders join order_items on order_id = orders.id where orders.restaurant_id = $1 and pos_tab_id in
       (select id from tabs where register_id = $2)`,
    [restaurantId, till.register.registerId],
  );
  expect(orders).toEqual([{ title: 'Dine in Mains #1', rush: true }]);
  await expect.poll(printer.printed).toEqual([expect.stringContaining('Calamari')]);
});
