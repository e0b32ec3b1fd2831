import { expect, type Page } from '@playwright/test';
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
