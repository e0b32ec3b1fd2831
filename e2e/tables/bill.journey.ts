/*
 * Drives a till through settling a table's bill by cash, card and payment link, then compares what
 * the screen says with the stored payments and the printouts. Tables and tickets are seeded
 * straight into the backend before `openService` brings up the floor; from there the tests work
 * through the controls it returns. Sample prices and stored amounts are in pence, while the screen
 * and the amount keypads work in pounds.
 */
import { checkoutButton } from '@e2e/support/orders';
import {
  confirmation,
  finishPayment,
  kindsOf,
  methodButton,
  payByCard,
  sendLink,
  storedPayments,
} from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { sampleLine } from '@local-backend/testing/sampleTab';
import { seatedTables, seatTable } from '@local-backend/testing/seatedTables';
import { expect } from '@playwright/test';
import { openService } from './servicePage';

// The 10% rate holds for each test here, but it enters a bill only once "Add service charge" is
// tapped: the later tests expect plain sums such as £10.00 and £40.00.
test.use({ seed: { skip: ['reservations'], columns: { service_charge_rate: 10 } } });

test('a table is discounted and paid in cash, once, though the answer is lost', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'counter', { automaticReceipts: true });
  const table = await seatTable(restaurant, till.register, 'T4');
  // Soup is fired before the checkout and Steak is still a draft, so paying has just Steak left to
  // send to the kitchen. The ticket checks at the end rest on this difference.
  await table.addFired([sampleLine('Soup', 1000)]);
  await table.addDraft([sampleLine('Steak', 3000)]);
  const { button, tapTables, payButton, expectText } = await openService(till, restaurant);
  await tapTables('T4');

  // The order screen holds the draft, and its lease, from before the discount.
  await button('Edit ticket').tap();
  await expect(checkoutButton(page)).toBeEnabled();
  await till.goTo('Restaurant');
  await button('Add discount').tap();
  await pressDigits(page, '4');
  await button('Apply discount').tap();
  await expect(button('Edit table discount')).toHaveText('−£4.00');
  await button('Add service charge').tap();
  // £10.00 + £30.00 − £4.00 = £36.00, and 10% on top makes £39.60.
  await expect(payButton).toContainText('£39.60');
  await button('Add note').tap();
  await page.getByRole('textbox', { name: 'Add note to tab' }).fill('Birthday');
  await page.getByRole('dialog').getByRole('button', { name: 'Add note', exact: true }).tap();
  await expect(button('Edit table note')).toHaveText('Birthday');

  await button('Edit ticket').tap();
  // The draft carries its share of the table's discount: Steak is 3000 of 4000, so £3.00 of the
  // £4.00. £27.00 plus 10% is £29.70, which leaves £9.90 for Soup.
  await expect(checkoutButton(page)).toHaveAccessibleName(/£29\.70/);
  await expect(checkoutButton(page)).toBeEnabled();
  await button('Open table tickets').tap();
  await expect(payButton).toContainText('£39.60');

  await payButton.tap();
  // Not "T4 #1", which is one of its tickets.
  await expect(page.getByRole('region', { name: 'Bill' }).getByRole('heading')).toHaveText('T4');
  await methodButton(page, 'Cash').tap();
  await pressDigits(page, '50');
  await button('Collect').tap();
  await pressDigits(page, '5');
  // Has to be set up before "Done", as it acts on the next answer. The payment itself is recorded:
  // the table's timer disappears although the till shows an alert.
  await till.loseNextAnswer('complete_pos_table_payment');
  await button('Done').tap();
  await expect(page.getByRole('alert')).toBeVisible();
  // The checkout outlives the session, which the floor learns has ended.
  await expect(page.getByRole('timer', { name: 'Table active time' })).toHaveCount(0);
  await button('Done').tap();
  await expect(confirmation(page)).toBeVisible();
  // One payment for each ticket, in pence: 990 for Soup, and 2970 + 500 for Steak, which takes the
  // £5.00 keyed in after "Collect". The second "Done" has added no further rows.
  expect((await storedPayments(restaurant)).map(({ amount }) => amount)).toEqual([990, 3470]);

  // Sorted, because the receipt and the ticket may come out in either order. The wait also ensures
  // that `ofKind` below finds both kinds.
  await expect.poll(async () => kindsOf(await printer.printed()).sort()).toEqual(['receipt', 'ticket']);
  const printed = await printer.printed();
  const ofKind = (kind: 'receipt' | 'ticket') => printed[kindsOf(printed).indexOf(kind)];
  expect(ofKind('receipt')).toMatch(/Soup.*Steak.*NOTE: Birthday.*T4 · Total paid\s+£44\.60/s);
  expect(ofKind('ticket')).toContain('Steak');
  expect(ofKind('ticket')).not.toContain('Soup');

  await finishPayment(page);
  await expectText('Table empty');
  await till.goTo('Order taking');
  await expectText('No active tab');
});

