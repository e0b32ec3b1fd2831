/*
 * Plays one restaurant's day from the opening count to the Z report, with a counter, a bar and a
 * kitchen display working on the same orders. The steps build on each other: each order adds a
 * card in the kitchen, a printout at the counter and a payment, and the last step adds all of
 * these up. Leaving out, adding or moving a sale therefore changes the expected order numbers,
 * card count, cash and report. The responses of all three devices are watched throughout for a
 * 404, and the list of those must be empty at the end.
 */
import { openWorkspace } from '@e2e/reservations/workspacePage';
import { button, press } from '@e2e/support/buttons';
import { modalButton, ringPhone } from '@e2e/support/delivery';
import type { Device } from '@e2e/support/device';
import { cards, openKitchen } from '@e2e/support/kitchen';
import { addItems, fireOrder, orderPanel } from '@e2e/support/orders';
import {
  finishPayment,
  methodButton,
  openCharge,
  payByCard,
  payCash,
  sendLink,
  storedPayments,
} from '@e2e/support/payments';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { pressDigits, type Till } from '@e2e/support/till';
import { openNewestPayment } from '@e2e/support/transactions';
import { openService } from '@e2e/tables/servicePage';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';

/**
 * Serves both the opening and the closing count, since both ask for the PIN first and then for the
 * cash in the drawer. It stops after Next, because what follows differs: a locked register in the
 * morning, a summary in the evening.
 */
async function countDrawer({ page, register }: Till, pounds: string) {
  await pressDigits(page, register.staff.pin);
  await expect(page.getByRole('heading', { name: 'Enter control sum' })).toBeVisible();
  await pressDigits(page, pounds);
  await press(page, 'Next');
}

