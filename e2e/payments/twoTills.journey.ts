/*
 * Lets two tills try to charge the same order or table, and checks that one payment is stored and
 * that the slower till is told what happened. Each test brings both tills to the payment screen in
 * its own way, then hands them to the shared steps in `chargeAtBoth`, where the first till given
 * wins.
 */
import { button } from '@e2e/support/buttons';
import { confirmation, methodButton, openCharge, storedPayments } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import type { Till } from '@e2e/support/till';
import { openService } from '@e2e/tables/servicePage';
import { sampleLine } from '@local-backend/testing/sampleTab';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect } from '@playwright/test';

test.use({ seed: { skip: ['reservations'] } });

/** Both are at the card reader when the first says that it has charged the card. */
async function chargeAtBoth([first, second]: [Till, Till]) {
  // Both tills open the card dialog before either continues, so the second still takes the order
  // to be unpaid.
  for (const { page } of [first, second]) await methodButton(page, 'Card').tap();
  await button(first.page, 'Continue').tap();
  // Waiting for the confirmation fixes who wins; without it the two requests could race.
  await expect(confirmation(first.page)).toBeVisible();
  await button(second.page, 'Continue').tap();
  const refusal = second.page.getByRole('dialog').getByRole('alert');
  await expect(refusal).toContainText('already been paid');
  await expect(refusal).toContainText('If the card was charged, refund it.');
  await second.pressBack();
  await button(second.page, 'Cancel charge').tap();
  // The pattern leaves the amount open because the two tests charge different sums, £8.50 and
  // £10.00.
  await expect(second.page.getByText(/^Payment of £.* not needed$/)).toBeVisible();
  await expect(second.page.getByText(/record the payment/)).toBeHidden();
}

test('two tills that charge one order store one payment, and the second reads why', async ({
  till,
  newTill,
  restaurant,
}) => {
  const other = await newTill({ name: 'Bar' });
  await openCharge(till.page, 'Calamari');
  // Pay later sends the order to the kitchen unpaid, which lets both tills find it on Expedite.
  await methodButton(till.page, 'Pay later').tap();
  for (const { goTo, page } of [till, other]) {
    await goTo('Expedite');
    await page.getByRole('button', { name: /^Collect payment for unpaid order/ }).tap();
  }
  await chargeAtBoth([till, other]);
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'external_card', amount: 850 }]);
});

test('two tills that charge one table store one payment, and the second reads why', async ({
  till,
  newTill,
  restaurant,
}) => {
  const other = await newTill({ name: 'Bar' });
  // The soup is added on the backend at 1000, so neither till has the table open beforehand.
  await (await seatTable(restaurant, till.register, 'T4')).addDraft([sampleLine('Soup', 1000)]);
  for (const each of [till, other]) {
    const { tapTables, payButton } = await openService(each, restaurant);
    await tapTables('T4');
    await payButton.tap();
  }
  await chargeAtBoth([till, other]);
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'external_card', amount: 1000 }]);
});
