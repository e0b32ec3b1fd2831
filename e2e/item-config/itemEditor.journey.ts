import { button } from '@e2e/support/buttons';
import { centreOf, tapQuickly } from '@e2e/support/fingers';
import { expectSavedTotals, itemCard, orderLine, railRow, tapItem } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { pressDigits } from '@e2e/support/till';
import { expect, type Page } from '@playwright/test';

const editorOf = (page: Page, title: string) => page.getByRole('dialog', { name: `Add tweaks to ${title}` });
const choose = (page: Page, title: string) =>
  page.getByRole('radio', { name: new RegExp(`^${title}`) }).tap();

async function press(page: Page, ...names: (string | RegExp)[]) {
  for (const name of names) await button(page, name).last().tap();
}

test('required groups hold the line up, and editing it restores every choice', async ({
  till,
  restaurant,
}) => {
  const { page } = till;
  const editor = editorOf(page, 'Ribeye');
  await tapItem(page, 'Grill', 'Ribeye');
  await choose(page, '12oz');
  await choose(page, 'Rare');
  const placeOfSides = async () => (await button(page, 'Select Side').boundingBox())!.x;
  const placeBefore = await placeOfSides();
  await press(page, /^Complete required selections/);
  await expect.poll(placeOfSides).toBeLessThan(placeBefore);
  await press(page, 'Select Side');
  await choose(page, 'Truffle chips');
  await till.pressBack();
  await press(page, 'Increase item quantity', 'Add note');
  await page.getByRole('textbox', { name: 'Add note' }).fill('  Birthday ');
  await page
    .getByRole('dialog', { name: 'Add a note to this item' })
    .getByRole('button', { name: 'Add note', exact: true })
    .tap();

  await editor.getByRole('button', { name: 'Add discount' }).tap();
  await pressDigits(page, '12');
  await press(page, 'Enter decimals');
  await pressDigits(page, '5');
  await expect(button(page, 'Discount value')).toHaveText('£12.50Max £68.00');
  await press(page, 'Apply discount');
  await expect(button(page, 'Edit discount')).toHaveText('−£12.50');
  const configured = await editor.getByRole('listitem').allTextContents();
  await press(page, 'Add to tab £58.50');
  await expectSavedTotals(restaurant, [5850]);

  await orderLine(page, '12oz Ribeye').tap();
  await press(page, 'Edit order item');
  await expect(editor.getByRole('listitem')).toHaveText(configured);
  await expect(editor.getByRole('radio', { checked: true })).toHaveText([/^12oz/, /^Rare/, /^Truffle chips/]);
  await expect(button(page, 'Edit note')).toHaveText('Birthday');
  await expect(button(page, 'Done £58.50')).toBeEnabled();

  await press(page, 'Decrease item quantity');
  await press(page, 'Remove item and close');
  await expect(orderLine(page, '12oz Ribeye')).toHaveCount(0);
});

test('keywords combine with options, required groups follow, and the next dish can be tapped at once', async ({
  till: { page },
}) => {
  await railRow(page, 'Burgers').tap();
  const nextDish = await centreOf(itemCard(page, 'Halloumi burger'));
  await itemCard(page, 'Build your own burger').tap();
  await press(page, 'No', 'onion', 'garlic', 'Extra', /^bacon/, /^Next/);
  await choose(page, 'Brioche');
  await choose(page, 'Well done');
  await tapQuickly(page, 250, await centreOf(button(page, 'Add to tab £13.00')), nextDish);
  await expect(editorOf(page, 'Halloumi burger')).toBeVisible();
  await press(page, /^Add to tab/);
  await expect(orderLine(page, 'Single Build your own burger')).toContainText('No onion, garlic');
});

test('a meal’s nested editor adds its upgrade to the price', async ({ till: { page }, restaurant }) => {
  await restaurant.sql(`update items set status = 'out_of_stock' where id = $1`, [
    restaurant.seeded.menu.items['Beetroot burger'],
  ]);
  await tapItem(page, 'Meal deals', 'Burger meal');
  await expect(page.getByRole('radio', { name: /^Beetroot burger/ })).toBeDisabled();
  await choose(page, 'Classic burger');
  await choose(page, 'Double');
  await expect(button(page, 'Increase item quantity')).toBeDisabled();
  await press(page, 'Done £15.00', 'Select Drink');
  await choose(page, 'Cola');
  await press(page, 'Back to item', 'Add to tab £19.50');
  await expect(orderLine(page, 'Burger meal')).toContainText('Double');
  await expectSavedTotals(restaurant, [1950]);
});
