import { button } from '@e2e/support/buttons';
import { centreOf } from '@e2e/support/fingers';
import { card, openKitchen } from '@e2e/support/kitchen';
import {
  addItems,
  checkoutButton,
  expectSavedTotals,
  itemCard,
  openNewTab,
  orderLine,
  orderPanel,
  swipePanel,
  swipeTo,
  tapItem,
} from '@e2e/support/orders';
import { openCharge, payByCard } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import type { Till } from '@e2e/support/till';
import { expect, type Page } from '@playwright/test';

const LEASE_LAPSE_MS = 70_000;
/** Only after that an order is called disconnected. */
const UNUSUALLY_LONG_MS = 12_000;
/** Before any slow answer can have come. */
const AT_ONCE = { timeout: 300 };

const lockedNotice = (page: Page, title: string) => page.getByRole('status', { name: `${title} locked.` });

/** From Expedite, as soon as whoever had the order has left it. */
async function takeOver(till: Till, title: string) {
  await openKitchen(till);
  await button(till.page, 'Drafts').tap();
  await card(till.page, title).getByRole('button', { name: 'Edit tab', exact: true }).tap();
  await expect(checkoutButton(till.page)).toBeEnabled();
}

test('a second device follows a locked order, takes its own, and hears of a void', async ({
  till,
  newTill,
  restaurant,
}) => {
  await addItems(till.page, 'Calamari');
  await expectSavedTotals(restaurant, [850]);
  const { page } = await newTill({ name: 'Bar' });
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();
  await addItems(page, 'Marinated olives');
  await swipeTo(page, 'Takeaway #1', 'previous');
  await expect(lockedNotice(page, 'Takeaway #1')).toBeVisible();
  await addItems(till.page, 'Burrata');
  await expect(orderPanel(page)).toContainText('Burrata');
  await itemCard(page, 'Scotch egg').tap();
  await expect(page.getByText('Scotch egg not added')).toBeVisible();
  await expect(page.getByText('Another station is working on Takeaway #1.')).toBeVisible();

  await till.page.getByRole('button', { name: 'Void tab' }).tap();
  await till.page.getByRole('button', { name: 'Comp' }).tap();
  await expect(page.getByText('Order removed')).toBeVisible();
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();
  await expect(orderPanel(till.page).getByText('No active tab')).toBeVisible();
  await expectSavedTotals(restaurant, [400]);
});

test('what staff change while a lost lease is won back counts, on the order as another device has left it', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await expectSavedTotals(restaurant, [850]);
  await button(page, 'Add tab note').tap();
  await page.getByRole('textbox', { name: 'Add note to tab' }).fill('Nut allergy');
  const { lost } = await till.loseNextAnswer('claim_pos_tab_edit');
  await skipTime(22_000);
  await lost;
  await button(page, 'Add note').tap();
  const note = () =>
    restaurant.sql.value('select note from tabs where restaurant_id = $1', [restaurant.restaurantId]);
  await expect.poll(note).toBe('Nut allergy');

  const claim = await till.holdNextAnswer('claim_pos_tab_edit');
  const endFaults = await till.failRequests('get_pos_tab_draft');
  await restaurant.advanceClock(LEASE_LAPSE_MS);
  await skipTime(22_000);
  await claim.held;
  await checkoutButton(page).tap();
  claim.release();
  const paused = orderPanel(page).getByText('Wait for this order to reconnect');
  await expect(paused).toBeVisible();
  const connecting = page.getByRole('status', { name: /^Connecting to this order/ });
  await skipTime(UNUSUALLY_LONG_MS);
  await expect(connecting).toBeVisible();
  await endFaults();
  await expect(connecting).toBeHidden();
  await expect(paused).toBeHidden();

  await till.goOffline();
  await itemCard(page, 'Burrata').tap();
  await skipTime(LEASE_LAPSE_MS);
  await skipTime(UNUSUALLY_LONG_MS);
  await expect(connecting).toBeVisible();
  const bar = await newTill({ name: 'Bar' });
  await takeOver(bar, '#1');
  await addItems(bar.page, 'Marinated olives');
  await bar.goTo('Expedite');
  await till.goOnline();
  await skipTime(30_000);
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £21.50');
  await expect(button(page, 'Edit tab note')).toHaveText('Nut allergy');
  await expectSavedTotals(restaurant, [2150]);
});

