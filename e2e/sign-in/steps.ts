/*
 * Shared steps for the sign-in screens: finding headings, filling in the email, code and password
 * forms, and reading the emailed code from the backend's outbox. Each form step fills its field
 * through `fillIn`, which returns once the field is at rest, and only then presses the button.
 */
import { press } from '@e2e/support/buttons';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import type { Page } from '@playwright/test';

export const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

/** The form rises a moment after a field gets the focus, so its buttons can seem at rest before they have moved. */
export async function fillIn(page: Page, label: string, text: string) {
  const field = page.getByLabel(label);
  await field.fill(text);
  await field.evaluate(async (element) => {
    const STILL_FRAMES = 15;
    for (let still = 0; still < STILL_FRAMES; ) {
      const { top } = element.getBoundingClientRect();
      await new Promise(requestAnimationFrame);
      // Any movement starts the count again: after 14 still frames, one shift sets it back to 0
      // and 15 more are needed.
      still = element.getBoundingClientRect().top === top ? still + 1 : 0;
    }
  });
}

export async function enterEmail(page: Page, email: string) {
  await fillIn(page, 'Account email address', email);
  await press(page, 'Continue');
}

export async function latestCode(restaurant: TestRestaurant): Promise<string> {
  const [message] = await restaurant.control<{ text: string }[]>('outbox', { to: restaurant.ownerEmail });
  // Takes the first six digits in a row, and throws if the outbox is empty or the text has none.
  return /\d{6}/.exec(message!.text)![0];
}

export async function enterCode(page: Page, code: string) {
  await fillIn(page, 'Six digit verification code', code);
  await press(page, 'Verify and continue');
}

export async function enterPassword(page: Page, password: string) {
  await fillIn(page, 'Account password', password);
  await press(page, 'Login');
}
