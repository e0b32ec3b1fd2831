import { describe, expect, test } from 'vitest';
import type { TabDraftItemModifier } from '@/tabs/model/tabDraftItem';
import {
  line,
  modifier,
  nestedItem,
  sampleLines,
  sampleOrder,
  samplePayment,
} from '../../testing/sampleOrder';
import type { ReceiptRow } from '../receipt/receiptRow';
import { titleWithVariations } from './itemTitles';
import { automaticOnlineDocument, storedOrderSnapshot } from './onlineOrderDocument';
import { kitchenDocument, receiptDocument } from './orderDocuments';

const outline = (rows: ReceiptRow[] = []) =>
  rows.map(({ depth = 1, text, right }) => `${'>'.repeat(depth - 1)}${text}${right ? ` ${right}` : ''}`);

function chainOf(levels: number): TabDraftItemModifier[] {
  if (levels === 0) return [];
  return [modifier('Next', 'Box', { nestedItem: nestedItem('Box', { modifiers: chainOf(levels - 1) }) })];
}

describe('a tab', () => {
  test('is compact for the kitchen and itemised for the customer, at the same prices', () => {
    const [meal] = sampleOrder().items;
    expect(outline(meal!.detailRows)).toEqual([
      'Burger',
      'Large Smash burger £4.00',
      '>No onion, pickles',
      '>Extras Bacon £3.00',
      '>NOTE Well done',
      'Dips Aïoli, 2 x Chipotle £1.80',
    ]);
    expect(outline(meal!.customerDetailRows)).toEqual([
      'Burger',
      'Large Smash burger £4.00',
      '>No onion',
      '>No pickles',
      '>Extras',
      '>Bacon £3.00',
      '>NOTE Well done',
      'Dips',
      'Aïoli',
      '2 x Chipotle £1.80',
    ]);
  });

  test('keeps each quantity beside its own name, after one in Arabic or Hebrew', () => {
    const sauces = [modifier('صلصة', 'חריף'), modifier('صلصة', 'Chilli', { quantity: 3 })];
    const [kebab] = sampleOrder({ items: [line('Kebab', 900, { modifiers: sauces })] }).items;
    expect(outline(kebab!.detailRows)).toEqual(['صلصة חריף, \u20683 x Chilli\u2069']);
  });

  test('prints a customer copy from top to bottom', () => {
    const order = sampleOrder({ items: [line('Soup', 650)] });
    const { lines, rows, dedupKey, printType } = receiptDocument(order, samplePayment);
    expect(lines.filter((text) => !text.startsWith('---'))).toEqual([
      'The Copper Pot',
      'DELIVERY #12 · Ada L',
      '1042',
      '1 Soup: £6.50',
      'NOTE Nut allergy',
      'Served by: Olivia Hart',
      'VAT: £7.59',
      'Discount: £4.78',
      'Delivery: £2.50',
      'Tip: £2.00',
      'Subtotal: £47.80',
      'TOTAL: £47.52',
      'Customer name: Ada King Lovelace',
      'Customer phone: +447700900123',
      'Customer Address: Flat 2 14 Mill Lane Leeds LS1 4AP',
      'Payment method: Cash',
      `Transaction ID: ${samplePayment.transactionId}`,
      'Merchant: The Copper Pot 3 Market Street, Leeds',
      'CASH',
      'Order placed 17/12/26 07:05:09 PM',
      `Order ID: ${samplePayment.orderId}`,
      '{{printJob}} · POT-1',
      '',
    ]);
    expect(rows!.find((row) => row.footerStart)!.text).toBe('Transaction ID');
    expect([dedupKey, printType]).toEqual([`receipt:${samplePayment.transactionId}`, 'delivery']);
  });

  test.each([
    [{ fulfillment_type: 'to_go', delivery_details: null }, ['TAKEAWAY #12', '1042']],
    [
      { fulfillment_type: 'dine_in', delivery_details: null, session_ticket_number: 2 },
      ['DINE IN #2', '1042', 'Tab 12'],
    ],
    [
      { fulfillment_type: 'pickup' },
      ['PICKUP #12 · Ada L', '1042', 'Ada King Lovelace', '+447700900123', 'Instructions: Ring twice'],
    ],
  ] as const)('of %j heads its kitchen ticket with %j', (tab, boxed) => {
    const rows = kitchenDocument(sampleOrder({}, tab), samplePayment).rows!;
    expect(rows.slice(0, rows.findIndex((row) => row.boxEnd) + 1).map((row) => row.text)).toEqual(boxed);
    expect(rows[0]!.right).toBe('CASH • 7:05 PM');
  });

  test.each([
    ['2026-12-17T23:30:00Z', '11:30 PM'],
    ['2026-12-18T19:05:00Z', 'Fri 18 Dec 7:05 PM'],
  ])('wanted at %s is scheduled for %s', (scheduledFor, label) => {
    const { rows } = kitchenDocument({ ...sampleOrder(), scheduledFor }, samplePayment);
    expect(rows).toContainEqual(expect.objectContaining({ text: 'Scheduled for delivery', right: label }));
  });

  test('keeps a dish’s title when its variation has left the menu, and has one within a meal looked up', () => {
    const [meal, pizza] = sampleOrder({ configurableItems: new Map() }).items;
    expect(pizza!.title).toBe('Margherita');
    expect(JSON.stringify(meal!.detailRows)).toContain(
      'Option: selection unavailable - check original order Smash burger',
    );
  });

  test('is refused when it cannot be printed truly', () => {
    const nested = (levels: number) => () =>
      sampleOrder({ items: [line('Box', 0, { modifiers: chainOf(levels) })] });
    expect(nested(7)).not.toThrow();
    expect(nested(8)).toThrow('Item nesting is too deep');
    expect(() => kitchenDocument(sampleOrder({ items: [] }), samplePayment)).toThrow('no items to print');
  });
});

