/*
 * Takes cash, card and pay-later payments at a till, and holds what the page says against what the
 * simulated printers put out and what the restaurant has stored. Calamari at £8.50, stored as 850,
 * is the usual order, so the change, discounts and totals follow from it. Printers and request
 * faults are set up before the step they are to affect. Several tests turn on one difference:
 * after a lost answer the payment is booked without the till hearing of it, while a failed request
 * books nothing.
 */
import { addItems, fireOrder, openNewTab, orderLine } from '@e2e/support/orders';
import {
  confirmation,
  figure,
  finishPayment,
  kindsOf,
  methodButton,
  openCharge,
  payByCard,
  payCash,
  storedPayments,
} from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { openRegister } from '@local-backend/testing/openRegister';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';

// The tests count on starting without orders or payments: they expect order 1001, Takeaway #1, and
// lists of stored payments whose exact length `toMatchObject` also compares.
test.use({ seed: { only: ['team', 'menu'] } });

test('cash opens the drawer, counts change and tip, and prints receipt and ticket', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'counter', {
    automaticReceipts: true,
    settings: { drawerAutoOpen: true },
  });
  await openCharge(page, 'Calamari');
  await methodButton(page, 'Cash').tap();
  // The drawer opens as soon as Cash is chosen, before any amount is entered.
  await expect.poll(printer.isDrawerOpen).toBe(true);

  // £1 does not cover £8.50, so Collect stays disabled. The next digit joins the first to make
  // £10, which leaves £1.50 in change.
  await pressDigits(page, '1');
  await expect(page.getByRole('button', { name: 'Collect' })).toBeDisabled();
  await pressDigits(page, '0');
  await expect(figure(page, 'Change to customer')).toContainText('£1.50');
  await page.getByRole('button', { name: 'Collect' }).tap();
  await expect(page.getByText('Use the full change as the tip')).toBeVisible();
  await page.getByRole('button', { name: 'Change: £1.50' }).tap();
  await page.getByRole('button', { name: 'Done' }).tap();

  await expect(figure(page, 'Tip')).toContainText('£1.50');
  await expect(figure(page, 'Total')).toContainText('£10.00');
  // The receipt and the ticket may come out in either order, hence the sort.
  await expect.poll(async () => kindsOf(await printer.printed()).sort()).toEqual(['receipt', 'ticket']);
  // The stored amount includes the tip: 850 for the order and 150 of change kept make 1000.
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'cash', amount: 1000 }]);

  await page.getByRole('button', { name: 'Print receipt' }).tap();
  await page.getByRole('button', { name: 'Print customer copy' }).tap();
  await expect(page.getByText(/^Sent to printer/)).toBeVisible();
  await finishPayment(page);
  await expect(orderLine(page, 'Calamari')).toBeHidden();
});

test('a kitchen printer that runs out of paper in a ticket holds up neither the drawer nor a receipt', async ({
  till,
}) => {
  const { page } = till;
  const kitchen = await connectPrinter(till, 'kitchen', { roles: ['kitchen'] });
  const counter = await connectPrinter(till, 'counter', {
    roles: ['receipt'],
    automaticReceipts: true,
    settings: { drawerAutoOpen: true },
  });
  // The fault is set before the order is fired, so that the ticket is the job that gets stuck.
  await kitchen.set({ fault: 'stall' });
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Burrata');
  await fireOrder(page);
  // Payment must not start until the ticket is stuck halfway; otherwise the drawer and receipt
  // could get through before there was anything to hold them up.
  await expect.poll(kitchen.printouts).toMatchObject([{ complete: false }]);

  await openCharge(page, 'Calamari');
  await payCash(page, '9');
  await expect.poll(counter.isDrawerOpen).toBe(true);
  await expect.poll(async () => kindsOf(await counter.printed())).toEqual(['receipt']);
  await kitchen.set({ fault: 'none' });
  // With paper back, the stuck printout reads as complete and a second one has followed it, so the
  // job that queued behind it was not dropped.
  await expect.poll(kitchen.printouts).toMatchObject([{ complete: true }, { complete: true }]);
});

