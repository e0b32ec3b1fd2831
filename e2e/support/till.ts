import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { storageOfSetUpDevice, type TestRegister } from '@local-backend/testing/openRegister';
import { expect, type Page } from '@playwright/test';
import type { Device } from './device';
import { centreOf, tapQuickly } from './fingers';

export type ScreenLabel =
  'Order taking' | 'Restaurant' | 'Reservations' | 'Expedite' | 'Transactions' | 'Settings';

/** The browser's storage of a tablet that is signed in and named at this register. */
export function tillStorage(restaurant: TestRestaurant, register: TestRegister): Record<string, string> {
  const { secure, plain } = storageOfSetUpDevice(restaurant, register);
  const inKeystore = Object.entries(secure).map(([key, value]) => [`secure:${key}`, value]);
  return { ...plain, ...Object.fromEntries(inKeystore) };
}

/** Presses the keys of the PIN pad or of an amount keypad, as quickly as staff do who know them by heart. */
export async function pressDigits(page: Page, digits: string): Promise<void> {
  const keys = [...digits].map((digit) => centreOf(page.getByRole('button', { name: digit, exact: true })));
  await tapQuickly(page, 80, ...(await Promise.all(keys)));
}

export const userButton = (page: Page) => page.getByRole('button', { name: /, (lock POS|switch location)$/ });

export type Till = ReturnType<typeof tillOf>;

/** A tablet that works as one of the restaurant's registers. */
export function tillOf(device: Device, register: TestRegister) {
  const { page } = device;
  return {
    ...device,
    register,

    /** From the PIN pad into the shell, as the manager unless another PIN is given. */
    async unlock(pin = register.staff.pin) {
      await pressDigits(page, pin);
      await userButton(page).waitFor();
    },

    async lock() {
      await userButton(page).tap();
      await page.getByRole('heading', { name: `${register.name} locked` }).waitFor();
    },

    async goTo(screen: ScreenLabel) {
      const tab = page.getByRole('tab', { name: screen, exact: true }).last();
      await tab.tap();
      await expect(tab).toHaveAttribute('aria-selected', 'true');
    },
  };
}