test.each([
  ['Margherita', ['Large', 'Thin'], 'Large Thin Margherita'],
  ['Large Margherita', ['large'], 'Large Margherita'],
  ['Enlarged pie', ['Large'], 'Large Enlarged pie'],
  ['Pizza', ["12''", ' '], '12" Pizza'],
])('%s with %j is titled %s', (title, variations, expected) => {
  expect(titleWithVariations(title, variations)).toBe(expected);
});

describe('an order of the backend', () => {
  const feed = { variations: [{ id: 'large', title: 'Large' }], groups: [{ id: 'size', title: 'Size' }] };
  const paid = {
    id: 't1',
    type: 'payment',
    status: 'succeeded',
    captured_amount: 900,
    payment_method: 'apple-pay',
  };
  const row = {
    id: 'o1',
    order_source: 'storefront',
    fulfillment_type: 'delivery',
    payment_status: 'not_paid',
    currency: 'GBP',
    customer_total_amount: 900,
    placed_at: '2026-06-12T12:00:00Z',
    order_items: [{ title_snapshot: 'Burger meal', quantity: 2, configuration_snapshot: sampleLines[0] }],
  };

  test('prints its lines as the tab did, and names a variation that is gone', () => {
    const [meal] = storedOrderSnapshot(row, feed).items;
    const { detailRows, customerDetailRows } = sampleOrder().items[0]!;
    expect(meal).toMatchObject({ detailRows, customerDetailRows });
    expect(automaticOnlineDocument(row, { ...feed, variations: [] }).lines).toContain(
      'Size: selection unavailable - check original order Smash burger: £4.00',
    );
    const order_items = [{ title_snapshot: 'Large pizza', configuration_snapshot: sampleLines[1] }];
    const titleOn = (origin: object) =>
      storedOrderSnapshot({ ...row, order_items, ...origin }, { ...feed, variations: [] }).items[0]!.title;
    expect(titleOn({ order_source: 'pos', pos_tab_id: 't1' }), 'rung up at a till').toBe('Large pizza');
    expect(titleOn({ order_source: 'partner' })).toMatch(/selection unavailable.* Large pizza$/);
  });

  test.each([
    [{}, ['NOT PAID', 'Pay on delivery', 'Order placed 12/06/26 12:00:00 PM']],
    [{ fulfillment_snapshot: { pay_later: true } }, ['Payment method: Pay later']],
    [{ payment_transactions: [paid] }, ['PAID', 'Payment method: Apple Pay', 'Transaction ID: t1']],
    [{ payment_transactions: [{ ...paid, captured_amount: 899 }] }, ['NOT PAID', 'Transaction ID: t1']],
    [{ payment_transactions: [{ ...paid, refunded_amount: 900 }] }, ['REFUNDED']],
    [{ payment_transactions: [{ ...paid, refunded_amount: 100 }] }, ['PAID']],
    [{ pos_tab_id: 'tab', payment_transactions: [{ ...paid, payment_method: 'cash' }] }, ['CASH']],
  ])('with %j says %j', (change, lines) => {
    expect(automaticOnlineDocument({ ...row, ...change }, feed).lines).toEqual(expect.arrayContaining(lines));
  });

  test('that is paid but lists no payment is not printed', () => {
    expect(() => automaticOnlineDocument({ ...row, payment_status: 'payment_confirmed' }, feed)).toThrow(
      'Payment details are missing',
    );
  });
});