test('a dish that staff are changing waits in its editor until a colleague has left the order', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  await tapItem(page, 'Burgers', 'Halloumi burger');
  await button(page, /^Add to tab/).tap();
  await expect(checkoutButton(page)).toBeEnabled();
  const title = 'Halloumi burger';
  const change = async (act: string) => {
    await orderLine(page, title).tap();
    await button(page, act).tap();
  };
  const editor = page.getByRole('dialog', { name: `Add tweaks to ${title}` });
  const done = editor.getByRole('button', { name: /^Done/ });
  const savedQuantity = () =>
    restaurant.sql.value(`select configuration -> 'quantity' from tab_items where restaurant_id = $1`, [
      restaurant.restaurantId,
    ]);

  await change('Edit order item');
  await button(page, 'Increase item quantity').tap();
  const endFaults = await till.failRequests('claim_pos_tab_edit');
  await skipTime(22_000);
  await skipTime(UNUSUALLY_LONG_MS);
  await expect(page.getByRole('status', { name: /^Connecting to this order/ })).toBeAttached();
  await done.tap();
  await expect(editor).toBeHidden();
  await endFaults();
  await expect.poll(savedQuantity).toBe(2);

  await change('Edit order item');
  await button(page, 'Increase item quantity').tap();
  await till.goOffline();
  await skipTime(LEASE_LAPSE_MS);
  const bar = await newTill({ name: 'Bar' });
  await takeOver(bar, '#1');
  // "Checkout" can be pressed before the order is claimed, and the counter would claim it first.
  await expect(button(bar.page, 'Void tab')).toBeEnabled();
  await till.goOnline();
  await skipTime(30_000);
  await expect(lockedNotice(page, 'Takeaway #1')).toBeAttached();
  await done.tap();
  await expect(page.getByText('Order not changed')).toBeVisible();
  await expect(page.getByText('Another station is working on Takeaway #1.')).toBeVisible();
  await bar.goTo('Expedite');
  await expect(lockedNotice(page, 'Takeaway #1')).not.toBeAttached();
  await done.tap();
  await expect(editor).toBeHidden();
  await expect.poll(savedQuantity).toBe(3);
});

test('two waiters serve the same guests in turn on bad Wi-Fi, and no dish lands on the next order', async ({
  till,
  newTill,
  restaurant,
}) => {
  const { page } = till;
  const bar = await newTill({ name: 'Bar' });
  for (const device of [till, bar]) await device.slowDown();
  await addItems(page, 'Calamari');
  await till.goTo('Expedite');
  await takeOver(bar, '#1');
  await itemCard(bar.page, 'Burrata').tap();
  await bar.goTo('Expedite');
  await expectSavedTotals(restaurant, [1750]);

  await till.goTo('Order taking');
  await itemCard(page, 'Marinated olives').tap();
  await expect(orderLine(page, 'Marinated olives')).toBeVisible(AT_ONCE);
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £21.50');
  await expectSavedTotals(restaurant, [2150]);

  await openNewTab(page, 'Takeaway');
  await addItems(page, 'Scotch egg');
  await till.goTo('Expedite');
  await takeOver(bar, '#2');
  await openCharge(bar.page);
  await payByCard(bar.page);
  await till.goTo('Order taking');
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();
  await swipeTo(page, 'Takeaway #1', 'previous');
  await expect(checkoutButton(page)).toBeEnabled();
});

test('dishes that are tapped right after a swipe are on the order that it leads to', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await openNewTab(page, 'Takeaway');
  await page.getByText('Takeaway #1', { exact: true }).waitFor({ state: 'attached' });
  const claim = await till.holdNextAnswer('claim_pos_tab_edit');
  await swipePanel(page, await centreOf(orderPanel(page)), 'previous');
  await expect(orderPanel(page).getByRole('button', { name: 'Void tab' })).toBeDisabled();
  await itemCard(page, 'Marinated olives').tap();
  await itemCard(page, 'Burrata').tap();
  claim.release();
  await expect(orderLine(page, 'Burrata')).toBeVisible();
  await expectSavedTotals(restaurant, [2150, 0]);
});

test('a promotion code survives swiping away and back', async ({ till }) => {
  const { page } = till;
  await addItems(page, 'Crab on toast', 'Crab on toast');
  await page.getByRole('tab', { name: 'Deals', exact: true }).tap();
  await page.getByRole('tab', { name: /^£5(\.00)? off/i }).tap();
  const code = page.getByRole('textbox', { name: 'Promotion code' });
  await code.fill('welcome');
  await page.getByRole('button', { name: 'Apply' }).tap();
  await expect(page.getByText('Invalid promotion code').last()).toBeVisible();
  await code.fill('welcome5');
  await page.getByRole('button', { name: 'Apply' }).tap();
  await expect(orderLine(page, 'Crab on toast')).toHaveText('2x Crab on toast£16.00Discount−£5.00');

  await openNewTab(page, 'Takeaway');
  await swipeTo(page, 'Takeaway #1', 'previous');
  await expect(checkoutButton(page)).toHaveAccessibleName('Checkout £16.00');
});
