import { describe, expect, it } from 'vitest';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { discountAmountMinor } from '@/tabs/model/itemDiscount';
import { lineDiscountTotals, withLineDiscount } from '@/tabs/model/orderLines';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { columnWidth, deckRows, editorLayout, estimatedDeckHeight } from './editorLayout';
import { editorLine, onMenu, openEditor, withOrderedOptions } from './editorLine';
import { editorTotals } from './editorPricing';
import { type EditorState, editorGroups, findGroupOption } from './editorState';
import { editorSummaryLines } from './editorSummary';
import { unfinishedGroup, updateModifier } from './modifierRules';
import { nestedEditorInput, openNestedItem, saveNestedItem } from './nestedEditing';
import { itemKeywords, pressKeyword, selectVariation, toggleOption } from './tweakRules';

type Step = (state: EditorState) => EditorState;

const demo = snapshotOf();
const run = (state: EditorState, steps: Step[]) => steps.reduce((current, step) => step(current), state);

function open(title: string, { line = null as TabDraftItem | null, menu = demo } = {}) {
  const itemsById = buildConfigurableItems(menu);
  const item = withOrderedOptions(itemsById.get(title)!, line);
  return openEditor({ item, itemsById, initialDraft: line });
}

const choose =
  (id: string, quantity = 1): Step =>
  (state) => {
    const { group, option } = findGroupOption(state.item, id)!;
    return updateModifier(state, group, option, quantity);
  };
const vary =
  (group: string, id: string): Step =>
  (state) =>
    selectVariation(state, group, id);
const key =
  (label: string): Step =>
  (state) =>
    pressKeyword(state, itemKeywords(state.item).find((each) => each.label === label)!);
const tap =
  (title: string): Step =>
  (state) =>
    toggleOption(state, title, title);
const configure =
  (id: string, steps: Step[]): Step =>
  (state) => {
    const { group, option } = findGroupOption(state.item, id)!;
    const opened = openNestedItem(state, group, option);
    const inner = nestedEditorInput(opened);
    if (!inner) return opened;
    const nested = openEditor({ item: inner.item, itemsById: state.itemsById, initialDraft: inner.line });
    return saveNestedItem(opened, editorLine(run(nested, steps), inner.line));
  };

const summary = (state: EditorState) =>
  editorSummaryLines(state)
    .map(({ text }) => text)
    .join(' | ');
const soldOut = (...titles: string[]): MenuSnapshot => ({
  ...demo,
  modifiers: demo.modifiers.map((row) =>
    titles.includes(row.title) ? { ...row, status: 'out_of_stock' } : row,
  ),
});

const switchedOff = (title: string): MenuSnapshot => ({
  ...demo,
  modifiers: demo.modifiers.filter((row) => row.title !== title),
});

const dishSoldOut = (...titles: string[]): MenuSnapshot => ({
  ...demo,
  items: demo.items.map((row) => (titles.includes(row.title) ? { ...row, status: 'out_of_stock' } : row)),
});

const CASES: [string, string, Step[], string, number][] = [
  [
    'moves a single choice',
    'Chicken wings',
    [choose('Glaze/Buffalo'), choose('Glaze/Honey and soy')],
    'Honey and soy',
    800,
  ],
  [
    'refuses more in a full group',
    'Chicken wings',
    [choose('Dips/Ranch', 2), choose('Dips/Aioli'), choose('Dips/Aioli', 2)],
    'Dips: Aioli | Dips: Ranch × 2',
    1070,
  ],
  [
    'leaves included and sold-out options alone',
    'Sirloin',
    [choose('Served with/Watercress', 0), choose('Sauce/Bone marrow gravy')],
    'Watercress | Roast tomato',
    2400,
  ],
  [
    'prices options by a shared variation',
    'Margherita',
    [choose('Extra toppings/Nduja', 2), vary('Pizza size', 'Pizza size/14 inch')],
    'Extra toppings: Nduja × 2',
    1900,
  ],
  [
    'prices options by the item’s own variation',
    'Ribeye',
    [vary('Cut', 'Ribeye/12oz'), choose('Sauce/Peppercorn', 5)],
    'Sauce: Peppercorn | Watercress | Roast tomato',
    3650,
  ],
  [
    'applies a keyword to several options',
    'Classic burger',
    [key('No'), tap('onion'), tap('cheese'), tap('garlic'), tap('cheese')],
    'No onion, garlic',
    1200,
  ],
  [
    'prices each kind of keyword',
    'Classic burger',
    [
      tap('bacon'),
      key('Extra'),
      tap('bacon'),
      key('Light'),
      tap('cheese'),
      key('Cut in half'),
      key('on the side'),
      tap('mayo'),
    ],
    'bacon | Extra bacon | Light cheese | Cut in half | mayo on the side',
    1550,
  ],
  [
    'adds a meal’s upgrades',
    'Burger meal',
    [
      configure('Burger/Classic burger', [vary('Patty', 'Patty/Double'), key('Add'), tap('bacon')]),
      configure('Meal side/Skin-on fries', [vary('Size', 'Size/Large')]),
      choose('Drink/Vanilla shake'),
    ],
    'Burger: Classic burger | Add bacon | Patty: Double | Skin-on fries | Size: Large | Drink: Vanilla shake',
    1650 + 300 + 150 + 80 + 200,
  ],
  [
    'opens no new nested item in a full group',
    'Pizza night for two',
    ['Margherita', 'Pepperoni', 'Wild mushroom'].map((pizza) => configure(`Pizzas/${pizza}`, [])),
    'Pizzas: Margherita | Pizzas: Pepperoni | To share: Garlic flatbread | To share: House slaw',
    2800,
  ],
];

