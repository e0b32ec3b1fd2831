import { button } from '@e2e/support/buttons';
import { longPress } from '@e2e/support/fingers';
import { card, cards, openKitchen } from '@e2e/support/kitchen';
import { itemCard, orderLine } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { expect } from '@playwright/test';

test('drafts and quick tabs are opened and voided from their cards', async ({
  till,
  restaurant,
  skipTime,
}) => {
  const { page, register } = till;
  const { sql, restaurantId } = restaurant;
  async function arrange() {
    await longPress(itemCard(page, 'Calamari'), button(page, 'Arrange view'));
    await button(page, 'Arrange view').tap();
  }
  await arrange();
  await openKitchen(till);
  await button(page, 'Drafts').tap();
  await expect(page.getByText('No draft orders')).toBeVisible();

  const variations = await sql(
    `select id as "variationId", variation_group_id as "variationGroupId" from variations
     where restaurant_id = $1 and title = '14 inch'`,
    [restaurantId],
  );
  await openSampleTab(restaurant, register, [Object.assign(sampleLine('Margherita', 1400), { variations })]);
  const quickTab = await openSampleTab(restaurant, register, [sampleLine('Negroni', 950, 2)], {
    p_fulfillment_type: 'quick_tab',
  });
  await openSampleTab(restaurant, register, []);
  await skipTime(5_000);
  await expect(cards(page)).toHaveText([/#1.*Draft.*Margherita14 inch/, /Quick tab #2.*Negroni£19.00/]);
  await expect(button(page, 'Print kitchen ticket 1')).toBeDisabled();

  await button(card(page, 'Quick tab #2'), 'Void tab').tap();
  await expect(cards(page)).toHaveCount(1);
  expect(await sql.value('select status from tabs where id = $1', [quickTab.id])).toBe('voided');

  await button(card(page, '#1'), 'Edit tab').tap();
  await expect(orderLine(page, 'Margherita')).toBeVisible();

  // Arrange made way for the ticket, and lost nothing.
  await arrange();
  await expect(page.getByText('Arrangement restored')).toBeVisible();
});
