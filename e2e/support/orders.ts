import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, type Page } from '@playwright/test';
import { centreOf, type Point, swipe } from './fingers';

export const orderPanel = (page: Page) => page.getByRole('region', { name: 'Current order' });

export const itemCard = (page: Page, title: string) =>
  page.getByRole('group', { name: 'Items' }).getByRole('button', { name: new RegExp(`^${title},`) });

export const orderLine = (page: Page, title: string) =>
  orderPanel(page).getByRole('button', { name: `Actions for ${title}` });

export const checkoutButton = (page: Page) => orderPanel(page).getByRole('button', { name: /^Checkout / });

/** Taps the cards of items that need no configuration, and waits until the order can be acted on. */
export async function addItems(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) await itemCard(page, title).tap();
  await expect(checkoutButton(page)).toBeEnabled();
}

/** Opens a tab by its label in the new-tab menu, such as "Takeaway" or "Eat here (quick service)". */
export async function openNewTab(page: Page, orderType: string): Promise<void> {
  await orderPanel(page).getByRole('button', { name: 'Open a new tab' }).tap();
  await page.getByRole('button', { name: orderType, exact: true }).tap();
  await expect(orderPanel(page).getByText('This tab is empty')).toBeVisible();
  await expect(orderPanel(page).getByRole('button', { name: 'Void tab' })).toBeEnabled();
}

export async function fireOrder(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Fire order' }).tap();
  await page.getByRole('button', { name: 'Fire ticket' }).tap();
  // Not by its notice, which leaves by itself.
  await expect(orderPanel(page).getByText('No active tab')).toBeVisible();
}

/** Waits until the open tabs have been saved with these totals, in the order of their numbers. */
export function expectSavedTotals({ sql, restaurantId }: TestRestaurant, totals: number[]): Promise<void> {
  const query = `select coalesce(jsonb_agg(total_amount order by tab_number), '[]')
    from tabs where restaurant_id = $1 and status = 'open'`;
  return expect.poll(() => sql.value(query, [restaurantId])).toEqual(totals);
}

/** A category or a deal on the rail. */
export const railRow = (page: Page, title: string) =>
  page.getByRole('tab', { name: new RegExp(`^${title},`) });

export async function tapItem(page: Page, category: string, title: string): Promise<void> {
  await railRow(page, category).tap();
  await itemCard(page, title).tap();
}

export async function swipePanel(page: Page, centre: Point, direction: 'previous' | 'next') {
  const x = direction === 'next' ? -260 : 260;
  await swipe(page, { x: centre.x - x / 2, y: centre.y }, { x });
}

/** Waits for the neighbour's preview, which the swipe needs, and drags it in. */
export async function swipeTo(page: Page, title: string, direction: 'previous' | 'next') {
  await page.getByText(title, { exact: true }).waitFor({ state: 'attached' });
  await swipePanel(page, await centreOf(orderPanel(page)), direction);
  await expect(orderPanel(page).getByText(title, { exact: true })).toBeVisible();
}
