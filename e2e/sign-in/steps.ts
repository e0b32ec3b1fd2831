import type { TestRestaurant } from '@backend/testing/createRestaurant';
import type { Page } from '@playwright/test';

export const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).tap();

export async function enterEmail(page: Page, email: string) {
  await page.getByLabel('Account email address').fill(email);
  await press(page, 'Continue');
}

export async function latestCode(restaurant: TestRestaurant): Promise<string> {
  const [message] = await restaurant.control<{ text: string }[]>('outbox', { to: restaurant.ownerEmail });
  return /\d{6}/.exec(message!.text)![0];
}

export async function enterCode(page: Page, code: string) {
  await page.getByLabel('Six digit verification code').fill(code);
  await press(page, 'Verify and continue');
}

export async function enterPassword(page: Page, password: string) {
  await page.getByLabel('Account password').fill(password);
  await press(page, 'Login');
}
