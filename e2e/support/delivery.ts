import { expect, type Locator, type Page } from '@playwright/test';
import type {} from '@/platform/simulator/callerIdBox';
import { orderPanel } from './orders';

export const callerCard = (page: Page) => page.getByRole('region', { name: 'Caller' });

export const modalButton = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true });

export const deliveryCost = (page: Page) => page.getByRole('group', { name: 'Delivery cost' });

/** The card rests before it unfolds upwards, and would take a row from under a finger as quick as a journey's. */
export const expectUnfolded = (card: Locator) =>
  expect(card.getByRole('button', { name: 'Dismiss' })).toBeInViewport({ ratio: 0.9 });

/** A call through the caller ID box; without a number it is withheld. Answers the card of the first waiting call. */
export async function ringPhone(page: Page, caller = '') {
  await page.waitForFunction((number) => korvelSimulator.phoneLine.ring(number), caller);
  const card = callerCard(page);
  await expectUnfolded(card);
  return card;
}

/** From the order screen to a pickup or delivery panel that has looked up the number. */
export async function startOrderFor(page: Page, type: 'Pickup' | 'Delivery', phone: string): Promise<void> {
  await orderPanel(page).getByRole('button', { name: 'Open a new tab' }).tap();
  await modalButton(page, type).tap();
  await page.getByRole('textbox', { name: /^Customer phone number/ }).fill(phone);
  await modalButton(page, 'Look up customer').tap();
}

/** An address of the local backend's gazetteer, found by the postcode that it ends in. */
export async function chooseAddress(page: Page, address: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Delivery postcode' }).fill(address.split(' ').slice(-2).join(' '));
  await modalButton(page, address).tap();
}

/** Opens an empty delivery tab. The default address costs £2.50; it needs the seed step `delivery`. */
export async function openDeliveryOrder(
  page: Page,
  { phone = '+447700900456', name = 'Tom Reyes', address = '1 Lantern Row, London EC1R 9ZA' } = {},
): Promise<void> {
  await startOrderFor(page, 'Delivery', phone);
  await chooseAddress(page, address);
  await page.getByRole('textbox', { name: 'Customer name' }).fill(name);
  await modalButton(page, 'Open delivery tab').tap();
  await expect(orderPanel(page).getByRole('button', { name: 'Edit delivery details' })).toBeEnabled();
}
