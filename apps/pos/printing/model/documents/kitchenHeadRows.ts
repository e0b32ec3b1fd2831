import type { DeliveryDetails } from '@/tabs/model/tabTypes';
import { type ReceiptRow, rowsIf } from '../receipt/receiptRow';
import { addressParts, scheduledLabel, secondLabel, statusWord, ticketTitle, timeLabel } from './orderLabels';
import type { OrderPrintSnapshot } from './printDocument';
import type { PrintedPayment } from './printedPayment';

const CUSTOMER_STATUS_LABELS = { new: 'New customer', returning: 'Returning customer' };
const DESTINATIONS: Partial<Record<string, string>> = { DELIVERY: 'delivery', 'DINE IN': 'the table' };

function pickupRows(customer: DeliveryDetails): ReceiptRow[] {
  const name = customer.name.trim();
  const phone = customer.phone.trim();
  const instructions = customer.instructions.trim();
  return [
    ...rowsIf(name, { text: name, customerDetail: true, bold: true }),
    ...rowsIf(phone, { text: phone, customerDetail: true }),
    ...rowsIf(instructions, { text: `Instructions: ${instructions}` }),
  ];
}

function deliveryRows(customer: DeliveryDetails): ReceiptRow[] {
  const status = customer.customerStatus ? CUSTOMER_STATUS_LABELS[customer.customerStatus] : '';
  const instructions = customer.instructions.trim();
  return [
    { text: customer.name, right: status, customerDetail: true, bold: true },
    ...addressParts(customer.address).map((text) => ({ text, customerDetail: true })),
    ...rowsIf(instructions, { text: `Delivery instructions: ${instructions}` }),
    { text: customer.phone, customerDetail: true },
  ];
}

function customerRows(order: OrderPrintSnapshot, payment: PrintedPayment): ReceiptRow[] {
  if (!order.delivery) {
    const label = secondLabel(order, payment);
    return rowsIf(label, { text: label });
  }
  // Details stored by other writers may lack the fields that they left empty.
  const { name = '', phone = '', address = '', instructions = '' } = order.delivery;
  const customer = { ...order.delivery, name, phone, address, instructions };
  return order.fulfillment === 'PICKUP' ? pickupRows(customer) : deliveryRows(customer);
}

/** The box at the top of a kitchen ticket, and the scheduled time below it. */
export function kitchenHeadRows(order: OrderPrintSnapshot, payment: PrintedPayment): ReceiptRow[] {
  const placedAt = order.placedAt || payment.completedAt;
  const boxed: ReceiptRow[] = [{ text: payment.orderNumber, size: 20 }, ...customerRows(order, payment)];
  return [
    {
      text: ticketTitle(order),
      right: `${statusWord(order, payment)} • ${timeLabel(placedAt, order.timezone)}`,
      header: true,
      bold: true,
      inverse: true,
      boxStart: true,
      padding: 16,
    },
    ...boxed.map((row, index) => ({
      ...row,
      padding: 12,
      ...(index === boxed.length - 1 && { boxEnd: true, gap: 18 }),
    })),
    ...rowsIf(order.scheduledFor, {
      text: `Scheduled for ${DESTINATIONS[order.fulfillment] ?? 'pickup'}`,
      right: scheduledLabel(order.scheduledFor ?? '', placedAt, order.timezone),
      schedule: true,
      icon: 'alarm',
      gap: 18,
    }),
  ];
}
