import { describe, expect, it } from 'vitest';
import { entryValue, loadEntry, typeKey } from '@/lib/amountEntry';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { type DiscountMode, discountAmountMinor } from '@/tabs/model/itemDiscount';
import { groupedTweakSummaries, prepSummaryLine, tweakFirstSummaryLines } from '@/tabs/model/summaries';
import type { TweakSelection } from '@/tabs/model/tabDraftItem';
import { initialNestedItems, lineModifier } from './nestedItems';

const items = buildConfigurableItems(snapshotOf());

describe('a configurable item', () => {
  it.each([
    ['Margherita', [1000, 1400]],
    ['Prosciutto and rocket', [1400, 1900]],
    ['Harbour lager', [620, 330]],
  ])('%s has variations at %j, and starts from the lowest', (title, prices) => {
    const { variationGroups, basePriceMinor } = items.get(title)!;
    expect(variationGroups[0]?.options.map((option) => option.priceMinor)).toEqual(prices);
    expect(basePriceMinor).toBe(Math.min(...prices));
  });

  it('gets default nested items only where nobody has to choose and nothing leads back to it', () => {
    const inside = (...titles: string[]) => titles.map((title) => ({ title, isItem: true }));
    const menu = buildConfigurableItems(
      snapshotOf({
        variationGroups: { Size: { Large: 80, Small: 0 } },
        categories: [
          {
            title: 'All',
            items: [
              { title: 'Box', price: 1000, groups: ['Contents'] },
              { title: 'Fries', price: 300, variations: [{ group: 'Size' }] },
              { title: 'Steak', price: 900, groups: ['Cooking'] },
              { title: 'Loop', price: 1, groups: ['Back'] },
            ],
          },
        ],
        modifierGroups: [
          { title: 'Contents', included: true, options: inside('Fries', 'Steak', 'Loop') },
          { title: 'Cooking', min: 1, options: [{ title: 'Rare' }] },
          { title: 'Back', included: true, options: inside('Box') },
        ],
      }),
    );
    expect(Object.values(initialNestedItems(menu.get('Box')!, menu))).toMatchObject([
      { itemId: 'Fries', addonMinor: 80, summary: 'Selections complete' },
    ]);
  });
});

describe('summaries', () => {
  const tweak = (text: string, tweakId: string, more: Partial<TweakSelection> = {}) => ({
    text,
    tweakId,
    modifierId: text,
    unitPriceMinor: 10,
    ...more,
  });
  const aside = { keywordLabel: 'on the side', keywordPlacement: 'append' } as const;

  it('merge the uses of one keyword, even when they were stored without its label', () => {
    const lines = groupedTweakSummaries([
      tweak('No onion', 'no'),
      tweak('Mayo on the side', 'side', aside),
      tweak('No rush', 'alone', { modifierId: null }),
      tweak('No garlic', 'no'),
      tweak('Ketchup on the side', 'side', aside),
    ]);
    expect(lines.map(({ text, unitPriceMinor }) => [text, unitPriceMinor])).toEqual([
      ['No onion, garlic', 20],
      ['Mayo, Ketchup on the side', 20],
      ['No rush', 10],
    ]);
  });

  it('put quick modifiers first, and keep hidden group titles from the kitchen', () => {
    expect(
      tweakFirstSummaryLines('Size: Large · No onion · Selections complete', [tweak('No onion', 'no')]),
    ).toEqual(['No onion', 'Size: Large']);
    const glaze = items.get('Chicken wings')!.modifierGroups[0]!;
    const chosen = [
      lineModifier(glaze, glaze.options[0]!, { quantity: 1, unitPriceMinor: 0, nestedItem: null }),
    ];
    expect(['Glaze: Buffalo', 'Dips: Ranch'].map((line) => prepSummaryLine(line, chosen))).toEqual([
      'Buffalo',
      'Dips: Ranch',
    ]);
  });
});

describe('a discount', () => {
  it.each<[DiscountMode, number, boolean, number]>([
    ['percent', 1250, false, 125],
    ['percent', 15_000, true, 800],
    ['amount', 5000, false, 999],
    ['fixed_price', 700, true, 100],
    ['fixed_price', 1200, false, 0],
    ['foc', 0, true, 800],
  ])('of %s %d, excluding modifiers: %s, takes %d off 800 + 199', (mode, value, excludeModifiers, amount) => {
    expect(
      discountAmountMinor({ mode, value, excludeModifiers }, { baseTotalMinor: 800, grossTotalMinor: 999 }),
    ).toBe(amount);
  });

  it.each([
    [0, '12.5', 1250],
    [0, '12.567', 1256],
    [1275, '.5', 1250],
    [1275, '.<9', 1279],
    [1275, '.<<<3', 12_300],
    [0, '00123456789', 123_456_700],
    [500, '<<7', 700],
  ])('of %d becomes, after typing %s, %d', (loaded, keys, value) => {
    const named = [...keys].map((key) => ({ '.': 'decimal', '<': 'delete' })[key] ?? key);
    expect(entryValue(named.reduce((entry, key) => typeKey(entry, key), loadEntry(loaded)))).toBe(value);
  });
});
