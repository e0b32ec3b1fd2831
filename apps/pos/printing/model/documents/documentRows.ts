import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { PRINT_JOB_PLACEHOLDER, PRODUCT_TITLE_SIZE, type ReceiptRow, rowsIf } from '../receipt/receiptRow';
import { kitchenHeadRows } from './kitchenHeadRows';
import { addressParts, collectionNote, dateLabel, statusWord, ticketTitle } from './orderLabels';
import type { OrderPrintSnapshot } from './printDocument';
import type { PrintedPayment } from './printedPayment';

type Page = { order: OrderPrintSnapshot; payment: PrintedPayment; kitchen: boolean };

const labelled = (text: string, right: string | undefined) => rowsIf(right, { text, right, padding: 14 });

function receiptHeadRows({ order, payment }: Page): ReceiptRow[] {
  return [
    ...rowsIf(order.logoUrl, { imageUrl: order.logoUrl }),
    { text: order.restaurantName, bold: true, center: true, size: 28, gap: 12 },
    { text: ticketTitle(order), bold: true, center: true, header: true },
    { text: payment.orderNumber, center: true, size: 20, gap: 24 },
  ];
}

function itemRows({ order, payment, kitchen }: Page): ReceiptRow[] {
  return order.items.flatMap((item) => [
    ...rowsIf(item.expedited, { text: 'PRIORITY', center: true, inverse: true, gap: 8 }),
    {
      text: `${item.quantity} ${item.title}`,
      right: formatMinorCurrency(item.total, payment.currency),
      bold: true,
      size: PRODUCT_TITLE_SIZE,
      gap: 8,
    },
    ...((kitchen ? undefined : item.customerDetailRows) ??
      item.detailRows ??
      item.details.map((line) => ({ text: line.trim(), depth: 1 }))),
    { rule: true, gap: 10 },
  ]);
}

function summaryRows({ order, payment }: Page): ReceiptRow[] {
  const amount = (text: string, minor: number, look?: ReceiptRow) =>
    rowsIf(minor, {
      text,
      right: formatMinorCurrency(minor, payment.currency),
      orderSummary: true,
      padding: 14,
      ...look,
    });
  const servedBy = payment.staffName.trim() || order.staffName.trim() || order.restaurantName;
  return [
    { text: 'Served by', right: servedBy, padding: 14 },
    ...amount(order.taxLabel, payment.taxAmountMinor),
    ...amount('Discount', payment.discountAmountMinor),
    ...amount('Service charge', payment.serviceChargeAmountMinor),
    ...amount('Delivery', order.deliveryFee),
    ...amount('Tip', payment.tipAmountMinor, { icon: 'star', inverse: true, gap: 8 }),
    ...amount('Subtotal', order.subtotal),
    ...amount('TOTAL', payment.totalAmountMinor, { bold: true, gap: 20 }),
    { rule: true },
  ];
}

function customerRows({ order: { delivery }, kitchen }: Page): ReceiptRow[] {
  if (kitchen || !delivery) return [];
  const address = addressParts(delivery.address ?? '').map((part) => part.trim());
  return [
    ...labelled('Customer name', delivery.name?.trim()),
    ...labelled('Customer phone', delivery.phone?.trim()),
    ...labelled('Customer Address', address.join('\n')),
  ];
}

function footerRows({ order, payment, kitchen }: Page): ReceiptRow[] {
  const note = collectionNote(order, payment);
  const merchant = [order.restaurantName, order.merchantAddress].filter(Boolean).join('\n');
  const job = [PRINT_JOB_PLACEHOLDER, order.restaurantCallsign?.trim()].filter(Boolean).join(' · ');
  const smallPrint = { center: true, size: 20 };
  const [first, ...others]: ReceiptRow[] = [
    ...labelled('Transaction ID', payment.transactionId),
    ...rowsIf(!kitchen, { text: 'Merchant', right: merchant, padding: 14 }),
    { text: statusWord(order, payment), bold: true, center: true, size: 40, gap: note ? 8 : 28 },
    ...rowsIf(note, { text: note, center: true, size: 26, gap: 28 }),
    {
      text: `Order placed ${dateLabel(order.placedAt || payment.completedAt, order.timezone)}`,
      ...smallPrint,
    },
    { text: `${kitchen ? 'ID' : 'Order ID'}: ${payment.orderId}`, ...smallPrint },
    { text: job, ...smallPrint, gap: 24 },
    { icon: 'brand', center: true },
  ];
  return [{ ...first, footerStart: true }, ...others];
}

const MARK: ReceiptRow = { bold: true, center: true, size: 18, gap: 12 };
/** Staff change a fired ticket by taking it back and firing it anew, so the second may hold what the first lacks. */
const POSSIBLE_DUPLICATE: ReceiptRow = { text: '*** POSSIBLE DUPLICATE OR CHANGE ***', ...MARK };

/** A kitchen ticket or a customer copy, from top to bottom. */
export function documentRows(order: OrderPrintSnapshot, payment: PrintedPayment, kitchen: boolean) {
  const page = { order, payment, kitchen };
  return [
    ...rowsIf(order.isTest, { text: '*** TEST TRANSACTION ***', ...MARK }),
    ...rowsIf(kitchen && order.mayBeSecondTicket, POSSIBLE_DUPLICATE),
    ...(kitchen ? kitchenHeadRows(order, payment) : receiptHeadRows(page)),
    ...itemRows(page),
    ...rowsIf(order.note.trim(), { text: `NOTE ${order.note}`, padding: 14 }, { rule: true }),
    ...rowsIf(order.utensils, { text: 'Utensils requested', bold: true, center: true }, { rule: true }),
    ...summaryRows(page),
    ...customerRows(page),
    ...labelled('Payment method', payment.paymentMethod),
    ...footerRows(page),
  ];
}
