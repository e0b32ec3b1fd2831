/*
 * Makes sample print documents from fixed orders: a customer receipt as a layout proof, or a
 * kitchen ticket for a full scheduled delivery. Both start from testOrder and go through the same
 * document builders that they import, then have their reference and dedupKey replaced.
 * receiptSample picks one of them, and rowsWithoutJob prepares its rows for showing without a
 * print job.
 */
import { sumBy } from '@/lib/collections';
import { kitchenDocument, receiptDocument } from '../documents/orderDocuments';
import { type OrderPrintSnapshot, type PrintDocument, rowsOf } from '../documents/printDocument';
import { PRINT_JOB_PLACEHOLDER, type ReceiptRow } from '../receipt/receiptRow';
import { FULL_DELIVERY_ITEMS, LAYOUT_PROOF_ITEMS } from './sampleItems';

type Location = Pick<OrderPrintSnapshot, 'restaurantId' | 'restaurantName' | 'restaurantCallsign'>;

const HOUR_MS = 3_600_000;

/** What the two samples have in common: a test order that was placed and paid by card just now. */
function testOrder(location: Location, id: string, staffName: string) {
  // Read once, so that the order's and the payment's times agree exactly.
  const now = new Date().toISOString();
  return {
    order: { ...location, tabId: id, placedAt: now, staffName, isTest: true, currency: 'GBP' },
    payment: {
      orderId: id,
      transactionId: id,
      completedAt: now,
      staffName,
      currency: 'GBP',
      paymentMethod: 'Card',
      cashReceivedAmountMinor: 0,
      changeGivenAmountMinor: 0,
      feeAmountMinor: 0,
    },
  };
}

function layoutProof(location: Location): PrintDocument {
  // The time in milliseconds sets one preview apart from the next. The same id serves as tab,
  // order and transaction id and as the dedupKey.
  const id = `layout-${Date.now()}`;
  const { order, payment } = testOrder(location, id, '');
  // The amounts are fixed and must follow LAYOUT_PROOF_ITEMS: 400 + 950 + 850 is the subtotal of
  // 2200, and the tip of 50 brings the total to 2250.
  const document = receiptDocument(
    {
      ...order,
      tabNumber: 1,
      tabLabel: 'Layout proof',
      fulfillment: 'TAKEAWAY',
      note: 'Please include napkins.',
      subtotal: 2200,
      deliveryFee: 0,
      taxLabel: 'VAT included',
      items: LAYOUT_PROOF_ITEMS,
    },
    {
      ...payment,
      orderNumber: 'Q001',
      chargeAmountMinor: 2200,
      tipAmountMinor: 50,
      taxAmountMinor: 367,
      discountAmountMinor: 0,
      serviceChargeAmountMinor: 0,
      totalAmountMinor: 2250,
    },
  );
  return { ...document, reference: 'Receipt layout preview', dedupKey: id };
}

function fullDelivery(location: Location): PrintDocument {
  const id = `full-delivery-${Date.now()}`;
  const orderNumber = 'Q245';
  const { order, payment } = testOrder(location, id, 'Robin');
  // The subtotal is summed from the items, but the payment is typed in by hand. Items of 10,450
  // plus 500 delivery, less 1000 discount, plus 150 service charge give the charge of 10,100; the
  // tip of 650 makes 10,750. A changed item price calls for new payment amounts.
  const document = kitchenDocument(
    {
      ...order,
      tabNumber: 245,
      tabLabel: 'Full delivery proof',
      fulfillment: 'DELIVERY',
      delivery: {
        name: 'Ivy Wexford',
        address: '12 Example Street, Flat 4\nWillow House, Second floor\nLondon\nZZ1 1ZZ',
        phone: '00000 000000',
        customerStatus: 'new',
        instructions: '',
      },
      scheduledFor: new Date(Date.now() + HOUR_MS).toISOString(),
      timezone: 'Europe/London',
      utensils: true,
      note: 'Ring the bell, call on arrival and hand the bags to the customer. Keep hot food and cold drinks in separate bags.',
      subtotal: sumBy(FULL_DELIVERY_ITEMS, (item) => item.total),
      deliveryFee: 500,
      taxLabel: 'VAT',
      items: FULL_DELIVERY_ITEMS,
    },
    {
      ...payment,
      orderNumber,
      chargeAmountMinor: 10_100,
      tipAmountMinor: 650,
      taxAmountMinor: 1517,
      discountAmountMinor: 1000,
      serviceChargeAmountMinor: 150,
      totalAmountMinor: 10_750,
    },
  );
  // The order number is removed from the rows and from the lines, so that both forms of the
  // document stay alike. Only an exact match goes; a longer text that contains the number remains.
  return {
    ...document,
    reference: 'Full scheduled delivery preview',
    dedupKey: id,
    rows: rowsOf(document).filter(({ text }) => text !== orderNumber),
    lines: document.lines.filter((line) => line !== orderNumber),
  };
}

/** A made-up customer copy or kitchen ticket. It has no print type, so that no printer leaves it out. */
export function receiptSample(
  restaurantId: string,
  restaurantName: string,
  kitchen = false,
  callsign?: string,
): PrintDocument {
  const location = { restaurantId, restaurantName, restaurantCallsign: callsign };
  // The undefined printType comes after the spread, so it overrides whatever type the document
  // builder set.
  return { ...(kitchen ? fullDelivery : layoutProof)(location), printType: undefined };
}

/** A sample's rows for a page that no job is stored for. */
export function rowsWithoutJob(sample: PrintDocument): ReceiptRow[] {
  // Works on copies and leaves the sample's own rows as they were. A row without text keeps an
  // undefined text.
  return rowsOf(sample).map((row) => ({
    ...row,
    text: row.text?.replace(PRINT_JOB_PLACEHOLDER, 'Print job: SAMPLE'),
  }));
}
