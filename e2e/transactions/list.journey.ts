/*
 * Checks the list of transactions with its tabs, filters and paging, the details behind a row, and
 * how the list behaves when its requests fail. Past trade is inserted directly into the database,
 * so the expected ranges follow from the number of days and orders. The restaurant's clock starts
 * on 12 June 2026, which fixes what "Yesterday" and the date filters mean.
 */
import { press } from '@e2e/support/buttons';
import { kindsOf } from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expectShowing, transactionRows } from '@e2e/support/transactions';
import { insertPastTrade } from '@local-backend/seed/pastTrade';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect, type Page } from '@playwright/test';

const searchBox = (page: Page) => page.getByRole('textbox', { name: /^Search by transaction/ });
/**
 * Takes the first match, as a tab's name may occur more than once on the page.
 */
const showTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).first().tap();
const turnDay = (page: Page, key: string) => page.getByRole('slider', { name: 'Day' }).press(key);

/** Headings that end in an ellipsis. */
const cutHeadings = (page: Page) =>
  page
    .getByRole('button', { name: /^Sort by/ })
    .locator(':scope > :first-child')
    .evaluateAll((titles) =>
      titles
        .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
        .map(({ textContent }) => textContent),
    );

/**
 * Toggles the option and applies the menu: it sets a filter that was off, but hides a column that
 * was shown, as with "Created" below.
 */
async function tick(page: Page, menu: string, option: string) {
  await press(page, menu);
  await page.getByRole('checkbox', { name: option, exact: true }).tap();
  await press(page, 'Apply');
}

test('each tab is paged, searched, filtered and sorted by itself', async ({ restaurant, till }) => {
  // 3 days of 15 orders make 45 rows, none of them from today. At 20 to a page, the last page
  // holds 41–45.
  await insertPastTrade(restaurant.sql, restaurant.restaurantId, { days: 3, ordersADay: 15 });
  const { page } = till;
  // A locator is looked up anew at each use, so `first` follows every change of tab, order and
  // filter.
  const first = transactionRows(page).first();
  await till.goTo('Transactions');
  await expectShowing(page, '1–20 of 45');
  await expect(first).toContainText('Yesterday');
  await press(page, 'Last page');
  await expectShowing(page, '41–45 of 45');
  await press(page, 'Sort by Order');
  // Sorting goes back to the first page; staying on the third would show 41–45.
  await expectShowing(page, '1–20 of 45');
  await expect(first).toContainText('956');
  await tick(page, 'Payment method', 'Cash');
  await expectShowing(page, '1–13 of 13');

  await showTab(page, 'Refunds');
  await expectShowing(page, '1–3 of 3');
  await page.getByRole('checkbox', { name: 'Select all refunds on this page' }).tap();
  await expect(page.getByText('3 of 3 row(s) selected.')).toBeVisible();
  await tick(page, 'Status', 'Refunded');
  await expectShowing(page, '1–1 of 1');
  await expect(first).toContainText('996');

  await showTab(page, 'Disputes');
  await searchBox(page).fill('957');
  await expectShowing(page, '1–1 of 1');
  await expect(first).toContainText('Disputed');
  // Confirms the day on which the picker opens. The trade ends yesterday, so even the dispute just
  // found drops out.
  await press(page, 'Date');
  await press(page, 'Select date');
  await expect(page.getByText('No disputes yet')).toBeVisible();

  await showTab(page, 'Transactions');
  // Still the 13 cash payments: the status, search and date set on the other two tabs have not
  // touched this one.
  await expectShowing(page, '1–13 of 13');
  await press(page, 'Clear filters');
  await expectShowing(page, '1–20 of 45');
  await press(page, 'Date');
  await page.getByRole('radio', { name: 'Between dates' }).tap();
  // Confirms today, the 12th, as the start. The key below then turns the end back to the 11th,
  // before the start, which is refused.
  await press(page, 'Select start date');
  await turnDay(page, 'ArrowDown');
  await press(page, 'Select dates');
  await expect(page.getByRole('dialog').getByText('Invalid date range')).toBeVisible();
  // Choosing the radio again starts the range over. This time the start goes back to the 11th and
  // the end, which sets out from there, goes up to the 12th.
  await page.getByRole('radio', { name: 'Between dates' }).tap();
  await turnDay(page, 'ArrowDown');
  await press(page, 'Select start date');
  await turnDay(page, 'ArrowUp');
  await press(page, 'Select dates');
  await expect(page.getByRole('button', { name: 'Date: 2026-06-11 – 2026-06-12' })).toBeVisible();
  // Of the two days only the 11th has trade, so its 15 orders remain.
  await expectShowing(page, '1–15 of 15');
  await page.setViewportSize({ width: 1024, height: 600 });
  await expect.poll(() => cutHeadings(page), 'on a small tablet').toEqual([]);
  await tick(page, 'View', 'Created');
  await expect(page.getByRole('button', { name: 'Sort by Created' })).toBeHidden();
});

