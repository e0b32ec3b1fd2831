import { centreOf } from '@e2e/support/fingers';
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
} from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';

const LEASE_LAPSE_MS = 70_000;

const lockedNotice = (page: Page, title: string) => page.getByRole('status', { name: `${title} locked.` });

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

  await till.page.getByRole('button', { name: 'Void tab' }).tap();
  await till.page.getByRole('button', { name: 'Comp' }).tap();
  await expect(page.getByText('Order removed')).toBeVisible();
  await expect(orderLine(page, 'Marinated olives')).toBeEnabled();
  await expect(orderPanel(till.page).getByText('No active tab')).toBeVisible();
  await expectSavedTotals(restaurant, [400]);
});

test('a lapsed lease resumes after a lost answer, but not over what another device saved', async ({
  till,
  newTill,
  restaurant,
  skipTime,
}) => {
  const { page } = till;
  await addItems(page, 'Calamari');
  await expectSavedTotals(restaurant, [850]);
  const { lost } = await till.loseNextAnswer('save_pos_tab_draft');
  await addItems(page, 'Burrata');
  await lost;
  await till.goOffline();
  await skipTime(LEASE_LAPSE_MS);
  await expect(page.getByRole('status', { name: /^Connecting to this order/ })).toBeVisible();
  await till.goOnline();
  await skipTime(30_000);
  await expect(orderLine(page, 'Burrata')).toBeEnabled();

  await till.goOffline();
  await itemCard(page, 'Calamari').tap();
  await skipTime(LEASE_LAPSE_MS);
  const other = await newTill({ name: 'Bar' });
  await openNewTab(other.page, 'Takeaway');
  await swipeTo(other.page, 'Takeaway #1', 'previous');
  await expect(checkoutButton(other.page)).toBeEnabled();
  await addItems(other.page, 'Marinated olives');
  await openNewTab(other.page, 'Takeaway');
  await till.goOnline();
  await skipTime(30_000);
  await expect(page.getByText('Order editing paused')).toBeVisible();
  await expect(page.getByRole('status', { name: /^Editing paused/ })).toBeVisible();
  await openNewTab(page, 'Takeaway');
  await expectSavedTotals(restaurant, [2150, 0, 0, 0]);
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
