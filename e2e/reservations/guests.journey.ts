import { press } from '@e2e/support/buttons';
import { test } from '@e2e/support/test';
import { openNewestPayment } from '@e2e/support/transactions';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';
import { openCalendar } from './calendarPage';

const AMELIA = { name: 'Amelia Clarke', phone: '+447400123400' };

test("a guest's profile lists their history, keeps their group and leads to a payment and a booking", async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  for (const quantity of [2, 1, 7, 3, 12, 4]) {
    await placeOnlineOrder(restaurant, { ...AMELIA, items: [{ title: 'Calamari', quantity }] });
  }
  // Brought into the calendar's first view.
  await restaurant.sql(
    `update restaurant_reservations set table_id = null, time = '14:00'
     where restaurant_id = $1 and guest_name = $2 and date = private.today($1)`,
    [restaurant.restaurantId, AMELIA.name],
  );
  const calendar = await openCalendar(till);
  const cards = calendar.cards.filter({ hasText: AMELIA.name });
  await expect(cards.first()).toContainText('VIP');
  await calendar.tapCard(cards.first());
  await press(page, 'Guest profile');

  await expect(page.getByText('246 points in qualifying period')).toBeVisible();
  await press(page, 'Show older · 4');
  await expect(page.getByRole('button', { name: 'Show older · 1' })).toBeVisible();

  const payments = page.getByRole('group', { name: 'customer-payments' });
  const tap = (name: string) => payments.getByRole('button', { name, exact: true }).tap();
  const firstRow = payments.getByRole('row').first();
  await tap('Sort by Amount');
  await expect(firstRow).toContainText('£8.50');
  await tap('Last page');
  await expect(payments).toContainText('Showing 6–6 of 6');
  await expect(firstRow).toContainText('£102.00');
  await tap('Sort by Amount');
  await expect(payments).toContainText('Showing 1–5 of 6');
  await expect(firstRow).toContainText('£102.00');
  await tap('View');
  await payments.getByRole('checkbox', { name: 'Amount' }).tap();
  await expect(firstRow).not.toContainText('£102.00');
  await payments.getByRole('textbox').fill('no such payment');
  await expect(payments).toContainText('No results.');
  await payments.getByRole('textbox').clear();

  await firstRow.getByRole('button').first().tap();
  await expect(page.getByRole('heading', { name: 'Order summary' })).toBeVisible();
  await press(page, 'Close details');

  const vip = page.getByRole('switch', { name: 'VIP customer' });
  await vip.tap();
  await expect(vip).not.toBeChecked();
  await expect(cards.filter({ hasText: 'VIP' })).toHaveCount(0);

  const past = page.getByRole('group', { name: 'past-reservations' });
  await past.getByRole('row').last().getByRole('button').tap();
  await expect(vip).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Choose date' })).toHaveText('Thu Jun 11');
});

test('a payment leads to its customer, whose profile recovers from a failure and opens their card', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await placeOnlineOrder(restaurant, { ...AMELIA, items: [{ title: 'Calamari', quantity: 4 }] });
  await openNewestPayment(till);
  await page.route('**/api/pos/customers*', (route) => route.fulfill({ status: 500, json: {} }), {
    times: 1,
  });
  await press(page, AMELIA.name);
  await expect(page.getByText('Customer could not be loaded.').last()).toBeVisible();
  await press(page, 'Try again');
  await expect(page.getByText('amelia.clarke@example.com').first()).toBeVisible();

  const opened = page.context().waitForEvent('page');
  await press(page, 'Membership card');
  await expect((await opened).getByText('Supper Club · 34 points')).toBeVisible();
});

test('the weather shows by slot, and from its cache while the service is down', async ({ till }) => {
  const firstSlot = till.page.getByRole('button', { name: /^08:00, / }).first();
  await till.goTo('Reservations');
  await expect(firstSlot).toContainText(/\d+°C/);
  const shown = await firstSlot.innerText();

  await till.failRequests('/api/pos/weather', { status: 503 });
  await till.restart();
  await till.unlock();
  await till.goTo('Reservations');
  await expect(firstSlot).toHaveText(shown, { useInnerText: true });
});