test('a whole day on two registers and a kitchen display', async ({ restaurant, newTill }) => {
  test.slow();
  const unknown: string[] = [];
  // The listener is attached before the app starts, so that requests made during loading are
  // watched too. The three devices share one list.
  const beforeStart = ({ page }: Device) =>
    page.on('response', (response) => response.status() === 404 && unknown.push(response.url()));
  const counter = await newTill({ dayOpen: false, locked: true, beforeStart });

  await test.step('the opening count', async () => {
    await countDrawer(counter, '150');
    await expect(counter.page.getByRole('heading', { name: 'Front counter locked' })).toBeVisible();
    await counter.unlock();
  });

  const [bar, kitchen] = await Promise.all([
    newTill({ name: 'Bar', beforeStart }),
    newTill({ name: 'Kitchen', beforeStart }),
  ]);
  // Only the counter gets a printer, so its printouts are the record of the whole day, including
  // what the bar sells.
  const counterPrinter = await connectPrinter(counter);
  await openKitchen(kitchen);
  // Gives a locator and not a found card, so it can be called before the order has reached the
  // kitchen; the expectation or tap on it does the waiting.
  const ticketOf = (text: string) => cards(kitchen.page).filter({ hasText: text });

  await test.step('counter orders, in cash with a tip and by card', async () => {
    await openCharge(counter.page, 'Calamari', 'Marinated olives');
    await payCash(counter.page, '20', '2');
    await finishPayment(counter.page);
    await openCharge(bar.page, 'Scotch egg');
    await payByCard(bar.page);
    await finishPayment(bar.page);
    await expect(cards(kitchen.page)).toHaveCount(2);
  });

  await test.step('a booking is seated, served and paid', async () => {
    const workspace = await openWorkspace(bar, restaurant);
    await workspace.slot('13:00').tap();
    await workspace.timeline
      .getByRole('button', { name: /, 13:00, 4 guests, T7, / })
      .first()
      .tap();
    await workspace.press('Guest arrived');
    // Waits until the arrival shows as done before leaving the workspace, as the next screen opens
    // the ticket for the table of this booking.
    await expect(workspace.button('Undo arrival')).toBeVisible();
    await bar.pressBack();

    const service = await openService(bar, restaurant);
    await service.tapTables('T7');
    await service.button('Open ticket').tap();
    await expect(orderPanel(bar.page).getByText('T7 #1')).toBeVisible();
    await addItems(bar.page, 'Calamari', 'Calamari');
    await fireOrder(bar.page);
    await expect(ticketOf('T7')).toBeVisible();
    // The bar has no printer of its own.
    await expect.poll(counterPrinter.printed).toContainEqual(expect.stringContaining('T7 #1'));

    await bar.goTo('Restaurant');
    await service.payButton.tap();
    await payByCard(bar.page);
    await finishPayment(bar.page);
    await service.expectText('Table empty');
  });

  await test.step('a regular rings for a delivery, and pays the driver', async () => {
    const { name, phone } = restaurant.seeded.delivery.regular;
    const caller = await ringPhone(counter.page, phone);
    await expect(caller).toContainText(name);
    await button(caller, 'Delivery').tap();
    await modalButton(counter.page, 'Open delivery tab').tap();
    // The edit button becomes usable once the tab is there, and only then are items added to it.
    await expect(button(orderPanel(counter.page), 'Edit delivery details')).toBeEnabled();
    await openCharge(counter.page, 'Calamari');
    await methodButton(counter.page, 'Pay later').tap();

    // The order was taken at the counter, but the kitchen display collects the money. Its £11.00,
    // Calamari at 850 and a fee of 250, still counts towards the counter's expected cash at the
    // end.
    await button(ticketOf('Delivery'), /^Collect payment for unpaid order/).tap();
    await payCash(kitchen.page, '20');
    await finishPayment(kitchen.page);
  });

  await test.step('an online order prints by itself, and so is accepted', async () => {
    const { number } = await placeOnlineOrder(restaurant);
    await expect.poll(counterPrinter.printed).toContainEqual(expect.stringContaining('Priya'));
    await button(ticketOf('Priya S'), `Mark all ready for order ${number}`).waitFor();
  });

  await test.step('a guest pays by link, and gets part of it back', async () => {
    await openCharge(counter.page, 'Scotch egg', 'Marinated olives');
    await sendLink(counter.page);
    await restaurant.control('pay-link');
    // One card for each order so far: two takeaways, T7, the delivery, the online order and this
    // one. None has been marked ready, so all are still on display.
    await expect(cards(kitchen.page)).toHaveCount(6);
    await finishPayment(counter.page);

    // The refund is made at the bar for a payment taken at the counter, so the bar has to have
    // heard of it.
    await openNewestPayment(bar);
    await press(bar.page, 'Create refund');
    await press(bar.page, 'Refund amount 0 GBP');
    await pressDigits(bar.page, '4');
    for (const step of ['Done', 'Refund', 'Confirm refund']) await press(bar.page, step);
    await expect(bar.page.getByText('Refund requested.')).toBeVisible();
    await restaurant.control('settle-refunds');
  });

  await test.step('the closing count and the Z report', async () => {
    const { page } = counter;
    // In the order of payment: cash with a tip, card, T7, delivery, online and link. The refund of
    // £4.00 leaves the 1050 of the last one as it was, since it is not taken off the payment's
    // amount.
    expect((await storedPayments(restaurant)).map(({ amount }) => amount)).toEqual([
      1450, 650, 1700, 1100, 2100, 1050,
    ]);
    await counter.lock();
    await press(page, 'Close Front counter');
    await countDrawer(counter, '175');
    // The opening £150.00, £14.50 from the first sale and £11.00 for the delivery make £175.50.
    // The count of £175 is deliberately different, so that the report has a shortage of £0.50 to
    // show.
    await expect(page.getByRole('row').filter({ hasText: 'Expected cash' })).toContainText('£175.50');
    await press(page, 'Print Z-report');
    await press(page, 'Print customer copy');
    // The list is compared as a whole, so a ticket printed twice, left out or out of turn fails
    // here. The six payments add up to £80.50 before refunds. The `s` flag lets the patterns run
    // across the lines of a printout.
    await expect.poll(counterPrinter.printed).toEqual([
      expect.stringContaining('TAKEAWAY #1'),
      // Of the bar, like the next one.
      expect.stringContaining('Takeaway #2'),
      expect.stringMatching(/T7 #1.*Served by {2}Maya Patel/s),
      expect.stringContaining('DELIVERY #4'),
      expect.stringContaining('Priya Shah'),
      expect.stringContaining('TAKEAWAY #6'),
      expect.stringMatching(
        /Z-DAY REPORT.*Before refunds {2}£80\.50\nRefunds {2}-£4\.00.*\(short\) {2}-£0\.50/s,
      ),
    ]);
    await press(page, 'Done');
    await expect(page.getByRole('heading', { name: 'Front counter closed' })).toBeVisible();
  });

  expect(unknown, 'asked for in vain').toEqual([]);
});
