/*
 * Provides the order items for the sample receipt and the sample kitchen ticket. Small builders
 * turn headings, choices and notes into detail rows, with depth giving the nesting and bold
 * marking the headings. The totals are in minor units, and receiptSample relies on them: its
 * payment amounts have to match their sums.
 */
import type { OrderPrintItem } from '../documents/printDocument';
import type { ReceiptRow } from '../receipt/receiptRow';

/**
 * The total is for the whole line, not per piece: two Hummus are 800 where one is 400. Fields in
 * more come last and replace the defaults.
 */
function item(
  quantity: number,
  title: string,
  total: number,
  more?: Partial<OrderPrintItem>,
): OrderPrintItem {
  return { quantity, title, total, expedited: false, details: [], ...more };
}

/**
 * Heading and choices share one depth, so it is the bold heading that makes textRowHtml start a
 * new run of options.
 */
function group(heading: string, choices: string[], depth = 1): ReceiptRow[] {
  return [{ text: heading, bold: true, depth }, ...choices.map((text) => ({ text, bold: false, depth }))];
}

/**
 * The leading "NOTE " is what textRowHtml looks for when it sets the word in bold and adds the
 * note class.
 */
const note = (text: string): ReceiptRow => ({ text: `NOTE ${text}`, bold: false, depth: 1 });

/**
 * The meal itself sits at depth 1, and its drink, sides and sauce at depth 2.
 */
const meal = (drink: string, sides: string[]) => [
  ...group('Meals', ['Grand Chicken Parmesan Meal']),
  ...group('Drink', [drink], 2),
  ...group('Sides', sides, 2),
  ...group('Sauce', ['Garlic mayo'], 2),
];

export const LAYOUT_PROOF_ITEMS = [
  item(1, 'Hummus', 400),
  item(1, 'Regular Lamb Shish', 950, {
    details: ['Select: Rice', 'Salad: Tomato, lettuce, red cabbage', 'Sauce: Garlic mayo', 'NOTE: No onions'],
  }),
  item(1, 'Regular Margherita Pizza', 850),
];

/** Long names, nested choices, notes and a priority item: all that a kitchen ticket has to make room for. */
export const FULL_DELIVERY_ITEMS = [
  item(1, 'Grand Chicken Parm For Two', 4300, {
    expedited: true,
    detailRows: [
      ...meal('Fizzwell Cola bottle', ['Cheese fries', 'Crispy fries medium']),
      ...meal('Sparkling water', ['Crispy fries medium', 'Sliced apple']),
      note('No onions. Pack each meal separately.'),
    ],
  }),
  item(2, 'Regular Lamb Shish with freshly baked flatbread', 1900, {
    detailRows: [
      ...group('Select', ['Rice']),
      ...group('Salad', ['Tomato, lettuce, red cabbage and cucumber']),
      ...group('Sauce', ['Garlic mayo and chilli sauce on the side']),
    ],
  }),
  item(1, '9pcs Buffalo Wings', 1200, {
    detailRows: [...group('Choose dip', ['Blue cheese style']), note('Extra napkins, please.')],
  }),
  item(1, 'Margherita Pizza', 900, {
    detailRows: [...group('Size', ['Large']), ...group('Extras', ['Mozzarella', 'Fresh basil'])],
  }),
  item(2, 'Hummus', 800),
  item(3, 'Baklava', 1350, { detailRows: [note('Pack desserts separately from hot food.')] }),
];