describe.each(CASES)('the editor %s', (_name, title, steps, text, unitPrice) => {
  const state = run(open(title), steps);

  it('in the line it makes', () => {
    expect([summary(state), editorLine(state).unitPriceMinor]).toEqual([text, unitPrice]);
  });

  it('and leaves alone what the order panel took off it', () => {
    const line = editorLine(state);
    const free = { mode: 'foc', value: 0, excludeModifiers: true } as const;
    const given = withLineDiscount(line, {
      ...free,
      amountMinor: discountAmountMinor(free, lineDiscountTotals(line)),
    });
    expect(editorLine(open(title, { line: given }), given).totalMinor).toBe(given.totalMinor);
  });

  it('and gives the same line back when that is edited', () => {
    const discount = { mode: 'percent', value: 1000, excludeModifiers: false, amountMinor: 0 } as const;
    const line = { ...editorLine({ ...state, quantity: 3, note: 'Quickly', discount }), expedited: true };
    expect(line.totalMinor).toBe(unitPrice * 3 * 0.9);
    expect(editorLine(open(title, { line }), line)).toEqual(line);
  });
});

it('takes up the prices of a menu that changes while it is open', () => {
  const title = 'Build your own burger';
  const modifiers = demo.modifiers.map((row) => ({ ...row, price_cents: row.price_cents + 100 }));
  const menu = { ...demo, modifiers };
  const steps = [key('Extra'), tap('bacon')];
  const itemsById = buildConfigurableItems(menu);
  const caughtUp = onMenu(run(open(title), steps), itemsById.get(title)!, itemsById);
  const priceOf = (state: EditorState) => editorLine(state).unitPriceMinor;
  expect(priceOf(caughtUp)).toBe(priceOf(run(open(title, { menu }), steps)));
  expect(priceOf(caughtUp)).toBeGreaterThan(priceOf(run(open(title), steps)));
});

describe('required choices', () => {
  it('hold the line up until made, unless the whole group is sold out', () => {
    const scoops = (count: number) => run(open('Ice cream'), [choose('Scoops/Vanilla', count)]);
    const withoutGlazes = soldOut('Buffalo', 'Smoky barbecue', 'Honey and soy');
    expect(
      [scoops(2), scoops(3), open('Chicken wings', { menu: withoutGlazes })].map(
        (state) => unfinishedGroup(state)?.title,
      ),
    ).toEqual(['Scoops', undefined, undefined]);
  });

  // The meal's first burger now has a required bun and cooking.
  const withChoices = (menu: MenuSnapshot): MenuSnapshot => ({
    ...menu,
    modifiers: menu.modifiers.map((row) =>
      row.title === 'Classic burger' ? { ...row, source_item_id: 'Build your own burger' } : row,
    ),
  });

  it('of a nested item open its editor, and drop a stored choice that lacks them', () => {
    const menu = withChoices(demo);
    const asked = run(open('Burger meal', { menu }), [choose('Burger/Classic burger')]);
    expect([asked.openNestedId, summary(asked)]).toEqual(['Burger/Classic burger', 'Skin-on fries']);

    const line = editorLine(run(open('Burger meal'), [configure('Burger/Classic burger', [])]));
    expect(summary(open('Burger meal', { line, menu }))).toBe('Skin-on fries');
  });

  it.each([
    { now: 'sold out', menu: soldOut('Brioche') },
    { now: 'off the menu', menu: switchedOff('Brioche') },
  ])('of a nested item stay made when one of them is $now', ({ menu }) => {
    const bun = configure('Burger/Classic burger', [choose('Bun/Brioche'), choose('Cooking/Rare')]);
    const line = editorLine(run(open('Burger meal', { menu: withChoices(demo) }), [bun]));
    const reopened = open('Burger meal', { line, menu: withChoices(menu) });
    expect(editorLine(reopened, line).modifiers).toEqual(line.modifiers);
  });

  it('that are entirely sold out hold up no meal, and others that are not met leave it usable', () => {
    const breadless = withChoices(soldOut('Brioche', 'Sourdough', 'Gluten-free bun'));
    const fries = 'Skin-on fries';
    for (const [menu, chosen] of [
      [breadless, `Burger: Classic burger | Patty: Single | Cooking: Rare | ${fries}`],
      [withChoices(demo), fries],
    ] as const) {
      const closed = run(open('Burger meal', { menu }), [
        configure('Burger/Classic burger', [choose('Cooking/Rare')]),
      ]);
      expect([closed.openNestedId, summary(closed)]).toEqual([null, chosen]);
    }
  });
});

