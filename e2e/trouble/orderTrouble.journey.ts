// Orders in ordinary trouble: lost answers, ended campaigns, two tills at one table.

import { modalButton, openDeliveryOrder } from '@e2e/support/delivery';
import { openKitchen } from '@e2e/support/kitchen';
import {
  addItems,
  checkoutButton,
  expectSavedTotals,
  itemCard,
  openNewTab,
  orderPanel,
  tapItem,
} from '@e2e/support/orders';
import { payByCard, storedPayments } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import { openService } from '@e2e/tables/servicePage';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect, type Page } from '@playwright/test';

const SKIP = ['reservations', 'pastTrade'];
const BRIEFLY = { timeout: 6_000 };
test.use({ seed: { skip: SKIP } });

async function press(page: Page, ...names: string[]) {
  for (const name of names) await page.getByRole('button', { name, exact: true }).last().tap();
}

/** The order's total in pence, also while something covers the panel. */
async function shownTotal(page: Page) {
  const label = await page.locator('[aria-label^="Checkout £"]').first().getAttribute('aria-label');
  return Number(label!.replace(/\D/g, ''));
}

test.describe(() => {
  test.use({ seed: { skip: SKIP, columns: { service_charge_type: 'amount', service_charge_amount: 300 } } });

  test('the payment is the amount that the charge screen asked for', async ({
    till,
    newTill,
    restaurant,
  }) => {
    const other = await newTill({ name: 'Bar' });
    await seatTable(restaurant, till.register, 'T4');
    for (const [index, device] of [till, other].entries()) {
      await (await openService(device, restaurant)).tapTables('T4');
      await device.page
        .getByRole('button', { name: /^(Open|New) ticket/ })
        .first()
        .tap();
      await expect(orderPanel(device.page).getByText(`T4 #${index + 1}`)).toBeVisible();
    }
    const savedLines = () =>
      restaurant.sql.value('select count(*)::int from tab_items where restaurant_id = $1', [
        restaurant.restaurantId,
      ]);
    await addItems(till.page, 'Calamari');
    await expect.poll(savedLines).toBe(1);
    await addItems(other.page, 'Burrata');
    await expect.poll(savedLines).toBe(2);

    await checkoutButton(till.page).tap();
    await expect(till.page.getByRole('heading', { name: 'Create charge' })).toBeVisible();
    const asked = await shownTotal(till.page);
    await payByCard(till.page);
    expect((await storedPayments(restaurant)).map(({ amount }) => amount)).toEqual([asked]);
  });
});

test('a scheduled ticket can be paid after its campaign has ended', async ({ till, restaurant }) => {
  const { page } = till;
  await openNewTab(page, 'Eat here (quick service)');
  await tapItem(page, 'Bar', 'Negroni');
  await press(page, 'Fire order');
  await page.getByRole('switch', { name: 'Schedule order' }).tap();
  await press(page, 'Fire ticket');
  await expect(page.getByText('Ticket scheduled')).toBeVisible();
  await restaurant.sql(`update marketing_campaigns set status = 'ended' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  await expect(itemCard(page, 'Negroni')).toHaveAccessibleName('Negroni, £10.00');

  await openKitchen(till);
  await press(page, 'Drafts', 'Edit tab');
  await expect.soft(checkoutButton(page)).toHaveAccessibleName('Checkout £7.50', BRIEFLY);
  await checkoutButton(page).tap();
  await expect(page.getByRole('heading', { name: 'Create charge' })).toBeVisible(BRIEFLY);
});

test('a tab that is free of charge costs nothing, also after a promotion code', async ({
  till: { page },
}) => {
  await addItems(page, 'Crab on toast', 'Crab on toast');
  await page.getByRole('tab', { name: 'Deals', exact: true }).tap();
  await page.getByRole('tab', { name: /^£5\.00 off/ }).tap();
  await page.getByRole('textbox', { name: 'Promotion code' }).fill('WELCOME5');
  await press(page, 'Apply');
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £16.00');
  await press(page, 'Add tab discount');
  await page.getByText('FOC', { exact: true }).tap();
  await press(page, 'Apply discount');
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £0.00', BRIEFLY);
});

test('an order whose change of type went unanswered still adds up', async ({ till, restaurant }) => {
  const { page } = till;
  await openDeliveryOrder(page);
  await addItems(page, 'Calamari');
  await expectSavedTotals(restaurant, [1100]);
  const { lost } = await till.loseNextAnswer('change_pos_tab_order_type');
  await press(page, 'Change order type');
  await modalButton(page, 'Takeaway').tap();
  await lost;
  await page.waitForTimeout(1_500);
  await till.pressBack();
  await checkoutButton(page).tap();
  await payByCard(page);

  const [order] = await restaurant.sql<{ parts: number; total: number }>(
    `select food_subtotal_amount + delivery_fee_amount as parts, customer_total_amount as total
     from orders where restaurant_id = $1`,
    [restaurant.restaurantId],
  );
  expect(order!.total).toBe(order!.parts);
});

test('a new device gets its menu after one dropped request', async ({ newTill, skipTime }) => {
  let mend = async () => {};
  const till = await newTill({
    async beforeStart(device) {
      mend = await device.failRequests('get_pos_menu_snapshot');
    },
  });
  await till.page.waitForTimeout(4_000);
  await mend();
  for (let round = 0; round < 4; round++) {
    await skipTime(30_000);
    await till.page.waitForTimeout(1_000);
  }
  await expect(itemCard(till.page, 'Calamari')).toBeVisible(BRIEFLY);
});
