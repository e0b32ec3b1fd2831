/*
 * Lets the user enter an amount and a reason for refunding one payment, confirm the request and
 * retry one that is pending. The form object made here owns the entered values and the request,
 * while the component subscribes to its store and draws from that state. The payment comes from
 * the caller and may be newer than what was typed, so it is passed to the form's checks at the
 * time of use. After a submit, `onUpdated` lets the caller read the payments again.
 */
import { useEffect, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { useStore } from '@/lib/useStore';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { Text } from '@/ui/Text';
import { createRefundForm, isLocked, validAmount } from '../../data/refunds/refundForm';
import { type AdjustmentPayment, isRefundable } from '../../model/refunds/adjustments';
import { adjustmentCurrency } from '../../model/refunds/refundAmounts';
import { Field, Fields, Muted } from '../details/detailParts';
import { RefundAmountField } from './RefundAmountField';
import { RefundConfirmation } from './RefundConfirmation';
import { RefundReasons } from './RefundReasons';

interface RefundFormProps {
  payment: AdjustmentPayment;
  orderId: string;
  orderNumber: string;
  canRefund: boolean;
  /** The payment could not be read again: a request that is pending may be retried, but no new one made. */
  isStale: boolean;
  onUpdated(): Promise<void>;
}

/**
 * The order matters: a user without permission is told so even when the payments are stale as
 * well. The last text covers what remains, a payment that is not refundable.
 */
function whyNoRefund(canRefund: boolean, isStale: boolean): string {
  if (!canRefund) return 'An authorized owner is required to issue refunds.';
  if (isStale) return 'Refunds could not be loaded. Retrying automatically.';
  return 'This payment has no refundable balance or cannot currently be refunded.';
}

export function RefundForm(props: RefundFormProps) {
  const { payment, orderId, orderNumber, canRefund, isStale, onUpdated } = props;
  const { id, currency } = payment;
  // Depends on the payment's id and currency, not on the payment object. A reload that brings a
  // new object for the same payment therefore keeps the form and what was typed in it.
  const form = useMemo(() => createRefundForm(orderId, id, currency), [orderId, id, currency]);
  // `void` discards the result of `restore`, since React would take a returned value for the
  // cleanup.
  useEffect(() => void form.restore(), [form]);
  // Does nothing on mount. The cleanup calls `leave` on unmount, or with the former form and order
  // number when either is replaced.
  useEffect(() => () => form.leave(orderNumber), [form, orderNumber]);
  const state = useStore(form.store);
  const { amountText, pending } = state;
  // A pending request comes before one still being confirmed, so the confirmation shows the amount
  // that a retry is about.
  const asked = pending ?? state.confirming;
  const money = (amount: number) => adjustmentCurrency(amount, currency);
  const locked = isLocked(state);
  // Judged again on each render against the latest payment, because a reload can change what is
  // left to refund while the text stays the same.
  const isValid = validAmount(state, payment) !== null;

  // With permission, a pending request keeps the controls on screen even if the payment is stale
  // or no longer refundable. Without one, the payment must be both refundable and fresh.
  return (
    <View style={styles.form}>
      <Fields>
        <Field label="Payment">{money(payment.gross_amount)}</Field>
        <Field label="Available">{money(payment.remaining)}</Field>
      </Fields>
      {canRefund && (pending || (isRefundable(payment) && !isStale)) ? (
        <>
          <RefundAmountField payment={payment} text={amountText} disabled={locked} onKey={form.pressKey} />
          {!!amountText && !isValid && !pending && (
            <Text
              size={13}
              color="negativeColor"
            >{`Enter a valid amount up to ${money(payment.remaining)}.`}</Text>
          )}
          <RefundReasons chosen={state.reason} disabled={locked} onChoose={form.chooseReason} />
          {asked ? (
            <RefundConfirmation
              amount={money(asked.amount)}
              state={state}
              onCancel={form.cancel}
              onConfirm={() => form.submit(onUpdated)}
            />
          ) : (
            <View style={(!isValid || locked) && styles.disabled}>
              <PrimaryButton
                label="Refund"
                disabled={!isValid || locked}
                onPress={() => form.askToConfirm(payment)}
              />
            </View>
          )}
        </>
      ) : (
        <Muted>{whyNoRefund(canRefund, isStale)}</Muted>
      )}
      {!!state.message && (
        <DismissibleError>
          <Text role="alert" size={14}>
            {customerErrorMessage(state.message)}
          </Text>
        </DismissibleError>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  disabled: { opacity: 0.5 },
});
