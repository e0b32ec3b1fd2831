import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { sumBy } from '@/lib/collections';
import { plainLine as line, snapshotOf } from '@/menu/testing/menuFixtures';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import {
  campaignTabDiscount,
  restoredCampaignState,
  withoutCampaignDiscount,
} from '@/tabs/model/tabDiscount';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { campaignOf } from '../../testing/campaignOf';
import { type Campaign, type CampaignConfiguration, REWARD_TYPES } from './campaign';
import { type CampaignPricingOptions, priceCampaigns } from './campaignPricing';

type Terms = Partial<CampaignConfiguration>;

const ITEMS = ['coffee', 'cake', 'tea'];
const snapshot = snapshotOf({
  categories: [{ title: 'Café', items: ITEMS.map((title) => ({ title, price: 1 })) }],
});
const DEFAULTS = {
  now: new Date('2026-06-12T11:30:00Z'),
  delivery: true,
  deliveryFeeMinor: 350,
  promotionCode: '',
  manualDiscountMinor: 0,
};

const price = (campaigns: Campaign[], lines: TabDraftItem[], options: Partial<CampaignPricingOptions> = {}) =>
  priceCampaigns(campaigns, snapshot, lines, { ...DEFAULTS, ...options });
const taken = (each: TabDraftItem) => each.discount?.campaign?.amountMinor ?? 0;
const amountOff = (amountMinor: number): ItemDiscount => ({
  mode: 'amount',
  value: amountMinor,
  amountMinor,
  excludeModifiers: false,
});

describe('one campaign', () => {
  const twoPlusOne: Terms = { rewardType: 'buy-x-get-y', buyQuantity: 2, giftQuantity: 1 };
  const cakeWithCoffee: Terms = { appliesTo: 'items', targetIds: ['coffee'], giftItemId: 'cake' };
  const fiveEach: Terms = { rewardType: 'fixed-price', rewardValue: 5 };

  it.each<[string, Terms, TabDraftItem[], number[]]>([
    [
      'shares a percentage out by line id',
      { rewardValue: 10 },
      [line('c', 'tea', 1), line('a', 'tea', 1000), line('b', 'tea', 500)],
      [1, 99, 50],
    ],
    ['covers a dish that has left the menu', { rewardValue: 10 }, [line('a', 'soup', 1000)], [100]],
    ['rounds a half up', { rewardValue: 10 }, [line('a', 'tea', 1005)], [101]],
    ['stops at its maximum', { rewardValue: 50, maximumDiscount: 2 }, [line('a', 'tea', 1000)], [200]],
    [
      'takes no more than the lines cost',
      { rewardType: 'fixed', rewardValue: 20 },
      [line('a', 'tea', 300)],
      [300],
    ],
    [
      'counts sets of the same item',
      { ...twoPlusOne, giftSameItem: true },
      [line('a', 'tea', 300, 7), line('b', 'cake', 100, 2)],
      [600, 0],
    ],
    [
      'gives the cheapest unit',
      { ...twoPlusOne, giftAnyItem: true },
      [line('a', 'tea', 500, 2), line('b', 'cake', 300)],
      [0, 300],
    ],
    [
      'gives an item that it does not cover',
      { ...twoPlusOne, ...cakeWithCoffee },
      [line('a', 'coffee', 200, 4), line('b', 'cake', 500, 3)],
      [0, 1000],
    ],
    [
      'does not count a covered gift as bought',
      { ...twoPlusOne, giftItemId: 'cake' },
      [line('a', 'cake', 300, 2)],
      [0],
    ],
    [
      'gives a gift with a covered item',
      { rewardType: 'free-item', ...cakeWithCoffee },
      [line('a', 'coffee', 200), line('b', 'cake', 500, 2)],
      [0, 500],
    ],
    [
      'gives no gift without one',
      { rewardType: 'free-item', ...cakeWithCoffee },
      [line('b', 'cake', 500)],
      [0],
    ],
    [
      'caps a fixed price',
      { ...fiveEach, maximumDiscount: 3 },
      [line('x', 'tea', 650, 2), line('y', 'tea', 700)],
      [300, 0],
    ],
    [
      'reads a maximum of 0 as none',
      { ...fiveEach, maximumDiscount: 0 },
      [line('x', 'tea', 650), line('y', 'tea', 400)],
      [150, 0],
    ],
    ['applies at its minimum order', { rewardValue: 10, minimumOrder: 20 }, [line('a', 'tea', 2000)], [200]],
    ['does not apply below it', { rewardValue: 10, minimumOrder: 20 }, [line('a', 'tea', 1999)], [0]],
  ])('%s', (_name, terms, lines, expected) => {
    expect(price([campaignOf('deal', terms)], lines).items.map(taken)).toEqual(expected);
  });
});

