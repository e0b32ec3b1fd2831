/*
 * Pairs till screens with something to look for on each, and provides a wait that moves the clock
 * on rather than acting on the page.
 */
import { cards } from '@e2e/support/kitchen';
import { itemCard } from '@e2e/support/orders';
import type { ScreenLabel } from '@e2e/support/till';
import { transactionRows } from '@e2e/support/transactions';
import { expect, type Locator, type Page } from '@playwright/test';

/** What each screen shows once its data has come. */
export const LOADED_SCREENS: [ScreenLabel, (page: Page) => Locator][] = [
  ['Order taking', (page) => itemCard(page, 'Calamari')],
  ['Restaurant', (page) => page.getByRole('img', { name: /^Room canvas/ })],
  ['Reservations', (page) => page.getByRole('button', { name: /^13:00, [1-9]/ })],
  ['Expedite', cards],
  ['Transactions', transactionRows],
  ['Settings', (page) => page.getByRole('switch', { name: 'Enable test mode' })],
];

/** Lets time pass, and touches nothing, until it shows. */
export function expectInTime(shown: Locator, skipTime: (ms: number) => Promise<void>): Promise<void> {
  return expect(async () => {
    // Time is skipped only while nothing shows, 5 seconds per attempt; the next line then gives
    // the page up to one real second to draw. `first()` is needed because cards and rows can match
    // more than once.
    if (!(await shown.first().isVisible())) await skipTime(5_000);
    await expect(shown.first()).toBeVisible({ timeout: 1_000 });
  }).toPass({ intervals: [0], timeout: 45_000 });
}