test('a row opens its order and payment, and reprints its receipt and ticket', async ({
  restaurant,
  till,
}) => {
  const { orderNumber } = await placeOnlineOrder(restaurant);
  await restaurant.sql('update orders set kds_completed_at = placed_at where restaurant_id = $1', [
    restaurant.restaurantId,
  ]);
  const printer = await connectPrinter(till);
  const { page } = till;
  await till.goTo('Transactions');
  await press(page, orderNumber);
  await expect(page.getByText('Ordered by Priya Shah')).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: /^pi_/ }).tap();
  await expect(page.getByText(`Payment for order ${orderNumber}`)).toBeVisible();
  await press(page, 'Back to previous details');
  await expect(page.getByText('£8.50 each')).toBeVisible();

  // The menu closes after each choice and has to be opened again. Waiting for that keeps the next
  // round from tapping a menu on its way out.
  for (const copy of ['Print customer copy', 'Print ticket']) {
    await press(page, 'Print receipt');
    await press(page, copy);
    await expect(page.getByRole('button', { name: copy })).toBeHidden();
  }
  // Not sorted, unlike where two printouts race: these were asked for one after the other. Exactly
  // two also means that connecting the printer printed nothing for the earlier order.
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['receipt', 'ticket']);
  for (const copy of await printer.printed()) expect(copy).toMatch(/\*\*\* REPRINT \*\*\*.*Calamari/s);
});

test('today-only lists the day alone, and a service that is down is retried quietly', async ({
  restaurant,
  newTill,
  skipTime,
}) => {
  await insertPastTrade(restaurant.sql, restaurant.restaurantId, { days: 1, ordersADay: 2 });
  await placeOnlineOrder(restaurant);
  // The setting must be in storage before the app first starts, so this test switches on its own
  // tablet instead of using the `till` fixture.
  const till = await newTill({ storage: { 'korvel.transactions.today-only.v1': 'true' } });
  const { page } = till;
  // A 503 counts as a passing outage: the list offers no "Retry" and does not show the body.
  // `recover` ends the failure, and 5 seconds on the clocks suffice for the list to load by
  // itself.
  const recover = await till.failRequests('/api/pos/transactions', { status: 503, body: '<h1>Down</h1>' });
  await till.goTo('Transactions');
  await expectShowing(page, '0–0 of 0');
  await expect(page.getByRole('button', { name: 'Retry' })).toBeHidden();
  await expect(page.getByText('This view will resume automatically when connected.')).toBeVisible();
  await recover();
  await skipTime(5000);
  // Today's online order alone; yesterday's two are left out.
  await expectShowing(page, '1–1 of 1');

  // A 400 is an answer about the request, so its message is shown. The row loaded before has to
  // stay.
  await till.failRequests('/api/pos/transactions', { status: 400, json: { error: 'Not today.' } });
  await press(page, 'Refresh');
  await expect(page.getByText('Not today.')).toBeVisible();
  await expect(transactionRows(page)).toHaveCount(1);
});
