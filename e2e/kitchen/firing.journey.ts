import { button } from '@e2e/support/buttons';
import { card, openKitchen } from '@e2e/support/kitchen';
import { addItems, fireOrder, openNewTab } from '@e2e/support/orders';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';

test('fired tickets, at once or timed, print once and show on another display', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till, 'kitchen', { roles: ['kitchen'] });
  const pass = await newTill({ name: 'Pass' });
  const passPrinter = await connectPrinter(pass, 'kitchen', { roles: ['kitchen'] });
  // By then the backend has heard of both.
  await skipTime(15_000);
  await openKitchen(pass);
  await expect(pass.page.getByText("You're all caught up")).toBeVisible();

  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Calamari');
  await fireOrder(page);
  await expect(page.getByText('Sent to the kitchen.')).toBeVisible();
  await expect(card(pass.page, 'Dine in #1')).toContainText('Calamari');
  await expect.poll(printer.printed).toEqual([expect.stringMatching(/NOT PAID.*Calamari/s)]);

  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Burrata');
  await button(page, 'Fire order').tap();
  await expect(button(page, 'Fire ticket')).toBeVisible();
  await till.pressBack();
  await button(page, 'Fire order').tap();
  await page.getByRole('switch', { name: 'Schedule order' }).tap();
  await button(page, 'Fire ticket').tap();
  await expect(page.getByText('Ticket scheduled')).toBeVisible();
  await till.lock();

  const restoreAcknowledgements = await till.failRequests('ack_pos_ticket_fire_order_print');
  await skipTime(30 * 60_000);
  await expect(card(pass.page, 'Dine in #2')).toContainText('Burrata');
  await expect.poll(printer.printed).toHaveLength(2);

  // The backend has not heard, so after the restart it hands the ticket over again.
  await restoreAcknowledgements();
  await till.restart();
  const acknowledged = `select count(*)::int from private.ticket_fires
    where restaurant_id = $1 and print_acknowledged_at is not null`;
  await expect.poll(() => restaurant.sql.value(acknowledged, [restaurant.restaurantId])).toBe(2);
  await skipTime(60_000);
  expect(await printer.printed()).toHaveLength(2);
  expect(await passPrinter.printed()).toEqual([]);
  await expect(pass.page.getByRole('tab', { name: '2 open' })).toBeVisible();
});
