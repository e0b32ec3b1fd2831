// What the README asks of a hosted backend is enough for a day's work.
import { button, press } from '@e2e/support/buttons';
import { openDeliveryOrder } from '@e2e/support/delivery';
import { cards, openKitchen } from '@e2e/support/kitchen';
import { addItems, fireOrder, orderPanel } from '@e2e/support/orders';
import {
  finishPayment,
  kindsOf,
  methodButton,
  openCharge,
  payByCard,
  payCash,
  sendLink,
  storedPayments,
} from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test as base, JOURNEY_START } from '@e2e/support/test';
import { pressDigits, type Till } from '@e2e/support/till';
import { transactionRows } from '@e2e/support/transactions';
import { openService } from '@e2e/tables/servicePage';
import { expect } from '@playwright/test';
import { connectToPlainBackend } from './plainBackend';

/**
 * Every test that takes `till` gets one whose backend traffic is already routed through the plain
 * backend. The check after `use` makes each of them fail on an unknown request, even when its own
 * steps pass.
 */
const test = base.extend<{ till: Till }>({
  till: async ({ newTill }, use) => {
    // The lead is worked out once, so the clock given to the backend starts at about JOURNEY_START
    // and then runs at real speed. It ends up in the `date` header of the answers, which would
    // otherwise give today's date.
    const ahead = Date.parse(JOURNEY_START) - Date.now();
    let unknown: string[] = [];
    const till = await newTill({
      async beforeStart(device) {
        // Routing has to be in place before the app sends its first request, hence the hook. The
        // array received here is the one that later requests push to, so `unknown` must keep this
        // reference and not a copy.
        unknown = await connectToPlainBackend(device, () => new Date(Date.now() + ahead));
      },
    });
    await use(till);
    expect(unknown, 'asked for in vain').toEqual([]);
  },
});

const amountsOf = async (restaurant: Parameters<typeof storedPayments>[0]) =>
  (await storedPayments(restaurant)).map(({ amount }) => amount);

test('sales in cash and by card, and the closeout', async ({ restaurant, till }) => {
  const { page, register } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Calamari', 'Marinated olives');
  await payCash(page, '20', '2');
  await finishPayment(page);
  await openCharge(page, 'Scotch egg');
  await payByCard(page);
  await finishPayment(page);
  // Calamari at 850 and olives at 400 make 1250, and the tip of £2 brings the cash payment to
  // 1450. The note of £20 leaves no trace in the stored amount.
  expect(await amountsOf(restaurant)).toEqual([1450, 650]);
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket', 'ticket']);

  // The closeout runs in a fixed order: the PIN, the counted cash, the summary with the expected
  // cash, and then Done, which closes the register.
  await till.goTo('Transactions');
  await press(page, 'Reports');
  await press(page, 'Close register');
  await pressDigits(page, register.staff.pin);
  await expect(page.getByRole('heading', { name: 'Enter control sum' })).toBeVisible();
  await pressDigits(page, '100');
  await press(page, 'Next');
  await expect(page.getByRole('row').filter({ hasText: 'Expected cash' })).toBeVisible();
  await press(page, 'Done');
  await expect(page.getByRole('heading', { name: 'Front counter closed' })).toBeVisible();
});

test('a table is served and pays, and a delivery pays later', async ({ restaurant, till }) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  const service = await openService(till, restaurant);
  await service.tapTables('T4');
  await press(page, 'New walk in');
  await press(page, /^Now, /);
  await press(page, 'Save reservation');
  await press(page, 'Open ticket');
  await expect(orderPanel(page).getByText('T4 #1')).toBeVisible();
  await addItems(page, 'Calamari', 'Calamari');
  await fireOrder(page);
  await till.goTo('Restaurant');
  await service.payButton.tap();
  await payByCard(page);
  await finishPayment(page);
  await service.expectText('Table empty');

  await till.goTo('Order taking');
  await openDeliveryOrder(page);
  await openCharge(page, 'Calamari');
  await methodButton(page, 'Pay later').tap();
  await openKitchen(till);
  const ticket = cards(page).filter({ hasText: 'Delivery' });
  await button(ticket, /^Collect payment for unpaid order/).tap();
  await payCash(page, '20');
  await finishPayment(page);
  // Two Calamari at 850 make 1700, and one with a delivery fee of 250 makes 1100. The backend's
  // answers put one more on `total_amount`, so these figures also show that the payment keeps to
  // what the till showed.
  expect(await amountsOf(restaurant)).toEqual([1700, 1100]);
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket', 'ticket']);
});

test('a guest pays by link, and gets part of it back', async ({ restaurant, till, skipTime }) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openCharge(page, 'Scotch egg', 'Marinated olives');
  await sendLink(page);
  // Plays the guest's part. It has to come after the link is sent and before the payment is
  // finished on the till.
  await restaurant.control('pay-link');
  await finishPayment(page);
  expect(await amountsOf(restaurant)).toEqual([1050]);
  await expect.poll(async () => kindsOf(await printer.printed())).toEqual(['ticket']);

  await till.goTo('Transactions');
  // The first is the odd one.
  await transactionRows(page).nth(1).tap();
  await press(page, 'Create refund');
  // The button's name contains the current amount, so this finds it only while nothing has been
  // entered.
  await press(page, 'Refund amount 0 GBP');
  await pressDigits(page, '4');
  for (const step of ['Done', 'Refund', 'Confirm refund']) await press(page, step);
  await expect(page.getByText('Refund requested.')).toBeVisible();
  await restaurant.control('settle-refunds');
  await press(page, 'Close refund');
  await skipTime(10_000);
  // The sign is a true minus and not a hyphen, so a retyped hyphen would not match.
  await expect(page.getByText('−£4.00')).toBeVisible();
});
