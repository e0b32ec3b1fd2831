/*
 * Draws four blocks of an order's details: its payments, fulfilment, customer and general data.
 * The sections get the order as a prop and keep no state; opening a payment or a customer is
 * passed up through onOpen. Amounts, dates and titles go through the text helpers of the model,
 * which leaves layout and the choice of what to show to this code.
 */
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { paymentDisplayStatus } from '../../model/paymentStatus';
import type { PosTransactionOrder, PosTransactionPayment } from '../../model/transaction';
import { amountText, dateTimeText, titleCase } from '../../model/transactionText';
import { PaymentMethodLine } from '../badges/PaymentMethodLine';
import { TransactionStatus } from '../badges/TransactionStatus';
import { DetailLink, Field, Fields, Muted, Section } from './detailParts';

interface OfOrder {
  order: PosTransactionOrder;
}

/**
 * An order without payments gets a muted line, so the heading does not stand over nothing. The
 * refund line needs a refundedAmount above 0: a payment of 2000 with 500 refunded shows both
 * amounts, one with 0 refunded shows just its own.
 */
export function PaymentsSection({
  order,
  onOpen,
}: OfOrder & { onOpen(payment: PosTransactionPayment): void }) {
  // Takes the order as the second argument, not the payment, so the amounts in this section are
  // formatted alike.
  const money = (amount: number) => amountText(amount, order);
  return (
    <Section title="Payments">
      {order.payments.length === 0 && <Muted>No payments</Muted>}
      {order.payments.map((payment) => (
        <View key={payment.id} style={styles.payment}>
          <DetailLink label={payment.reference} onPress={() => onOpen(payment)} />
          <View style={[layout.row, styles.payment]}>
            <Text selectable weight="medium">
              {money(payment.amount)}
            </Text>
            <TransactionStatus status={paymentDisplayStatus(payment)} />
          </View>
          <PaymentMethodLine payment={payment} />
          {payment.refundedAmount > 0 && <Muted>{`Refunded ${money(payment.refundedAmount)}`}</Muted>}
        </View>
      ))}
    </Section>
  );
}

export function FulfilmentSection({ order }: OfOrder) {
  return (
    <Section title="Fulfilment">
      <Fields>
        <Field label="Order type">{titleCase(order.orderType)}</Field>
        <Field label="Delivery zone">{order.deliveryZoneName}</Field>
        <Field label="Address" fullWidth>
          {order.deliveryAddress}
        </Field>
        <Field label="Instructions" fullWidth>
          {order.deliveryInstructions}
        </Field>
      </Fields>
    </Section>
  );
}

/** The name is a link when there is a profile to open. */
export function CustomerSection({ order, onOpen }: OfOrder & { onOpen?(): void }) {
  // With onOpen, an empty name still needs something to press, so the link falls back to "View
  // customer". Without onOpen the name is passed on as it is.
  const { customerName, customerPhone } = order;
  return (
    <Section title="Customer">
      <Fields>
        <Field label="Name">
          {onOpen ? <DetailLink label={customerName || 'View customer'} onPress={onOpen} /> : customerName}
        </Field>
        <Field label="Phone number">{customerPhone}</Field>
      </Fields>
    </Section>
  );
}

export function OrderDetailsSection({ order }: OfOrder) {
  return (
    <Section title="Details">
      <Fields>
        <Field label="Order ID" fullWidth>
          {order.id}
        </Field>
        <Field label="Utensils requested">{order.requestUtensils ? 'Yes' : 'No'}</Field>
        <Field label="Created">{dateTimeText(order.placedAt, order.locale)}</Field>
      </Fields>
    </Section>
  );
}

/**
 * Used at two levels, between the lines of a payment and between its amount and status, so a new
 * gap moves both.
 */
const styles = StyleSheet.create({ payment: { gap: 10 } });
