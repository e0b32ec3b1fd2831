/*
 * Refunds a payment from the till and checks that money moves once, though an answer is lost, the
 * app restarts or two devices act together. Each test has a guest pay £20.00 by link, brings the
 * refund up to its confirmation, and then disturbs the confirming step. The proof lies in the
 * stored refunds, in pence, not in what the screen says.
 */
import { press } from '@e2e/support/buttons';
import { test } from '@e2e/support/test';
import { pressDigits, type Till } from '@e2e/support/till';
import { openNewestPayment, transactionRows } from '@e2e/support/transactions';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { expect } from '@playwright/test';

const ADJUSTMENTS = '/api/payments/adjustments';

/** £20.00, paid by the guest through a link. */
async function payByLink(restaurant: TestRestaurant, { register }: Till) {
  const tab = await openSampleTab(restaurant, register, [sampleLine('Wine', 2000)]);
  await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
  await restaurant.control('pay-link');
}

/** Up to the confirmation. */
async function prepareRefund(till: Till, pounds: string) {
  const { page } = till;
  await openNewestPayment(till);
  await press(page, 'Create refund');
  // The button's name contains the amount, so this step finds it only while nothing has been
  // entered yet.
  await press(page, 'Refund amount 0 GBP');
  await pressDigits(page, pounds);
  await press(page, 'Done');
  await press(page, 'Refund');
}

const storedRefunds = ({ sql, restaurantId }: TestRestaurant) =>
  sql('select amount from private.refunds where restaurant_id = $1', [restaurantId]);

test('a refund whose answer is lost is retried after a restart, and made once', async ({
  restaurant,
  till,
  skipTime,
}) => {
  const { page } = till;
  await payByLink(restaurant, till);
  await prepareRefund(till, '5');
  // Set after the preparation, so that the answer lost is the one to the confirmation.
  await till.loseNextAnswer(ADJUSTMENTS);
  await press(page, 'Confirm refund');
  await expect(page.getByRole('button', { name: 'Retry refund' })).toBeVisible();

  await till.restart();
  await till.unlock();
  await openNewestPayment(till);
  await press(page, 'Create refund');
  // The unfinished refund has survived the restart with its amount. It is locked, so the retry
  // cannot turn into a refund of another sum.
  await expect(page.getByRole('button', { name: 'Refund amount 5.00 GBP' })).toBeDisabled();
  // Now the refunds cannot be loaded either. The unfinished one must outlast this too, and still
  // be there to retry.
  const letThrough = await till.failRequests(ADJUSTMENTS);
  await skipTime(10_000);
  await expect(page.getByText('Retry loading refunds')).toBeAttached();
  await letThrough();
  await press(page, 'Retry refund');
  await expect(page.getByText('Refund requested.')).toBeVisible();
  await press(page, 'Close refund');
  // One row of £5.00 for the two confirmations.
  expect(await storedRefunds(restaurant)).toEqual([{ amount: 500 }]);

  await restaurant.control('settle-refunds');
  await skipTime(10_000);
  await expect(page.getByText('£5.00 · succeeded')).toBeVisible();
  await expect(page.getByText('−£5.00')).toBeVisible();
  await press(page, 'Close details');
  // £5.00 of £20.00 has gone back, so the payment is refunded only in part.
  await expect(transactionRows(page)).toContainText('Partially Refunded');
});

test('two devices that refund the whole amount at once move the money once', async ({
  restaurant,
  till,
  newTill,
}) => {
  const tills = [till, await newTill({ name: 'Bar' })];
  await payByLink(restaurant, till);
  // Both devices reach the confirmation, with the full £20.00 still refundable, before either
  // confirms. One after the other, the second would already find nothing to refund.
  await Promise.all(tills.map((each) => prepareRefund(each, '20')));
  await Promise.all(tills.map(({ page }) => press(page, 'Confirm refund')));
  // Both end on the same message, whichever request came first.
  for (const { page } of tills)
    await expect(page.getByText('This payment has no refundable balance')).toBeVisible();
  expect(await storedRefunds(restaurant)).toEqual([{ amount: 2000 }]);
});
