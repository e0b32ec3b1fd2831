/*
 * Opens delivery tabs from the order screen and checks how customer, address and fee come together
 * in the order's total. Each test starts a delivery, fills in the form with the on-screen keys or
 * the keyboard, and compares the panel with what was chosen. Totals are checked on the checkout
 * button and among the saved orders, in pence. The sums rest on Calamari at 850 and olives at 400,
 * with the delivery fee on top.
 */
import {
  callerCard,
  chooseAddress,
  deliveryCost,
  modalButton,
  openDeliveryOrder,
  ringPhone,
  startOrderFor,
} from '@e2e/support/delivery';
import { addItems, checkoutButton, expectSavedTotals, orderPanel } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';

test.use({ seed: { skip: ['floor', 'reservations'] } });

/**
 * The exact name matters: "Customer name" is also the beginning of "Customer name, required" and
 * "Customer name (optional)", the labels that the same field bears in other states.
 */
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const panelButton = (page: Page, name: string) => orderPanel(page).getByRole('button', { name });

test('a new customer gets a delivery, and is known with their fee when they call again', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  await startOrderFor(page, 'Delivery', '44 7700 900456');
  // N, 1, 8, Backspace, 9, Z, B leaves N19ZB, so the keypad's correction is tried along the way.
  for (const key of ['N', '1', '8', 'Backspace', '9', 'Z', 'B']) await modalButton(page, key).tap();
  await expect(field(page, 'Delivery postcode')).toHaveValue('N19ZB');
  await modalButton(page, '2 Juniper Walk, London N1 9ZB').tap();
  await expect(deliveryCost(page)).toContainText('£4.00');
  await modalButton(page, 'Increase delivery cost by £1.00').tap();

  await modalButton(page, 'Open delivery tab').tap();
  await expect(page.getByText('Customer name required')).toBeVisible();
  // The typing below goes to whatever has the focus, so this check is also what makes it land in
  // the name field.
  await expect(field(page, 'Customer name, required')).toBeFocused();
  await page.keyboard.type('Tom Reyes');
  await expect(page.getByText('Enter a name for this delivery order.')).toBeHidden();
  await field(page, 'Delivery instructions').fill('Blue door');
  await modalButton(page, 'Open delivery tab').tap();

  await expect(panelButton(page, 'Edit delivery details')).toContainText(
    'Tom ReyesNew customer+447700900456',
  );
  await addItems(page, 'Calamari');
  await expect(checkoutButton(page)).toContainText('£13.50');
  // 850 for the Calamari and 500 for delivery, which is the quoted £4.00 raised by £1.00.
  await expectSavedTotals(restaurant, [1350]);

  // Recording starts after the first delivery has had its quote, so that only requests made for
  // the returning customer count.
  const quotes = till.recordRequests('delivery-quote');
  const card = await ringPhone(page, '07700 900456');
  await expect(card).toContainText('Tom Reyes · 2 Juniper Walk');
  await card.getByRole('button', { name: 'Delivery' }).tap();
  // The raised fee was kept for this customer; a fresh quote would have said £4.00. The last line
  // of the test confirms that none was asked for.
  await expect(deliveryCost(page)).toContainText('£5.00');
  await expect(field(page, 'Delivery instructions')).toHaveValue('Blue door');
  await modalButton(page, 'Open delivery tab').tap();
  await expect(orderPanel(page).getByText('Returning customer')).toBeVisible();
  await expect(callerCard(page)).toBeHidden();
  await addItems(page, 'Marinated olives');
  // Both orders are still there: the first unchanged, the second with olives at 400 and the
  // remembered fee of 500.
  await expectSavedTotals(restaurant, [1350, 900]);
  expect(quotes).toEqual([]);
});

test('an address out of area blocks the tab, and a late answer changes nothing', async ({ till }) => {
  const { page } = till;
  await startOrderFor(page, 'Delivery', '447700900456');
  await chooseAddress(page, '1 Windmill Rise, St Albans AL1 9ZE');
  await expect(page.getByText('Delivery is unavailable for this address.')).toBeVisible();
  await field(page, 'Customer name').fill('Tom Reyes');
  // The name is filled in beforehand, so that only the address can be what keeps the button
  // disabled.
  await expect(modalButton(page, 'Open delivery tab')).toBeDisabled();

  const late = await till.holdNextAnswer('address-lookup');
  // The field selects the chosen address a moment after it gets the focus, and would select the first letter too.
  await field(page, 'Delivery postcode').focus();
  await field(page, 'Delivery postcode').fill('e');
  await page.keyboard.press('End');
  await page.keyboard.type('14 9zd');
  await expect(field(page, 'Delivery postcode')).toHaveValue('E14 9ZD');
  // Waits until the answer for the first postcode is really held back. Changing the postcode
  // sooner could let the hold catch the lookup for the second one instead.
  await late.held;
  await field(page, 'Delivery postcode').fill('EC1R 9ZA');
  const nearer = modalButton(page, '1 Lantern Row, London EC1R 9ZA');
  await expect(nearer).toBeVisible();
  // Released only once the newer address is on the screen, so the answers arrive in the wrong
  // order and the older one would replace the newer if it were taken in.
  late.release();

  // Back closes the keypad first, and leaves the panel.
  await till.pressBack();
  await expect(modalButton(page, 'Backspace')).toBeHidden();
  await expect(page.getByText('Heron Wharf')).toHaveCount(0);
  await nearer.tap();
  await modalButton(page, 'Open delivery tab').tap();
  await expect(panelButton(page, 'Edit delivery details')).toContainText('1 Lantern Row');
});

test('a delivery is edited, loses its fee, becomes a pickup and a delivery again', async ({
  till: { page },
  restaurant,
}) => {
  // Takes pence: 1100 is looked for as £11.00 on the button and as 1100 in the saved order. The
  // list with one entry also shows that no change of type leaves a second order behind.
  async function expectTotal(minor: number) {
    await expect(checkoutButton(page)).toContainText(`£${(minor / 100).toFixed(2)}`);
    await expectSavedTotals(restaurant, [minor]);
  }
  async function convertTo(type: string) {
    await panelButton(page, 'Change order type').tap();
    await modalButton(page, type).tap();
  }
  await openDeliveryOrder(page);
  await addItems(page, 'Calamari');
  await expectTotal(1100);

  await panelButton(page, 'Edit delivery details').tap();
  await chooseAddress(page, '2 Juniper Walk, London N1 9ZB');
  await modalButton(page, 'Save delivery details').tap();
  await expect(panelButton(page, 'Edit delivery details')).toContainText('2 Juniper Walk');
  // The new address costs 400 instead of the earlier 250, so 1100 becomes 1250.
  await expectTotal(1250);

  await panelButton(page, 'Remove delivery fee').tap();
  await expectTotal(850);
  // Adding the fee again brings back the 400 of the present address, with no need to choose it
  // anew.
  await panelButton(page, 'Add delivery fee').tap();
  await expectTotal(1250);

  await convertTo('Pickup');
  await expect(field(page, 'Customer name (optional)')).toHaveValue('Tom Reyes');
  await modalButton(page, 'Open pickup tab').tap();
  await expectTotal(850);
  await expect(orderPanel(page).getByText('Juniper Walk')).toBeHidden();

  // The pickup dropped the address from the panel and the fee from the total, yet turning back
  // offers the same £4.00 without another choice of address.
  await convertTo('Delivery');
  await expect(deliveryCost(page)).toContainText('£4.00');
  await modalButton(page, 'Open delivery tab').tap();
  await expectTotal(1250);
});
