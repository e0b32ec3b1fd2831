/*
 * Shared steps and locators for the printing pages. The locators are lazy and look the element up
 * at each use, so they can be made before it exists.
 */
import type { Till } from '@e2e/support/till';
import { expect, type Page } from '@playwright/test';

/** Of two alike, the one in the topmost window. */
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();
export const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).last();
export const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true });
/**
 * Takes the last match, as the same text may also stand further up in the page.
 */
export const expectText = (page: Page, text: string | RegExp) =>
  expect(page.getByText(text).last()).toBeVisible();

export async function press(page: Page, ...names: string[]) {
  // One after another, since a tap often brings up the next button.
  for (const name of names) await button(page, name).tap();
}

/**
 * Returns once the job tabs are visible, so callers can tap straight away.
 */
export async function openPrinting(till: Till) {
  await till.goTo('Settings');
  await tab(till.page, 'Printing').tap();
  await expect(tab(till.page, 'All jobs')).toBeVisible();
}

export function answerAndroid(page: Page, answer: string) {
  return page
    .getByRole('alertdialog', { name: 'Android' })
    .getByRole('button', { name: answer, exact: true })
    .click();
}

export const receiptPreview = (page: Page) =>
  page.frameLocator('iframe[title="Receipt preview"]').locator('#receipt');

/** From the printing page into the editor, on a new style. */
export async function startStyle(page: Page, printer: string, kind: 'Kitchen ticket' | 'Customer copy') {
  await press(page, printer);
  await page.getByRole('group', { name: kind }).getByRole('button', { name: 'New style' }).tap();
  // The sample text shows that the frame has loaded, which callers rely on when they inspect the
  // preview.
  await expect(receiptPreview(page)).toContainText('TEST TRANSACTION');
}