it('leaves a small tablet several rows of options under a full set of keywords', () => {
  const deck = deckRows(open('Classic burger').item, true);
  const measures = editorLayout({ width: 1024, height: 600 }, 0, estimatedDeckHeight(deck.count, 0));
  expect(deck.keywordRows.flat()).toHaveLength(7);
  expect(measures.optionRows.count).toBe(4);
});

it('fills the window with whole rows', () => {
  const measures = editorLayout({ width: 1280, height: 800 }, 0, estimatedDeckHeight(2, 0));
  expect(measures).toMatchObject({
    contentHeight: 487,
    optionRows: { count: 7 },
    modifierRows: { count: 5, height: 89.4 },
  });
  expect(columnWidth('modifiers', 5, measures.gridWidth)).toBe(260);
});

it.each([
  ['tweaks', 4, 800, 4],
  ['tweaks', 5, 800, 3.5],
  ['modifiers', 4, 1040, 4],
  ['modifiers', 5, 1040, 3.5],
  ['modifiers', 4, 790, 2.5],
] as const)('in %s, of %i columns in %i px it shows %f', (stage, count, gridWidth, inView) => {
  expect(gridWidth / columnWidth(stage, count, gridWidth)).toBeCloseTo(inView);
});

it('heads the summary with the item’s own price, for a paid extra of a nested item has its own line', () => {
  const state = run(open('Burger meal'), [configure('Burger/Classic burger', [key('Add'), tap('bacon')])]);
  expect(editorSummaryLines(state)).toContainEqual(
    expect.objectContaining({ text: 'Add bacon', unitPriceMinor: 150 }),
  );
  expect(editorTotals(state)).toMatchObject({ itemTotalMinor: 1650, totalMinor: 1800 });
});

it('sells no choice whose own dish is sold out, and marks an included one', () => {
  const menu = dishSoldOut('Classic burger', 'Skin-on fries');
  const meal = run(open('Burger meal', { menu }), [choose('Burger/Classic burger')]);
  expect(summary(meal)).toBe('Skin-on fries (out of stock)');
});

it('can be edited after one of its required choices has sold out, which cannot be taken off', () => {
  const pizzas = ['Margherita', 'Pepperoni'].map((pizza) => configure(`Pizzas/${pizza}`, []));
  const line = editorLine(run(open('Pizza night for two'), pizzas));
  const reopened = open('Pizza night for two', { line, menu: soldOut('Pepperoni') });
  expect(unfinishedGroup(reopened)).toBeUndefined();
  expect(editorLine({ ...reopened, quantity: 2 }, line).modifiers).toEqual(line.modifiers);
});

it.each([
  { extra: 'bacon', title: 'Classic burger', steps: [key('Extra'), tap('bacon')] },
  { extra: 'Nduja', title: 'Margherita', steps: [choose('Extra toppings/Nduja', 2)] },
])('keeps $extra and its price on a line, though it has left the menu since', ({ extra, title, steps }) => {
  const line = editorLine(run(open(title), steps));
  expect(editorLine(open(title, { line, menu: switchedOff(extra) }), line)).toEqual(line);
});

it('keeps the extras of guests who ordered by QR code, where staff have quick modifiers, and lets staff change them', () => {
  const groups = ['Dips', 'Served with'].map((modifier_group_id, position) => ({
    item_id: 'Classic burger',
    modifier_group_id,
    position,
  }));
  const menu = { ...demo, itemModifierGroups: [...demo.itemModifierGroups, ...groups] };
  const theirs = open('Classic burger', { menu: { ...menu, itemTweakGroups: [] } });
  const line = editorLine(run(theirs, [choose('Dips/Ranch')]));
  const reopened = open('Classic burger', { line, menu });
  expect(summary(reopened)).toBe('Dips: Ranch | Watercress | Roast tomato');
  expect(editorLine(reopened, line)).toEqual(line);

  const groupsOf = (state: EditorState) => editorGroups(state).map(({ title }) => title);
  expect(groupsOf(run(reopened, [choose('Dips/Ranch', 0)]))).toEqual(['Dips', 'Served with']);
  expect(groupsOf(open('Classic burger', { menu }))).toEqual([]);
});
