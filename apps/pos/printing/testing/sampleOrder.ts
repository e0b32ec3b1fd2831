/*
 * Makes the order, payment and ticket that the printing tests print. Small builders fill in a
 * complete item from a title and a few amounts, `sampleLines` puts them together, and
 * `sampleOrder` turns those lines and a delivery tab into a print snapshot. Each function takes
 * overrides, which are spread last and so win over the defaults.
 */
import type { ConfigurableItem } from '@/menu/model/configurableItem';
import { type TabRow, tabFromRow } from '@/tabs/model/tab';
import type { NestedItem, TabDraftItem, TabDraftItemModifier } from '@/tabs/model/tabDraftItem';
import { type OrderPrintInput, orderPrintSnapshot } from '../model/documents/orderPrintSnapshot';
import type { PrintDocument } from '../model/documents/printDocument';
import type { PrintedPayment } from '../model/documents/printedPayment';

/**
 * Items that do not replace these arrays share them, so a test should pass new ones and not push
 * to them.
 */
const NOTHING_CHOSEN = { variations: [], modifiers: [], tweaks: [], note: null };
const LARGE = [{ variationGroupId: 'size', variationId: 'large' }];

/**
 * The titles double as ids, so two modifiers of the same title have the same `modifierId` and
 * `assignmentId`.
 */
export function modifier(groupTitle: string, modifierTitle: string, more?: Partial<TabDraftItemModifier>) {
  const ids = { assignmentId: modifierTitle, modifierId: modifierTitle, groupId: groupTitle };
  return { ...ids, groupTitle, modifierTitle, quantity: 1, unitPriceMinor: 0, nestedItem: null, ...more };
}

export function nestedItem(title: string, more?: Partial<NestedItem>): NestedItem {
  return { itemId: 'sized', title, addonMinor: 0, summary: '', ...NOTHING_CHOSEN, ...more };
}

/**
 * `totalMinor` also serves as the unit price. A quantity in `more` changes neither of them.
 */
export function line(title: string, totalMinor: number, more?: Partial<TabDraftItem>): TabDraftItem {
  const ids = { id: title, itemId: 'sized' };
  return { ...ids, title, quantity: 1, unitPriceMinor: totalMinor, totalMinor, ...NOTHING_CHOSEN, ...more };
}

/**
 * `without('onion')` reads "No onion". The tweak id is the same for each, and only `modifierId`
 * tells them apart.
 */
const without = (name: string) => ({
  tweakId: 'no',
  modifierId: name,
  text: `No ${name}`,
  unitPriceMinor: 0,
});

/**
 * The two totals, 3580 and 1200, make the 4780 that `sampleOrder` gives as its subtotal. The bacon
 * sits two levels down, as a modifier of the burger that is itself nested in a modifier of the
 * meal.
 */
export const sampleLines = [
  line('Burger meal', 3580, {
    quantity: 2,
    expedited: true,
    modifiers: [
      modifier('Burger', 'Smash burger', {
        nestedItem: nestedItem('Smash burger', {
          variations: LARGE,
          addonMinor: 350,
          tweaks: [without('onion'), without('pickles')],
          modifiers: [modifier('Extras', 'Bacon', { unitPriceMinor: 150 })],
          note: 'Well done',
        }),
      }),
      modifier('Dips', 'Aïoli'),
      modifier('Dips', 'Chipotle', { quantity: 2, unitPriceMinor: 45 }),
    ],
  }),
  line('Margherita', 1200, { variations: LARGE, note: 'Cut in eight' }),
];

/**
 * The builders' item id "sized" leads here through the map in `sampleOrder`, where the chosen
 * "large" of group "size" finds its title.
 */
const sized = {
  variationGroups: [{ id: 'size', options: [{ id: 'large', title: 'Large' }] }],
} as ConfigurableItem;

/** A delivery with a nested item, quick modifiers and notes. */
export function sampleOrder(change?: Partial<OrderPrintInput>, tab?: Partial<TabRow>) {
  const delivery_details = {
    name: 'Ada King Lovelace',
    phone: '+447700900123',
    address: 'Flat 2, 14 Mill Lane\nLeeds\nLS1 4AP',
    instructions: 'Ring twice',
    customerStatus: 'returning',
  };
  const row = {
    id: 'tab',
    tab_number: 12,
    currency: 'GBP',
    opened_at: '2026-12-17T19:05:09Z',
    delivery_details,
  };
  // `tab` changes single columns before the row is converted, while a `tab` within `change`
  // replaces the converted one whole. Amounts are not worked out from the items, so a test that
  // changes `items` has to give a matching `subtotal` too.
  return orderPrintSnapshot({
    restaurantId: 'here',
    restaurantName: 'The Copper Pot',
    restaurantCallsign: 'POT-1',
    merchantAddress: '3 Market Street, Leeds',
    timezone: 'Europe/London',
    staffName: 'Olivia Hart',
    note: 'Nut allergy',
    isTest: false,
    subtotal: 4780,
    deliveryFee: 250,
    taxLabel: 'VAT',
    tab: tabFromRow({ ...row, fulfillment_type: 'delivery', ...tab } as TabRow),
    items: sampleLines,
    configurableItems: new Map([['sized', sized]]),
    ...change,
  });
}

/**
 * The amounts follow from the sample order: 4780 + 250 delivery − 478 discount = 4552 charged,
 * with the tip of 200 that makes 4752, and 5000 in cash leaves 248 change.
 */
export const samplePayment: PrintedPayment = {
  orderId: '7c0f5c0e-52a1-4f0b-9d56-3d1f0a9b6e21',
  orderNumber: '1042',
  transactionId: 'b41d7e6a-0c3f-4a52-8f17-6e2c9d84a5f0',
  currency: 'GBP',
  chargeAmountMinor: 4552,
  cashReceivedAmountMinor: 5000,
  changeGivenAmountMinor: 248,
  tipAmountMinor: 200,
  taxAmountMinor: 759,
  discountAmountMinor: 478,
  serviceChargeAmountMinor: 0,
  totalAmountMinor: 4752,
  completedAt: '2026-12-17T19:09:00Z',
  staffName: '',
  paymentMethod: 'Cash',
  feeAmountMinor: 0,
};

/** A payment's kitchen ticket that says only its name. */
export function ticket(name: string, change?: Partial<PrintDocument>): PrintDocument {
  // The key comes from the name, so two tickets of one name share it unless `change` gives
  // another. `rows` and `lines` carry the same text and have to be changed together.
  const base = { restaurantId: 'here', kind: 'kitchen', reference: name, printType: 'to_go' } as const;
  return { ...base, dedupKey: `cash-kitchen:${name}`, rows: [{ text: name }], lines: [name], ...change };
}
