import { button } from '@e2e/support/buttons';
import { centreOf, longPress, touch } from '@e2e/support/fingers';
import { itemCard, orderPanel, railRow } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';

async function chooseForItem(page: Page, title: string, action: string) {
  await longPress(itemCard(page, title), button(page, 'Arrange view'));
  await button(page, action).tap();
}

/** The first page's cards, each with its colour, in reading order. */
function cardsShown(page: Page) {
  return page
    .getByRole('group', { name: 'Items' })
    .getByRole('button')
    .evaluateAll((cards) =>
      cards
        .map((card) => ({ card, box: card.getBoundingClientRect() }))
        .filter(({ box }) => box.top > 0 && box.top < 700)
        .sort((a, b) => a.box.top - b.box.top || a.box.left - b.box.left)
        .map(({ card }) => `${card.ariaLabel} ${getComputedStyle(card.firstElementChild!).backgroundColor}`),
    );
}

/** Undefined while the arrange view takes the grid's place. */
const widthOf = async (page: Page, title: string) => (await itemCard(page, title).boundingBox())?.width;

test('an item sells out on every device, and takes a new name and price', async ({ till, newTill }) => {
  const { page } = till;
  const other = await newTill({ name: 'Bar' });
  await chooseForItem(page, 'Burrata', '86 item');
  for (const device of [till, other]) {
    await expect(itemCard(device.page, 'Burrata')).toHaveAccessibleName(/out of stock$/);
    await itemCard(device.page, 'Burrata').tap();
    await expect(orderPanel(device.page)).toContainText('No active tab');
  }
  await chooseForItem(page, 'Burrata', 'Restore item');
  await expect(itemCard(other.page, 'Burrata')).toHaveAccessibleName('Burrata, £9.00');

  await chooseForItem(page, 'Burrata', 'Edit name');
  await page.getByRole('textbox', { name: 'Edit name' }).fill('Smoked burrata');
  await button(page, 'Save').tap();
  await expect(itemCard(page, 'Smoked burrata')).toBeVisible();

  await railRow(page, 'Pizza').tap();
  await chooseForItem(page, 'Margherita', 'Edit price');
  await page.getByRole('button', { name: / · / }).first().tap();
  const price = page.getByRole('textbox', { name: 'Edit price' });
  await price.fill('4.999');
  await button(page, 'Save').tap();
  // The sheet covers the screen's own notices.
  const advice = page.getByRole('dialog').getByText('Enter a valid price with up to two decimal places.');
  await expect(advice.first()).toBeVisible();
  const isCutOff = advice.first().evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
  expect(await isCutOff).toBe(false);
  await price.fill('5');
  await button(page, 'Save').tap();
  await expect(itemCard(page, 'Margherita')).toHaveAccessibleName(/originally £5\.00/);
  await expect(page.getByText('Could not edit price')).toHaveCount(0);
});

test('cards are dragged, resized and coloured, kept through a failed save, and reach another device', async ({
  till,
  newTill,
  skipTime,
}) => {
  const { page } = till;
  await itemCard(page, 'Padrón peppers').waitFor();
  const oneCell = (await widthOf(page, 'Padrón peppers'))!;
  await chooseForItem(page, 'Padrón peppers', 'Arrange view');
  await button(page, 'Width 3 cells').tap();
  await button(page, 'Height 3 cells').tap();
  await expect.poll(() => widthOf(page, 'Padrón peppers')).toBeGreaterThan(3 * oneCell);

  const start = await centreOf(itemCard(page, 'Marinated olives'));
  const finger = await touch(page, start);
  await finger.moveTo([{ x: start.x, y: 690 }]);
  await expect(itemCard(page, 'Scallops')).toBeInViewport({ ratio: 1 });
  await skipTime(100);
  await finger.moveTo([{ x: start.x + 10, y: 690 }], 2);
  await finger.lift();
  await expect(itemCard(page, 'Marinated olives')).toBeInViewport({ ratio: 1 });
  await expect(itemCard(page, 'Padrón peppers')).not.toBeInViewport();

  await till.goOffline();
  await button(page, 'Save').tap();
  await expect(page.getByText('Arrangement not saved')).toBeVisible();
  await till.goOnline();
  await till.restart();
  await till.unlock();
  await chooseForItem(page, 'Calamari', 'Arrange view');
  await expect(page.getByText('Arrangement restored')).toBeVisible();
  await expect.poll(async () => (await cardsShown(page))[0]).toMatch(/^Padrón peppers/);
  await expect.poll(() => widthOf(page, 'Padrón peppers')).toBeGreaterThan(3 * oneCell);

  for (const layout of ['Mosaic', 'Sections', 'Random', 'Bricks']) {
    await button(page, `Apply ${layout} layout to this category`).tap();
  }
  await page.getByRole('tab', { name: 'Colors' }).tap();
  for (const scheme of ['Monochromatic', 'Bauhaus', 'Gradient', 'De Stijl', 'Easy to match', 'Pastels']) {
    const before = await cardsShown(page);
    await button(page, scheme).tap();
    await expect.poll(() => cardsShown(page)).not.toEqual(before);
  }
  const other = await newTill({ name: 'Bar' });
  await itemCard(other.page, 'Calamari').waitFor();
  await button(page, 'Save').tap();
  await expect(orderPanel(page)).toBeVisible();

  await other.page.getByRole('button', { name: 'Refresh' }).tap();
  await expect.poll(() => cardsShown(other.page)).toEqual(await cardsShown(page));
});
