import { press } from '@e2e/support/buttons';
import { finishPayment, openCharge, payByCard } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import { transactionRows } from '@e2e/support/transactions';
import { expect, type Page } from '@playwright/test';

test.use({ seed: { only: ['team', 'menu'] } });

const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).first();

test('preferences survive a restart, and a test sale is listed and reported only in test mode', async ({
  till,
}) => {
  const { page } = till;
  const darkMode = page.getByRole('radio', { name: 'Dark mode appearance' });
  await till.goTo('Settings');
  await darkMode.tap();
  await expect(page.getByText('Appearance saved')).toBeVisible();
  await toggle(page, "Only show today's transactions").tap();
  await toggle(page, 'Enable test mode').tap();
  await expect(page.getByText('New orders use test mode')).toBeVisible();

  await till.restart();
  await till.unlock();
  await openCharge(page, 'Calamari');
  await payByCard(page);
  await finishPayment(page);
  await till.goTo('Transactions');
  await expect(transactionRows(page)).toHaveCount(1);

  await till.goTo('Settings');
  await expect(darkMode).toBeChecked();
  await expect(toggle(page, "Only show today's transactions")).toBeChecked();
  await toggle(page, 'Enable test mode').tap();
  await expect(page.getByText('New orders use live mode')).toBeVisible();
  await till.goTo('Transactions');
  await expect(transactionRows(page)).toHaveCount(0);
  await press(page, 'Reports');
  await press(page, 'X-Day report');
  await expect(page.getByText('No collected payments.')).toBeVisible();
});
