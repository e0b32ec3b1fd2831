/*
 * Times the menu's pure model code on generated data: stored JSON turned into views, campaigns
 * priced against an order, and cards packed into a grid. The input is built outside the timed
 * function, so the medians cover the work itself. It is also computed from indexes and not drawn
 * at random, which keeps its mix of cases the same from one run to the next.
 */
import { generatedMenu } from '@local-backend/testing/generatedMenu';
import { it } from 'vitest';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import { packCards } from '@/menu/model/cardGridLayout';
import { isMenuSnapshot } from '@/menu/model/menuValidation';
import { getCategoryViews, getMenuItemViews, getMenuViews } from '@/menu/model/menuViews';
import { plainLine, snapshotOf } from '@/menu/testing/menuFixtures';
import { REWARD_TYPES } from '@/order/model/campaigns/campaign';
import { priceCampaigns } from '@/order/model/campaigns/campaignPricing';
import { campaignOf } from '@/order/testing/campaignOf';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Menu');

function timeToViews(itemCount: number) {
  const json = JSON.stringify(snapshotOf(generatedMenu(itemCount)));
  // Parsing, validation and the building of items are all timed, since a stored menu passes
  // through each of them on its way to the views. The views themselves are thrown away.
  return medianMs(() => {
    const snapshot: unknown = JSON.parse(json);
    if (!isMenuSnapshot(snapshot)) throw new Error('The generated menu is invalid.');
    const itemsById = buildConfigurableItems(snapshot);
    for (const menu of getMenuViews(snapshot))
      getMenuItemViews(snapshot, getCategoryViews(snapshot, menu), itemsById);
  });
}

it('turns a stored menu into views', async () => {
  // There are four times as many items, so the ratio of the times is divided by 4: 80 ms against
  // 20 ms would give 1, which is linear growth.
  const large = await timeToViews(8000);
  const usual = await timeToViews(2000);
  report('2,000 items from JSON to all views', usual, { budget: 100, unit: 'ms' });
  // Quadratic growth would give 4; a larger heap alone gives more than 1.
  report('Time per item, 8,000 against 2,000 items', large / usual / 4, { budget: 2, unit: '×' });
});

it('prices campaigns', async () => {
  const snapshot = snapshotOf(generatedMenu(2000));
  // Line n names every seventh dish, from Dish 1 to Dish 694, so all of them lie within the 2,000
  // generated. Prices run from 500 to 1,787, and quantities go round from 1 to 4.
  const lines = Array.from({ length: 100 }, (_, n) =>
    plainLine(`line ${n}`, `Dish ${1 + n * 7}`, 500 + n * 13, 1 + (n % 4)),
  );
  // The remainders mix the cases: of every five campaigns three apply to all and two to a
  // category, every fourth gives the same item, and number 10 alone gives any item.
  const campaigns = Array.from({ length: 30 }, (_, n) =>
    campaignOf(`deal ${n}`, {
      rewardType: REWARD_TYPES[n % REWARD_TYPES.length],
      rewardValue: 5,
      appliesTo: n % 5 < 3 ? 'all' : 'categories',
      targetIds: [`Category ${1 + (n % 14)}`],
      buyQuantity: 9,
      giftSameItem: n % 4 === 0,
      giftAnyItem: n === 10,
      giftItemId: 'Dish 8',
    }),
  );
  const options = {
    now: Date.now(),
    delivery: true,
    deliveryFeeMinor: 350,
    promotionCode: '',
    manualDiscountMinor: 0,
  };
  const time = await medianMs(() => priceCampaigns(campaigns, snapshot, lines, options));
  report('Pricing 100 lines against 30 campaigns', time, { budget: 4, unit: 'ms' });
});

it('packs cards', async () => {
  // Widths go from 0.5 to 2.5 and heights from 0.5 to 2, in steps of a half. Cycles of 5 and 4
  // share no factor, so all 20 sizes turn up, 15 times each.
  const cards = Array.from({ length: 300 }, (_, n) => ({
    id: `card ${n}`,
    widthSpan: (1 + (n % 5)) / 2,
    heightSpan: (1 + (n % 4)) / 2,
  }));
  const time = await medianMs(() => packCards(cards, 5, 5, 190, 125, 680));
  report('Packing 300 mixed cards', time, { budget: 4, unit: 'ms' });
});