test('a card is refused, with the reason, for a bill that a colleague has added to, until all of it is paid', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const table = await seatTable(restaurant, till.register, 'T4');
  await table.addDraft([sampleLine('Soup', 1000)]);
  const { button, tapTables, payButton } = await openService(till, restaurant);
  const notRecorded = page.getByText('Payment of £10.00 not recorded');
  await tapTables('T4');
  await payButton.tap();
  await methodButton(page, 'Card').tap();
  // Added once the checkout is open at £10.00, so that the amount about to be charged no longer
  // matches the bill of £13.00.
  await table.addDraft([sampleLine('Coffee', 300)]);
  await button('Continue').tap();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('reopen Pay to review it');
  await till.pressBack();
  await button('Cancel charge').tap();
  await expect(notRecorded).toBeVisible();
  await skipTime(8_000);
  // Folded, it still says whether money is missing.
  const folded = button('Payment of £10.00 not recorded').getByText(/./);
  const isCutOff = folded.evaluate(
    (text) => text.scrollWidth > text.clientWidth || text.scrollHeight > text.clientHeight,
  );
  // `isCutOff` is a promise until here. Text that overflows its box in either direction counts as
  // cut off.
  expect(await isCutOff).toBe(false);

  await expect(payButton).toContainText('£13.00');
  await payButton.tap();
  await payByCard(page);
  await expect(notRecorded).toBeHidden();
  // A payment for each of the two tickets, £13.00 together. The refused attempt has left no row,
  // since `toMatchObject` also compares the length of an array.
  expect(await storedPayments(restaurant)).toMatchObject([{ amount: 1000 }, { amount: 300 }]);
});

test('a tab is printed, one ticket paid alone and the last by a link', async ({ till, restaurant }) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'counter');
  const table = await seatTable(restaurant, till.register, 'T4');
  const started = await table.addFired([sampleLine('Soup', 1000)]);
  await restaurant.sql('update orders set kds_revision = 1 where pos_tab_id = $1', [started]);
  await table.addDraft([sampleLine('Steak', 3000)]);
  const { button, tapTables, payButton, ticketHeader, chooseAction } = await openService(till, restaurant);
  await tapTables('T4');

  await chooseAction('Print');
  await expect(page.getByText(/^Sent to printer/)).toBeVisible();
  await expect.poll(printer.printed).toEqual([expect.stringMatching(/TAB SUMMARY.*Tab total\s+£40\.00/s)]);
  await ticketHeader('T4 #1').tap();
  const payTicket = button('Pay ticket · £10.00');
  // Keeps the answer for "Pay ticket" waiting while "Pay" is tapped as well. Without awaiting
  // `held`, the second tap could come before the first request was under way, and the two would
  // not overlap.
  const slowBill = await till.holdNextAnswer('get_pos_unpaid_checkout');
  await payTicket.tap();
  await slowBill.held;
  await payButton.tap();
  slowBill.release();
  // Alone: the other has not opened beneath it.
  await button('Cancel charge').tap();
  await payTicket.tap();
  await payByCard(page);
  await finishPayment(page);

  await expect(ticketHeader('T4 #1')).toContainText('Paid');
  // £40.00 less the £10.00 ticket that was paid alone.
  await expect(payButton).toContainText('£30.00');
  await payButton.tap();
  await sendLink(page);
  await button('Minimize').tap();
  // "Pay" has to lead back to the link already sent, not to a new checkout.
  await payButton.tap();
  await expect(page.getByRole('heading', { name: 'Payment link sent' })).toBeVisible();
  await restaurant.control('pay-link');
  // Paying the last open ticket ends the table's session, though the guest paid and the till did
  // nothing.
  expect(await seatedTables(restaurant)).toEqual([]);
});
