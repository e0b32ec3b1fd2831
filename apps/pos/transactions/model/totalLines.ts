import type { TransactionDetail } from './transaction';

export interface TotalLine {
  label: string;
  amount: number;
  /** Shown with a minus sign. */
  deducted?: boolean;
  tagged?: boolean;
  emphasised?: boolean;
  /** Has a divider above it. */
  divided?: boolean;
}

const ifAny = (line: TotalLine) => (line.amount > 0 ? [line] : []);

/** What stands under an order's items, and in the payment view what became of the payment. */
export function totalLines({ row, order: isOrderView }: TransactionDetail): TotalLine[] {
  const { order } = row;
  const delivery = { label: 'Delivery fee', amount: order.deliveryFeeAmount };
  const ofOrder = [
    { label: 'Subtotal', amount: order.subtotalAmount },
    ...(isOrderView ? ifAny(delivery) : [delivery]),
    ...ifAny({ label: 'Service fee', amount: order.serviceFeeAmount }),
    ...ifAny({ label: 'Tip', amount: order.tipAmount }),
    ...ifAny({ label: 'Discount', amount: order.discountAmount, deducted: true, tagged: true }),
    { label: order.taxInclusive ? `${order.taxLabel} (included)` : order.taxLabel, amount: order.taxAmount },
    { label: 'Order total', amount: order.totalAmount, emphasised: true, divided: true },
  ];
  if (isOrderView) return ofOrder;
  return [
    ...ofOrder,
    { label: 'Payment amount', amount: row.amount, divided: true },
    ...ifAny({ label: 'Refunded', amount: row.refundedAmount, deducted: true }),
    { label: 'Net amount', amount: row.amount - row.refundedAmount, emphasised: true, divided: true },
  ];
}