test('a card payment whose answer is lost is pressed again, and made once', async ({ till, restaurant }) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Calamari');
  // Must come before Continue is tapped, since it applies to the next call of this name.
  await till.loseNextAnswer('complete_pos_external_card_payment');
  await methodButton(page, 'Card').tap();
  await expect(page.getByRole('dialog')).toContainText('£8.50');
  await page.getByRole('button', { name: 'Continue' }).tap();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('Connection unavailable.');
  await expect(page.getByText('Do not charge the card again.')).toBeVisible();
  await page.getByRole('button', { name: 'Continue' }).tap();

  await expect(figure(page, 'Payment method')).toContainText('Card (external)');
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket']);
  // Continue was pressed twice, yet the list holds exactly one payment: the second press found the
  // first one's booking instead of adding to it.
  expect(await storedPayments(restaurant)).toMatchObject([{ provider: 'external_card', amount: 850 }]);
});

test('a card is refused once another register has closed the day, and staff who leave read so', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const bar = await openRegister(restaurant, { deviceId: 'another-tablet', name: 'Bar' });
  // The charge is opened while the day is still open, so the till learns of the closing only from
  // the refusal of its payment.
  await openCharge(page, 'Calamari');
  const close = { p_pin: bar.staff.pin, p_action: 'close_register' };
  await restaurant.rpc('perform_pos_register_staff_action', { ...bar.at, ...close });
  await methodButton(page, 'Card').tap();
  await page.getByRole('button', { name: 'Continue' }).tap();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('open a new day');
  await till.pressBack();
  await page.getByRole('button', { name: 'Cancel charge' }).tap();
  await expect(page.getByText('Payment of £8.50 not recorded')).toBeVisible();
});

test('staff who leave an unanswered payment read what the books then say, and nothing denies it later', async ({
  till,
  skipTime,
}) => {
  const { page } = till;
  const notRecorded = page.getByText('Payment of £8.50 not recorded');
  const cancel = page.getByRole('button', { name: 'Cancel charge' });
  await openCharge(page, 'Calamari');
  // Unlike a lost answer, this fails each such request until `letThrough` is called, so the
  // payment does not reach the books.
  const letThrough = await till.failRequests('complete_pos_external_card_payment');
  await methodButton(page, 'Card').tap();
  await page.getByRole('button', { name: 'Continue' }).tap();
  await expect(page.getByText('Do not charge the card again.')).toBeVisible();
  // The wait is set up before time is skipped, or the look-up could be answered before anyone
  // listens. The pattern matches the address in its encoded form, where a comma reads %2C.
  const lookUp = page.waitForResponse(/status%2Ctotal_amount/);
  await skipTime(6_000);
  await lookUp;
  // Even after the look-up, nothing is said while staff are still on the payment; the notice comes
  // once they leave.
  await expect(notRecorded).toBeHidden();
  await till.pressBack();
  await cancel.tap();
  await expect(notRecorded).toBeVisible();
  await letThrough();

  // No item is named, because the cancelled charge left the Calamari in the order. The same £8.50
  // is now paid in cash, and this time the books have it.
  await openCharge(page);
  await till.loseNextAnswer('complete_pos_cash_payment_with_mode');
  await methodButton(page, 'Cash').tap();
  await pressDigits(page, '10');
  await page.getByRole('button', { name: 'Collect' }).tap();
  await page.getByRole('button', { name: 'Change: £1.50' }).tap();
  await page.getByRole('button', { name: 'Done' }).tap();
  await expect(page.getByText('Payment went through')).toBeVisible();
  await page.getByRole('button', { name: 'Dismiss notification' }).tap();
  await till.pressBack();
  await till.pressBack();
  await cancel.tap();
  // Waiting for Cancel to go proves that the charge has been left. Checked any earlier, the
  // absence of the notice below would prove nothing.
  await expect(cancel).toBeHidden();
  await expect(notRecorded).toBeHidden();
});

test('a payment whose answer is lost to a power cut still prints its ticket', async ({ till }) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Calamari');
  // The promise comes wrapped in an object because `await` would otherwise also wait for the
  // promise itself, before Continue had been tapped to send the request.
  const { held } = await till.holdNextAnswer('complete_pos_external_card_payment');
  await methodButton(page, 'Card').tap();
  await page.getByRole('button', { name: 'Continue' }).tap();
  // The restart has to fall between the request and its answer, so the test waits until the answer
  // is being held back.
  await held;

  await till.restart();
  await expect(page.getByText('Order 1001 (Takeaway #1) is paid and in the kitchen.')).toBeVisible();
  // The list must equal a single printout, so a ticket printed twice after the restart would fail
  // as well.
  await expect.poll(printer.printed).toEqual([expect.stringContaining('Calamari')]);
});