describe('several campaigns', () => {
  const campaigns = [
    campaignOf('small', { rewardValue: 5 }),
    campaignOf('exclusive', { rewardValue: 30, combinable: false }),
    campaignOf('coded', { rewardValue: 1, usePromotionCodes: true, promotionCode: 'HELLO' }),
    campaignOf('newcomer', { rewardValue: 40, segment: 'new' }),
    campaignOf('delivery 2', { rewardType: 'free-delivery' }),
    campaignOf('delivery 1', { rewardType: 'free-delivery' }),
  ];

  it.each<[Partial<CampaignPricingOptions>, string[]]>([
    [{}, ['exclusive']],
    [{ promotionCode: ' hello ' }, ['coded', 'small', 'delivery 1']],
    [{ manualDiscountMinor: 1, delivery: false }, ['small']],
    [{ customerStatus: 'new' }, ['newcomer', 'small', 'delivery 1']],
  ])('with %o apply as %o', (options, expected) => {
    expect(price(campaigns, [line('a', 'tea', 10_000)], options).applied.map(({ id }) => id)).toEqual(
      expected,
    );
  });
});

describe('any order under any campaigns', () => {
  const anyLines = fc
    .array(
      fc.tuple(
        fc.constantFrom(...ITEMS),
        fc.nat(3000),
        fc.integer({ min: 1, max: 9 }),
        fc.option(fc.nat(900), { freq: 2 }),
      ),
      { maxLength: 8 },
    )
    .map((rows) =>
      rows.map(([itemId, unitPrice, quantity, off], index) => {
        const plain = line(`line ${index}`, itemId, unitPrice, quantity);
        const discount = off === null ? null : amountOff(Math.min(off, plain.totalMinor));
        return { ...plain, discount, totalMinor: plain.totalMinor - (discount?.amountMinor ?? 0) };
      }),
    );
  const anyCampaigns = fc
    .array(
      fc.record({
        rewardType: fc.constantFrom(...REWARD_TYPES),
        rewardValue: fc.nat(12_000).map((hundredths) => hundredths / 100),
        maximumDiscount: fc.option(fc.nat(30), { freq: 2 }),
        appliesTo: fc.constantFrom('all', 'items'),
        targetIds: fc.subarray(ITEMS),
        combinable: fc.constantFrom(true, true, false),
        buyQuantity: fc.nat(3),
        giftQuantity: fc.nat(3),
        giftAnyItem: fc.boolean(),
        giftSameItem: fc.boolean(),
        giftItemId: fc.constantFrom(...ITEMS),
      }),
      { maxLength: 6 },
    )
    .map((all) => all.map((terms, index) => campaignOf(`deal ${index}`, terms)));
  const holds = (check: (campaigns: Campaign[], lines: TabDraftItem[]) => void) =>
    fc.assert(fc.property(anyCampaigns, anyLines, check), { numRuns: 500 });

  it('adds up to the penny and never takes more than a line costs', () =>
    holds((campaigns, lines) => {
      const { applied, items, deliveryDiscount } = price(campaigns, lines);
      expect(sumBy(items, taken) + deliveryDiscount).toBe(sumBy(applied, (each) => each.amountMinor));
      expect(deliveryDiscount).toBeLessThanOrEqual(DEFAULTS.deliveryFeeMinor);
      for (const { totalMinor, unitPriceMinor, quantity, discount } of items) {
        expect(Number.isInteger(totalMinor) && totalMinor >= 0).toBe(true);
        expect(totalMinor + (discount?.amountMinor ?? 0)).toBe(unitPriceMinor * quantity);
      }
    }));

  it('prices the same when its draft is reopened, in whatever order the lines come', () =>
    holds((campaigns, lines) => {
      const quote = price(campaigns, lines);
      const saved: TabDraftItem[] = JSON.parse(JSON.stringify(quote.items));
      expect(price(campaigns, saved)).toEqual(quote);
      expect(price(campaigns, saved.toReversed()).items.toReversed()).toEqual(quote.items);
      expect(saved.map(withoutCampaignDiscount)).toEqual(lines);
    }));
});

it('saves the tab discount capped, and restores what staff entered', () => {
  const lines = [line('a', 'tea', 3000)];
  expect(campaignTabDiscount(null, lines, false, '', 0)).toBeNull();
  expect(campaignTabDiscount(amountOff(3000), lines, false, '', 0)).toEqual(amountOff(3000));

  const withoutCampaigns = campaignTabDiscount(amountOff(5000), lines, false, '', 0);
  expect(withoutCampaigns?.amountMinor).toBe(3000);
  expect(restoredCampaignState(withoutCampaigns, false).manual).toEqual(amountOff(5000));

  const saved = campaignTabDiscount(amountOff(5000), lines, false, 'HELLO', 350);
  expect(saved?.amountMinor).toBe(3000);
  expect(restoredCampaignState(saved, true)).toEqual({
    manual: amountOff(5000),
    deliveryFeeRemoved: false,
    promotionCode: 'HELLO',
  });
  expect(restoredCampaignState(amountOff(1), true)).toEqual({
    manual: amountOff(1),
    deliveryFeeRemoved: true,
    promotionCode: '',
  });
});
