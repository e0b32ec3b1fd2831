// What staff of a shared till find on the order screen, and where their next dish goes.

import { button } from '@e2e/support/buttons';
import { card, openKitchen } from '@e2e/support/kitchen';
import {
  addItems,
  checkoutButton,
  expectSavedTotals,
  itemCard,
  openNewTab,
  orderLine,
  orderPanel,
} from '@e2e/support/orders';
import { openCharge, payByCard } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import { pressDigits, type Till } from '@e2e/support/till';
import { openService } from '@e2e/tables/servicePage';
import { openRegister } from '@local-backend/testing/openRegister';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect } from '@playwright/test';

test.use({ seed: { only: ['team', 'menu', 'floor'] } });

const TOM = '1470';

const expectOrder = ({ page }: Till, title: string) =>
  expect(orderPanel(page).getByText(title, { exact: true })).toBeVisible();

async function change(till: Till, pin?: string) {
  await till.lock();
  await till.unlock(pin);
}

test('an order that waits for its guest gets no dish of the next ones', async ({ till, restaurant }) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await openNewTab(page, 'Takeaway');
  await addItems(page, 'Burrata');
  await openCharge(page);
  await payByCard(page);
  await button(page, 'Done').tap();

  await change(till);
  await expectOrder(till, 'No active tab');
  await addItems(page, 'Marinated olives');
  await expectOrder(till, 'Takeaway #3');
  await expectSavedTotals(restaurant, [850, 400]);
});

test('each waiter finds their own order, and can charge a colleague’s from Expedite', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await seatTable(restaurant, till.register, 'T4');
  await (await openService(till, restaurant)).tapTables('T4');
  await button(page, 'Open ticket').tap();
  await addItems(page, 'Calamari');

  await change(till, TOM);
  await expectOrder(till, 'No active tab');
  await addItems(page, 'Burrata');
  await change(till);
  await expectOrder(till, 'T4 #1');
  await addItems(page, 'Marinated olives');

  await change(till, TOM);
  await expect(orderLine(page, 'Burrata')).toBeVisible();
  await openKitchen(till);
  await button(page, 'Drafts').tap();
  await card(page, 'T4 #1').getByRole('button', { name: 'Edit tab', exact: true }).tap();
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £12.50');
  await expect(checkoutButton(page)).toBeEnabled();
});

test('a waiter’s order is in sight after an unlock, though a colleague was at a later one', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await change(till, TOM);
  await addItems(page, 'Burrata');
  await expectSavedTotals(restaurant, [850, 900]);
  await change(till);
  await expectOrder(till, 'Takeaway #1');
});

test('what staff tap first in the morning goes on none of yesterday’s orders', async ({
  till,
  restaurant,
}) => {
  const { page, register } = till;
  await addItems(page, 'Calamari');
  await change(till, TOM);
  await seatTable(restaurant, register, 'T4');
  await (await openService(till, restaurant)).tapTables('T4');
  await button(page, 'Open ticket').tap();
  await addItems(page, 'Calamari');
  await expectSavedTotals(restaurant, [850, 850]);

  await till.sendToBackground();
  // Meanwhile the day is closed at another till, which opens the next.
  await restaurant.sql(`update pos_register_days set status = 'closed' where restaurant_id = $1`, [
    restaurant.restaurantId,
  ]);
  await openRegister(restaurant, { deviceId: 'bar', name: 'Bar' });
  await till.slowDown('/rest/v1/', 1_000);
  await till.bringToForeground();
  await till.unlock();
  await itemCard(page, 'Burrata').tap();
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £9.00');

  await change(till, TOM);
  await itemCard(page, 'Burrata').tap();
  await expect(page.getByText('Burrata not added')).toBeVisible();
  await expectOrder(till, 'No active tab');
});