test('a discounted order whose Pay later goes unanswered is announced, and collected at the same figures', async ({
  till,
}) => {
  const { page } = till;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const bill = page.getByRole('region', { name: 'Bill' });
  // Ten percent of £8.50 is £0.85, which leaves £7.65. The labels and figures run together because
  // the text of neighbouring elements is joined without spaces.
  const figures = /Discount−£0\.85Subtotal£7\.65/;
  await addItems(page, 'Calamari');
  await button('Add tab discount').tap();
  await page.getByText('Percent', { exact: true }).tap();
  await pressDigits(page, '10');
  await button('Apply discount').tap();
  await openCharge(page);
  await expect(bill).toContainText(figures);

  await till.loseNextAnswer('submit_pos_pay_later');
  await methodButton(page, 'Pay later').tap();
  await expect(page.getByText('Connection unavailable.')).toBeVisible();
  await button('Cancel charge').tap();
  // Cancel would normally keep the order, but this one was placed despite the lost answer, so it
  // has to leave the order screen and be announced as in the kitchen, not as removed.
  await expect(orderLine(page, 'Calamari')).toBeHidden();
  await expect(page.getByText('Order 1001 (Takeaway #1) is in the kitchen.')).toBeVisible();
  await expect(page.getByText('Order removed')).toBeHidden();
  await button('Dismiss notification').tap();

  await till.goTo('Expedite');
  await page.getByRole('button', { name: /^Collect payment for unpaid order/ }).tap();
  await expect(bill).toContainText(figures);
});

test('back and Cancel keep the order, and a failing printer does not undo its payment', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Calamari');
  await methodButton(page, 'Cash').tap();
  await till.pressBack();
  await page.getByRole('button', { name: 'Cancel charge' }).tap();
  await expect(methodButton(page, 'Cash')).toBeHidden();

  // Set after the first charge was cancelled, so the fault meets the ticket of the order that is
  // really paid.
  await printer.set({ fault: 'interrupted' });
  await openCharge(page, 'Marinated olives');
  await payByCard(page);
  await expect(page.getByText(/^Kitchen ticket Takeaway #/)).toBeVisible();
  await expect(confirmation(page)).toBeVisible();
  // 1250 is more than the olives alone: the 850 for Calamari is still in it, which shows that
  // Cancel kept the order.
  expect(await storedPayments(restaurant)).toMatchObject([{ amount: 1250 }]);
});

test('an order left to pay later, and an online one, are collected from the kitchen display', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'counter', { automaticReceipts: true });
  const collect = page.getByRole('button', { name: /^Collect payment for unpaid order/ });
  await openCharge(page, 'Calamari');
  await methodButton(page, 'Pay later').tap();
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket', 'receipt']);
  // Kept for comparison after collection: the same record must then differ in nothing but its
  // provider and amount, which shows that collecting updates the record and adds no second one.
  const [placed] = await storedPayments(restaurant);

  await till.goTo('Expedite');
  await collect.tap();
  await expect(methodButton(page, 'Link Pay')).toBeVisible();
  await expect(methodButton(page, 'Pay later')).toBeHidden();
  await payCash(page, '10');
  await finishPayment(page);
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket', 'receipt', 'receipt']);
  expect(await storedPayments(restaurant)).toEqual([{ ...placed, provider: 'cash', amount: 850 }]);
  // The button has to be gone before the online order arrives, since `collect` matches by the
  // start of a name and two matches would make the next tap fail.
  await expect(collect).toBeHidden();

  await placeOnlineOrder(restaurant, { type: 'delivery', paid: false });
  await collect.tap();
  await expect(page.getByRole('region', { name: 'Bill' })).toContainText(/2x Calamari.*Delivery fee£2\.50/);
  await expect(methodButton(page, 'Link Pay')).toBeHidden();
  await payByCard(page);
  // The online order's payment is the second entry, after the one collected above.
  expect((await storedPayments(restaurant))[1]).toMatchObject({ provider: 'external_card', amount: 2350 });
});
