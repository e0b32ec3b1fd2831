import { press } from '@e2e/support/buttons';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { expect, type Page } from '@playwright/test';

const reportRow = (page: Page, label: string) => page.getByRole('row').filter({ hasText: label });

test('a short drawer is reported on screen and on paper, also after a restart', async ({
  restaurant,
  till,
  skipTime,
}) => {
  const { page, register } = till;
  const printer = await connectPrinter(till);
  const tab = await openSampleTab(restaurant, register, [sampleLine('Wine', 2000)]);
  await restaurant.rpc('complete_pos_cash_payment_with_mode', {
    p_tab_id: tab.id,
    p_staff_id: tab.staffId,
    p_is_test: false,
    p_cash_received_amount: 5000,
    p_tip_amount: 0,
  });

  await till.goTo('Transactions');
  await press(page, 'Reports');
  await press(page, 'Close register');
  await pressDigits(page, register.staff.pin);
  await expect(page.getByRole('heading', { name: 'Enter control sum' })).toBeVisible();
  const letCancel = await till.failRequests('cancel_pos_closeout');
  await press(page, 'Cancel');
  const notCancelled = page.getByText('Closeout not cancelled');
  await expect(notCancelled).toBeVisible();
  await skipTime(6_000);
  await expect(notCancelled).toBeVisible();
  await letCancel();
  await pressDigits(page, '117');
  await page.getByRole('button', { name: /decimal/i }).tap();
  await pressDigits(page, '5');
  await press(page, 'Next');
  await expect(reportRow(page, 'Expected cash')).toContainText('£120.00');
  await expect(notCancelled).toBeHidden();

  const recover = await till.failRequests('get_pos_closeout_report_v2', {
    json: { report_id: 'incomplete' },
  });
  await till.restart();
  const unavailable = page.getByText('The saved closeout report is unavailable.');
  await expect(unavailable).toBeVisible();
  await recover();
  await press(page, 'Retry report');
  await expect(reportRow(page, 'Difference')).toContainText('-£2.50');
  await expect(unavailable).toBeHidden();
  await expect(page.getByText('-£0.00')).toHaveCount(0);

  await press(page, 'Print Z-report');
  await press(page, 'Print customer copy');
  // The order's ticket prints here too, since it was paid where there is no printer.
  const reports = async () => (await printer.printed()).filter((text) => text.includes('Z-DAY REPORT'));
  await expect
    .poll(reports)
    .toEqual([expect.stringMatching(/Expected cash {2}£120\.00.*\(short\) {2}-£2\.50/s)]);
  expect((await reports())[0]).not.toContain('-£0.00');

  const letConfirm = await till.failRequests('acknowledge_pos_closeout_report');
  await press(page, 'Done');
  const notConfirmed = page.getByText('Closeout not confirmed');
  await expect(notConfirmed).toBeVisible();
  await letConfirm();
  await till.loseNextAnswer('acknowledge_pos_closeout_report');
  await press(page, 'Done');
  await expect(page.getByRole('heading', { name: 'Front counter closed' })).toBeVisible();
  await expect(notConfirmed).toBeHidden();
});

test('an X report whose answer is lost is stored once', async ({ restaurant, till }) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await till.goTo('Transactions');
  await press(page, 'Reports');
  await till.loseNextAnswer('/api/pos/reports');
  await press(page, 'X-Day report');
  await expect(page.getByText('Report could not be generated').last()).toBeVisible();
  await press(page, 'X-Day report');
  await expect(page.getByText('No collected payments.')).toBeVisible();

  await press(page, 'Print X-Day report for 2026-06-12');
  const stored = await restaurant.sql<{ id: string }>(
    'select id from private.reports where restaurant_id = $1',
    [restaurant.restaurantId],
  );
  expect(stored).toHaveLength(1);
  await expect.poll(printer.printed).toEqual([expect.stringContaining(`Report ID: ${stored[0]?.id}`)]);
});
