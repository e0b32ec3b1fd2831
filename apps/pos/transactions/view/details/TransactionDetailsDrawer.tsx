import { type ReactNode, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { DragScrollView } from '@/platform/scrolling';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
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
import { formatOrderNumber } from '../../model/transactionText';
import { RefundPanel } from '../refunds/RefundPanel';
import { DetailsHeader } from './DetailsHeader';
import { DetailLink } from './detailParts';
import { ItemsSection } from './ItemsSection';
import { CustomerSection, FulfilmentSection, OrderDetailsSection, PaymentsSection } from './orderSections';
import { PaymentDetailsSection } from './PaymentDetailsSection';
import { SummarySection } from './SummarySection';

const MARGIN = 8;
const WIDTH = 512;

interface TransactionDetailsDrawerProps {
  /** Read once. */
  initialDetail: TransactionDetail;
  /** The caller's rows, among which an order's other payments are looked up. */
  rows: readonly PosTransaction[];
  /** Draws a customer's profile. Handed in, since a profile opens this drawer in its turn. */
  renderCustomer?(customerId: string, onClose: () => void): ReactNode;
  onClose(updates: RefundStateUpdates): void;
}

function useDrawerFrame() {
  const { width } = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  return {
    position: 'absolute',
    right: MARGIN,
    top: Math.max(MARGIN, top),
    bottom: Math.max(MARGIN, bottom),
    width: Math.min(WIDTH, width - 2 * MARGIN),
  } as const;
}

export function TransactionDetailsDrawer({
  initialDetail,
  rows,
  renderCustomer,
  onClose,
}: TransactionDetailsDrawerProps) {
  const frame = useDrawerFrame();
  const [stack, setStack] = useState([initialDetail]);
  const [updates, setUpdates] = useState<RefundStateUpdates>({});
  const [customerOpen, setCustomerOpen] = useState(false);

  const top = stack.at(-1) ?? initialDetail;
  const row = withRefundState(top.row, updates);
  const detail = { ...top, row };
  const { order } = row;
  const canOpenCustomer = !!order.customerId && !!renderCustomer;

  const close = () => onClose(updates);
  const push = (next: TransactionDetail) => setStack([...stack, next]);
  const back = () => setStack(stack.slice(0, -1));
  function learn(payments: AdjustmentPayment[]) {
    const reported = Object.fromEntries(payments.map((payment) => [payment.payment_transaction_id, payment]));
    setUpdates((known) => ({ ...known, ...reported }));
  }
  const orderLink = (
    <DetailLink label={formatOrderNumber(order.orderNumber)} onPress={() => push({ row, order: true })} />
  );

  return (
    <PosModal visible onClose={close}>
      <PosModalPanel style={frame}>
        <DetailsHeader detail={detail} onBack={stack.length > 1 ? back : undefined} onClose={close} />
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
            <RefundPanel
              orderId={order.id}
              transactionId={detail.order ? undefined : row.id}
              onUpdated={learn}
            />
          )}
          <CustomerSection order={order} onOpen={canOpenCustomer ? () => setCustomerOpen(true) : undefined} />
          {detail.order && <OrderDetailsSection order={order} />}
        </DragScrollView>
      </PosModalPanel>
      <SessionToastStack />
      {customerOpen && order.customerId && renderCustomer?.(order.customerId, () => setCustomerOpen(false))}
    </PosModal>
  );
}
