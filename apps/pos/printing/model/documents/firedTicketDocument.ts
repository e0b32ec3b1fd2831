import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { kitchenDocument } from './orderDocuments';
import type { OrderPrintSnapshot, PrintDocument } from './printDocument';

/** A kitchen copy that the backend hands to the device that asked for it. Amounts are in minor units. */
export type FiredTicketPrint = {
  order_id: string;
  rush: boolean;
  /** As it was sent with the request to fire. */
  print_snapshot: OrderPrintSnapshot;
  result: {
    order_number: string;
    currency: string;
    charge_amount: number;
    tip_amount: number;
    tax_amount: number;
    discount_amount: number;
    service_charge_amount: number;
    total_amount: number;
    completed_at: string;
    staff_name: string;
    ticket_title: string;
  };
};

export const firedDedupKey = (orderId: string) => `pos-fire:${orderId}`;

function paymentToCome({ order_id, result }: FiredTicketPrint): CheckoutPayment {
  return {
    orderId: order_id,
    orderNumber: result.order_number,
    transactionId: '',
    currency: result.currency,
    chargeAmountMinor: result.charge_amount,
    cashReceivedAmountMinor: 0,
    changeGivenAmountMinor: 0,
    tipAmountMinor: result.tip_amount,
    taxAmountMinor: result.tax_amount,
    discountAmountMinor: result.discount_amount,
    serviceChargeAmountMinor: result.service_charge_amount,
    totalAmountMinor: result.total_amount,
    completedAt: result.completed_at,
    staffName: result.staff_name,
    paymentMethod: 'Pay later',
    paymentStatus: 'unpaid',
    feeAmountMinor: 0,
  };
}

export function firedTicketDocument(print: FiredTicketPrint): PrintDocument {
  const { print_snapshot: snapshot, result } = print;
  const order = {
    ...snapshot,
    ticketTitle: result.ticket_title,
    placedAt: result.completed_at,
    items: print.rush ? snapshot.items.map((item) => ({ ...item, expedited: true })) : snapshot.items,
  };
  return {
    ...kitchenDocument(order, paymentToCome(print)),
    reference: result.ticket_title,
    dedupKey: firedDedupKey(print.order_id),
  };
}
