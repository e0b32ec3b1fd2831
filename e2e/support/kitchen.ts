import { expect, type Page } from '@playwright/test';
import { button } from './buttons';
import type { Till } from './till';

/** The cards that the grid has mounted, of tickets or of drafts. */
export const cards = (page: Page) => page.getByTestId('kitchen-grid').getByRole('article');

/** A card by its title, such as "#1" or "Takeaway #2". */
export const card = (page: Page, title: string) =>
  page.getByTestId('kitchen-grid').getByRole('article', { name: title, exact: true });

/** Shows "Expedite", and waits until it takes actions. */
export async function openKitchen({ page, goTo }: Till): Promise<void> {
  await goTo('Expedite');
  await expect(page.getByTestId('kitchen')).toHaveAttribute('aria-busy', 'false');
}

/** Accepts an order, and stays until the next step counts: its button is in the same place, where a finger may bounce. */
export async function acceptOrder(page: Page, number: number): Promise<void> {
  await button(page, `Accept order ${number}`).tap();
  await expect(button(page, `Mark all ready for order ${number}`)).toBeVisible();
  await page.waitForTimeout(500);
}
