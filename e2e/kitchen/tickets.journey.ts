import { button } from '@e2e/support/buttons';
import { acceptOrder, card, cards, openKitchen } from '@e2e/support/kitchen';
import { test } from '@e2e/support/test';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect, type Locator } from '@playwright/test';

const BACKEND_LEAD_MS = 30_000;

/** A jump of the clock can time out a read that was under way, and the kitchen takes no action until it has read again. */
const tapUntilTaken = (action: Locator) =>
  expect(async () => {
    if (await action.isVisible()) await action.tap({ timeout: 5_000 });
    await expect(action).toBeHidden({ timeout: 3_000 });
  }).toPass({ timeout: 30_000 });

test('an online order is accepted, made, undone, completed and reopened', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  await openKitchen(till);
  await placeOnlineOrder(restaurant, { items: ['Calamari', 'Burrata'] });
  const ticket = card(page, '#1');
  await expect(ticket).toContainText('Pickup · Priya S');
  await expect(ticket).toContainText('Prep by 12:3');
  await expect(button(ticket, 'Calamari: Not ready. Mark working')).toBeDisabled();

  // The backend sets the end of the undo. With its clock ahead, a slow machine still gets its tap in.
  const undoMs = BACKEND_LEAD_MS + 5_000;
  await restaurant.advanceClock(BACKEND_LEAD_MS);

  await acceptOrder(page, 1);
  await button(ticket, 'Calamari: Not ready. Mark working').tap();
  await button(ticket, 'Calamari: Working. Mark ready').tap();
  await button(ticket, 'Mark all ready for order 1').tap();
  await expect(ticket).toContainText('Tap item to undo');
  await button(ticket, 'Burrata: Ready. Mark not ready').tap();
  await expect(button(ticket, 'Mark all ready for order 1')).not.toHaveAttribute('aria-busy', 'true');
  await skipTime(undoMs + 1_000);
  await expect(ticket).toHaveCSS('opacity', '1');

  await tapUntilTaken(button(ticket, 'Mark all ready for order 1'));
  await expect(button(ticket, 'Reopen order 1')).not.toHaveAttribute('aria-busy', 'true');
  await skipTime(undoMs + 100);
  await expect(page.getByText("You're all caught up")).toBeVisible();
  await page.getByRole('tab', { name: 'Completed' }).tap();
  await expect(ticket).toBeVisible();
  await tapUntilTaken(button(ticket, 'Reopen order 1'));
  await expect(page.getByText('No completed orders')).toBeVisible();
  await page.getByRole('tab', { name: '1 open' }).tap();
  await expect(button(ticket, 'Calamari: Not ready. Mark working')).toBeEnabled();
});

test('the loser of a race rolls back and says so, and orders of an outage appear on return', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  const { orderId } = await placeOnlineOrder(restaurant);
  await openKitchen(till);
  await acceptOrder(page, 1);
  await expect(button(page, 'Mark all ready for order 1')).not.toHaveAttribute('aria-busy', 'true');

  // Another display gets in first, on the same revision, while this one's action is on its way.
  await page.route('**/pos_kds_action', async (route) => {
    await expect(card(page, '#1')).toContainText('Tap item to undo');
    const sql = "select id from order_items where order_id = $1 and title_snapshot = 'Calamari'";
    const rival = {
      p_action: 'item_status',
      p_item_id: await restaurant.sql.value(sql, [orderId]),
      p_item_status: 'working',
    };
    await restaurant.anotherDevice().rpc('pos_kds_action', { ...route.request().postDataJSON(), ...rival });
    await route.continue();
  });
  await button(page, 'Mark all ready for order 1').tap();
  await expect(page.getByText('Kitchen status not confirmed')).toBeVisible();
  await expect(page.getByText('This ticket was changed on another display.')).toBeVisible();
  await expect(button(page, 'Calamari: Working. Mark ready')).toBeVisible();
  await expect(button(page, 'Marinated olives: Not ready. Mark working')).toBeVisible();

  await till.goOffline();
  await expect(page.getByText('This view will resume automatically when connected.')).toBeVisible();
  await placeOnlineOrder(restaurant, { type: 'delivery' });
  await till.goOnline();
  await skipTime(4_000);
  await expect(cards(page)).toHaveCount(2);
});

test.describe('with Friday’s hours running until two', () => {
  const operating_hours = [{ day_of_week: 5, start_time: '18:00', end_time: '02:00' }];
  test.use({ seed: { now: '2026-06-12T23:50:00+01:00', columns: { operating_hours } } });

  test('the evening’s tickets stay until then, and open ones longer', async ({
    till,
    restaurant,
    skipTime,
  }) => {
    await placeOnlineOrder(restaurant);
    await openKitchen(till);
    await skipTime(2 * 3_600_000);
    await placeOnlineOrder(restaurant);
    await placeOnlineOrder(restaurant, { type: 'delivery', scheduledFor: '2026-06-13T19:00:00+01:00' });
    await expect(cards(till.page)).toHaveCount(3);
    await expect(card(till.page, '#1')).toContainText('Prep by Jun 12');

    await skipTime(10 * 60_000);
    await expect(cards(till.page)).toHaveCount(3);
    await skipTime(3 * 3_600_000);
    await expect(cards(till.page)).toHaveText([/Delivery by 7:00 PM.*Scheduled delivery/]);
  });
});
