/*
 * Shows what has been refunded on an order's payments and opens a dialog with one refund form for
 * each payment. `useAdjustments` supplies the payments, the error and `load`, which the retry
 * link, the opening of the dialog and the forms share. The panel and the dialog draw from the same
 * filtered list, so a reload updates both at once. The panel's own state is just whether the
 * dialog is open.
 */
import { ArrowUUpLeftIcon } from 'phosphor-react-native/src/icons/ArrowUUpLeft';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';
import type { AdjustmentPayment } from '../../model/refunds/adjustments';
import { adjustmentCurrency } from '../../model/refunds/refundAmounts';
import type { PosTransactionOrder } from '../../model/transaction';
import { TableButton } from '../controls/TableButton';
import { DetailLink, Field, Fields, Muted, Section } from '../details/detailParts';
import { RefundDialog } from './RefundDialog';
import { RefundForm } from './RefundForm';
import { useAdjustments } from './useAdjustments';

/**
 * `headed` adds the gross amount as a title, to tell several payments apart. Underscores in a
 * refund's status become spaces, so `in_progress` would read "in progress".
 */
function PaymentRefunds({ payment, headed }: { payment: AdjustmentPayment; headed: boolean }) {
  const money = (amount: number) => adjustmentCurrency(amount, payment.currency);
  return (
    <View style={styles.spaced}>
      {headed && <Text size={14} weight="medium">{`Payment ${money(payment.gross_amount)}`}</Text>}
      <Fields>
        <Field label="Refunded">{money(payment.refunded_amount)}</Field>
        <Field label="Available to refund">{money(payment.remaining)}</Field>
      </Fields>
      {payment.refunds.map(({ id, amount, status, failure_message }) => (
        <View key={id}>
          <Text selectable size={14}>{`${money(amount)} · ${status.replace(/_/g, ' ')}`}</Text>
          <ErrorText message={failure_message} />
        </View>
      ))}
    </View>
  );
}

interface RefundPanelProps {
  order: Pick<PosTransactionOrder, 'id' | 'orderNumber'>;
  /** Limits the panel to one of the order's payments. */
  transactionId?: string;
  onUpdated(payments: AdjustmentPayment[]): void;
}

export function RefundPanel({ order, transactionId, onUpdated }: RefundPanelProps) {
  // `onUpdated` receives the payments of the whole answer, not the list narrowed by
  // `transactionId` below.
  const { answer, error, loading, load } = useAdjustments(order.id, onUpdated);
  const [dialogOpen, setDialogOpen] = useState(false);
  // Empty until the first answer. A failed reload leaves the last answer in place, so the
  // payments, and any open forms, stay on screen.
  const payments = (answer?.payments ?? []).filter(
    (payment) => !transactionId || payment.payment_transaction_id === transactionId,
  );
  // False as long as there is no answer, which keeps refunds closed during the first load.
  const canRefund = !!answer?.canRefund;

  // The dialog appears at once with the figures already known, and they change under it when the
  // load completes.
  function openDialog() {
    setDialogOpen(true);
    // Another till may have refunded the same amount meanwhile, and this request would pass for a repeat of that one.
    void load();
  }

  // An error disables the button but does not close a dialog that is already open. Its forms are
  // told through `isStale` instead, so that a pending request can still be retried.
  const actions = (
    <View style={[layout.row, styles.spaced]}>
      {loading && <LoadingIndicator />}
      <TableButton
        title="Create refund"
        Icon={ArrowUUpLeftIcon}
        disabled={!canRefund || !!error || payments.length === 0}
        onPress={openDialog}
      />
    </View>
  );

  // The note about no payments waits for an answer without a load or an error, so it cannot flash
  // up before the result is known. Forms are keyed by payment id and so survive a reload, while
  // closing the dialog unmounts them.
  return (
    <Section title="Refunds" action={actions}>
      {!!error && (
        <View>
          <ErrorText message={customerErrorMessage(error)} />
          <DetailLink label="Retry loading refunds" onPress={load} />
        </View>
      )}
      {payments.map((payment) => (
        <PaymentRefunds key={payment.id} payment={payment} headed={payments.length > 1} />
      ))}
      {answer && !loading && !error && payments.length === 0 && (
        <Muted>No refundable provider payments are available for this order.</Muted>
      )}
      {dialogOpen && (
        <RefundDialog onClose={() => setDialogOpen(false)}>
          {payments.map((payment) => (
            <RefundForm
              key={payment.id}
              payment={payment}
              orderId={order.id}
              orderNumber={order.orderNumber}
              canRefund={canRefund}
              isStale={!!error}
              onUpdated={load}
            />
          ))}
        </RefundDialog>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({ spaced: { gap: 12 } });
