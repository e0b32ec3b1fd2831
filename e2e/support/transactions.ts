import { expect, type Page } from '@playwright/test';
import type { Till } from './till';

export const transactionRows = (page: Page) => page.getByRole('link', { name: /^View transaction / });

/** Waits for the footer to read "Showing" and this range, such as "1–20 of 45". */
export const expectShowing = (page: Page, range: string) =>
  expect(page.getByText(`Showing ${range}`, { exact: true })).toBeVisible();

/** From any screen to the details drawer of the newest payment. */
export async function openNewestPayment(till: Till): Promise<void> {
  await till.goTo('Transactions');
  await transactionRows(till.page).first().tap();
  await expect(till.page.getByRole('heading', { name: 'Order summary' })).toBeVisible();
}