test('whoever cancels the closing of the register goes on with their order', async ({ till, restaurant }) => {
  const { page, register } = till;
  await addItems(page, 'Calamari');
  await till.goTo('Transactions');
  for (const name of ['Reports', 'Close register']) await button(page, name).tap();
  await pressDigits(page, register.staff.pin);
  await expect(page.getByRole('heading', { name: 'Enter control sum' })).toBeVisible();
  await button(page, 'Cancel').tap();
  await expect(page.getByRole('heading', { name: 'Front counter locked' })).toBeVisible();

  await till.unlock();
  await till.goTo('Order taking');
  await expectOrder(till, 'Takeaway #1');
  await addItems(page, 'Burrata');
  await expectSavedTotals(restaurant, [1750]);
});

for (const end of ['locked', 'killed']) {
  test(`a dish that was tapped without Wi-Fi is saved after the till was ${end}`, async ({
    till,
    restaurant,
  }) => {
    const { page } = till;
    const save = await till.holdNextAnswer('save_pos_tab_draft');
    await addItems(page, 'Calamari');
    if (end === 'locked') await save.held.then(() => change(till));
    save.release();
    await expect(checkoutButton(page)).toBeEnabled();
    await expect(page.getByText('Changes not saved')).toBeHidden();
    await expectSavedTotals(restaurant, [850]);
    await till.goOffline();
    await page.waitForTimeout(2_000);
    await itemCard(page, 'Burrata').tap();
    await expect(orderLine(page, 'Burrata')).toBeVisible();
    if (end === 'locked') await till.lock();
    await till.goOnline();
    if (end === 'killed') await till.restart();
    await till.unlock();
    await expect(orderLine(page, 'Burrata')).toBeVisible();
    await expectSavedTotals(restaurant, [1750]);
  });
}

test('a second till begins empty and holds nothing, and a dish tapped during a fire is the next guest’s', async ({
  till,
  newTill,
  restaurant,
}) => {
  const { page } = till;
  await openNewTab(page, 'Eat here (quick service)');
  await addItems(page, 'Calamari');
  const other = await newTill({ name: 'Bar' });
  await expectOrder(other, 'No active tab');

  const answer = await till.holdNextAnswer('schedule_pos_ticket_fire');
  for (const name of ['Fire order', 'Fire ticket']) await button(page, name).tap();
  await answer.held;
  await itemCard(page, 'Burrata').tap();
  answer.release();
  await expect(orderLine(page, 'Burrata')).toBeVisible();
  await expectOrder(till, 'Takeaway #2');
  await expectSavedTotals(restaurant, [900]);
});

test('a new ticket takes its first dish at once, and the dish before it goes on its own order', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await seatTable(restaurant, till.register, 'T4');
  const opening = await till.holdNextAnswer('open_pos_order_tab');
  await itemCard(page, 'Calamari').tap();
  await (await openService(till, restaurant)).tapTables('T4');
  await till.slowDown();
  await button(page, 'Open ticket').tap();
  await itemCard(page, 'Burrata').tap();
  await expect(orderLine(page, 'Burrata')).toBeVisible({ timeout: 300 });
  opening.release();
  await expectOrder(till, 'T4 #1');
  await expect(orderLine(page, 'Calamari')).toBeHidden();
  await expectSavedTotals(restaurant, [850, 900]);
});

test.describe('where a table pays a fixed service charge', () => {
  const columns = { service_charge_type: 'amount', service_charge_amount: 300 };
  test.use({ seed: { only: ['team', 'menu', 'floor'], columns } });

  test('its second ticket opens without one', async ({ till, restaurant }) => {
    const { page } = till;
    await seatTable(restaurant, till.register, 'T4');
    await (await openService(till, restaurant)).tapTables('T4');
    await button(page, 'Open ticket').tap();
    await addItems(page, 'Burrata');
    await expectSavedTotals(restaurant, [1200]);
    await button(page, 'Open table tickets').tap();
    await button(page, 'New ticket').tap();
    await itemCard(page, 'Calamari').tap();
    await expectSavedTotals(restaurant, [1200, 850]);
  });
});
