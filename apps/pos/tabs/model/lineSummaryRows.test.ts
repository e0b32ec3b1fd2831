import { expect, it } from 'vitest';
import { plainLine } from '@/menu/testing/menuFixtures';
import { lineSummaryRows } from './lineSummaryRows';
import type { NestedItem, TabDraftItemModifier } from './tabDraftItem';

const modifier = (groupTitle: string, modifierTitle: string, unitPriceMinor: number, rest = {}) =>
  ({
    groupTitle,
    modifierTitle,
    unitPriceMinor,
    quantity: 1,
    nestedItem: null,
    ...rest,
  }) as TabDraftItemModifier;
const extra = (name: string, unitPriceMinor: number) => ({
  tweakId: 'extra',
  modifierId: name,
  text: `Extra ${name}`,
  unitPriceMinor,
});

it("lists a meal's choices with what each adds to three of them", () => {
  const burger = {
    summary: 'Cheese: Stilton · Extra bacon',
    tweaks: [extra('bacon', 150)],
    modifiers: [modifier('Cheese', 'Stilton', 80, { includeKeywordsInPrep: false })],
  } as NestedItem;
  const rows = lineSummaryRows({
    ...plainLine('a', 'meal', 1500, 3),
    tweaks: [extra('mayo', 20), extra('ketchup', 30)],
    modifiers: [modifier('Main', 'Burger', 100, { quantity: 2, nestedItem: burger })],
  });
  expect(rows.map(({ level, text, priceMinor }) => [level, text, priceMinor])).toEqual([
    [0, 'Extra mayo, ketchup', 150],
    [0, 'Main: Burger × 2', 600],
    [1, 'Extra bacon', 450],
    [1, 'Stilton', 240],
  ]);
});
