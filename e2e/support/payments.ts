import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, type Page } from '@playwright/test';
import { button } from './buttons';
import { addItems, checkoutButton } from './orders';
import { pressDigits } from './till';

export const methodButton = (page: Page, method: string) => button(page, `Pay by ${method}`);

export const confirmation = (page: Page) => page.getByRole('heading', { name: 'Transaction completed' });

/** A labelled amount of the cash step, or a row of the confirmation. */
export const figure = (page: Page, name: string) => page.getByRole('group', { name, exact: true });

export const linkPill = (page: Page) => page.getByRole('button', { name: /\. Open payment$/ });

/** From the order screen to the charge screen, with these items added first. */
export async function openCharge(page: Page, ...titles: string[]): Promise<void> {
  await addItems(page, ...titles);
  await checkoutButton(page).tap();
  await expect(page.getByRole('heading', { name: 'Create charge' })).toBeVisible();
}

/** From the methods to the confirmation. Both amounts are whole pounds. */
export async function payCash(page: Page, received: string, tip = ''): Promise<void> {
  await methodButton(page, 'Cash').tap();
  await pressDigits(page, received);
  await button(page, 'Collect').tap();
  await pressDigits(page, tip);
  await button(page, 'Done').tap();
  await expect(confirmation(page)).toBeVisible();
}

export async function payByCard(page: Page): Promise<void> {
  await methodButton(page, 'Card').tap();
  await button(page, 'Continue').tap();
  await expect(confirmation(page)).toBeVisible();
}

export async function finishPayment(page: Page): Promise<void> {
  const done = button(page, 'Done');
  // It waits unseen, and so seems at rest, until its turn comes to rise into place.
  await expect(confirmation(page)).toBeVisible();
  await expect(done.locator('xpath=ancestor::*[contains(@style, "translateY")][1]')).toHaveCSS(
    'opacity',
    '1',
  );
  await done.tap();
  await expect(confirmation(page)).toBeHidden();
}

/** From the methods to the open panel of a link that has been sent. */
export async function sendLink(page: Page, phone = '44 7700 900123'): Promise<void> {
  await methodButton(page, 'Link Pay').tap();
  await page.getByRole('textbox', { name: /^Customer phone number/ }).fill(phone);
  await button(page, 'Continue').tap();
  await button(page, 'Send payment link').tap();
  await expect(page.getByRole('heading', { name: 'Payment link sent' })).toBeVisible();
}

/** The restaurant's orders, each with the payment it has, if any. */
export const storedPayments = ({ sql, restaurantId }: TestRestaurant) =>
  sql<{ order_id: string; provider: string | null; amount: number | null }>(
    `select orders.id as order_id, provider, amount
     from orders left join payment_transactions on order_id = orders.id
     where orders.restaurant_id = $1 order by placed_at`,
    [restaurantId],
  );

/** Says of each printout what it is: only a customer's copy names the merchant. */
export const kindsOf = (printed: string[]) =>
  printed.map((text) => {
    if (text.includes('Scan QR code to pay')) return 'slip';
    return text.includes('Merchant') ? 'receipt' : 'ticket';
  });
