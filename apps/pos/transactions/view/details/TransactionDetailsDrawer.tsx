/*
 * Shows a transaction or an order in a side panel and lets the user move between an order and its
 * payments. Each view is an entry on a stack: links push one, the back button removes one and the
 * last is drawn. Refund states reported by RefundPanel are collected beside the stack, laid over
 * the row being shown and handed to the caller on closing.
 */
import { type ReactNode, useState } from 'react';
import { DragScrollView } from '@/platform/scrolling';
import {
  type AdjustmentPayment,
  type RefundStateUpdates,
  withRefundState,
} from '../../model/refunds/adjustments';
import {
  isProviderPayment,
  type PosTransaction,
  rowOfPayment,
  type TransactionDetail,
} from '../../model/transaction';
import { dateTimeText, formatOrderNumber } from '../../model/transactionText';
import { RefundPanel } from '../refunds/RefundPanel';
import { DetailsFrame } from './DetailsFrame';
import { DetailsHeader } from './DetailsHeader';
import { DetailLink } from './detailParts';
import { ItemsSection } from './ItemsSection';
import { CustomerSection, FulfilmentSection, OrderDetailsSection, PaymentsSection } from './orderSections';
import { PaymentDetailsSection } from './PaymentDetailsSection';
import { SummarySection } from './SummarySection';

export type RenderCustomer = (customerId: string, onClose: () => void) => ReactNode;

interface TransactionDetailsDrawerProps {
  /** Read once. */
  initialDetail: TransactionDetail;
  /** The caller's rows, among which an order's other payments are looked up. */
  rows: readonly PosTransaction[];
  /** Draws a customer's profile. Handed in, since a profile opens this drawer in its turn. */
  renderCustomer?: RenderCustomer;
  /**
   * Gets the refund states learnt while the drawer was open, an empty object if there were none.
   */
  onClose(updates: RefundStateUpdates): void;
}

function headingOf({ row: { order, reference }, order: isOrder }: TransactionDetail) {
  if (!isOrder) return { title: 'Transaction', subtitle: reference };
  return {
    title: `Order ${formatOrderNumber(order.orderNumber)}`,
    subtitle: `Placed ${dateTimeText(order.placedAt, order.locale)}`,
  };
}

export function TransactionDetailsDrawer({
  initialDetail,
  rows,
  renderCustomer,
  onClose,
}: TransactionDetailsDrawerProps) {
  // Never empties, because the back button is offered only while there is more than one entry.
  const [stack, setStack] = useState([initialDetail]);
  const [updates, setUpdates] = useState<RefundStateUpdates>({});
  const [customerOpen, setCustomerOpen] = useState(false);

  const top = stack.at(-1) ?? initialDetail;
  // Laid over the row on each render and not written into the stack, so a refund learnt in one
  // view also shows after going back to an earlier one.
  const row = withRefundState(top.row, updates);
  const detail = { ...top, row };
  const { order } = row;
  const canOpenCustomer = !!order.customerId && !!renderCustomer;

  // Both the frame and the header close through here, so the updates reach the caller either way.
  const close = () => onClose(updates);
  const push = (next: TransactionDetail) => setStack([...stack, next]);
  const back = () => setStack(stack.slice(0, -1));
  // Merges by payment id, a newer report replacing the older one. With A and B known, a report on
  // B leaves A as it was. Building on the known state keeps reports that arrive in quick
  // succession from overwriting each other.
  function learn(payments: AdjustmentPayment[]) {
    const reported = Object.fromEntries(payments.map((payment) => [payment.payment_transaction_id, payment]));
    setUpdates((known) => ({ ...known, ...reported }));
  }
  // Pushes the same row with the flag set, which turns the payment view into the view of its
  // order.
  const orderLink = (
    <DetailLink label={formatOrderNumber(order.orderNumber)} onPress={() => push({ row, order: true })} />
  );

  // Closing the profile only clears the flag, so this drawer stays open at the view it was on.
  const customerDrawer =
    customerOpen && order.customerId && renderCustomer?.(order.customerId, () => setCustomerOpen(false));

  // The scroll view's key needs the flag besides the id, since a payment and its order can share a
  // row: T1:false and T1:true are two views. Refunds appear if the payment shown, or at least one
  // of the order's payments, went through the provider. Only the payment view names a transaction
  // to RefundPanel. The customer section gets no handler when there is no customer id or no way to
  // draw a profile.
  return (
    <DetailsFrame onClose={close} above={customerDrawer}>
      <DetailsHeader
        {...headingOf(detail)}
        closeLabel="Close details"
        onBack={stack.length > 1 ? back : undefined}
        onClose={close}
      />
      {/* Each view starts at its top, and loads its refunds afresh. */}
      <DragScrollView key={`${row.id}:${detail.order}`}>
        <SummarySection detail={detail} />
        <ItemsSection detail={detail} orderLink={orderLink} />
        {detail.order ? (
          <>
            <PaymentsSection
              order={order}
              onOpen={(payment) => push({ row: rowOfPayment(payment, order, rows), order: false })}
            />
            <FulfilmentSection order={order} />
          </>
        ) : (
          <PaymentDetailsSection row={row} orderLink={orderLink} />
        )}
        {(detail.order ? order.payments : [row]).some(isProviderPayment) && (
          <RefundPanel order={order} transactionId={detail.order ? undefined : row.id} onUpdated={learn} />
        )}
        <CustomerSection order={order} onOpen={canOpenCustomer ? () => setCustomerOpen(true) : undefined} />
        {detail.order && <OrderDetailsSection order={order} />}
      </DragScrollView>
    </DetailsFrame>
  );
}
