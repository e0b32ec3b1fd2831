/*
 * Draws the head of the details: the amount, the status, a line on who or what it belongs to and,
 * where possible, a button to print a receipt. The flag in the detail decides whether the figures
 * come from the order or from the single payment.
 */
import { StyleSheet, View } from 'react-native';
import { PrintReceiptButton } from '@/payments/view/confirmation/PrintReceiptButton';
import { useAuth } from '@/session/view/useAuth';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { printTransactionReceipt } from '../../data/printTransactionReceipt';
import { orderPaymentState, paymentDisplayStatus } from '../../model/paymentStatus';
import type { TransactionDetail } from '../../model/transaction';
import { amountText, formatOrderNumber, NO_VALUE } from '../../model/transactionText';
import { TransactionStatus } from '../badges/TransactionStatus';
import { Muted, Section } from './detailParts';

export function SummarySection({ detail: { row, order: isOrderView } }: { detail: TransactionDetail }) {
  // Can be unset, in which case there is no print button, as the receipt needs the restaurant.
  const restaurant = useAuth((state) => state.selectedRestaurant);
  const { order } = row;
  // The order view shows two statuses: the order's own beside the total, and below it the one
  // worked out from its payments and payment status. The print button depends on the row's type
  // and not on the view, so an order opened from a payment row prints that payment.
  return (
    <Section>
      <View style={[layout.row, styles.line]}>
        <View style={[layout.row, styles.figure]}>
          <Text selectable size={26} weight="semibold">
            {amountText(isOrderView ? order.totalAmount : row.amount, row)}
          </Text>
          <Muted>{row.currency}</Muted>
          <TransactionStatus status={isOrderView ? order.status : paymentDisplayStatus(row)} />
        </View>
        {restaurant && row.type === 'payment' && (
          <PrintReceiptButton onPrint={(kind) => printTransactionReceipt(restaurant, row, kind)} />
        )}
      </View>
      {isOrderView && (
        <TransactionStatus
          status={paymentDisplayStatus(orderPaymentState(order.payments, order.paymentStatus))}
        />
      )}
      <Muted>
        {isOrderView
          ? `Ordered by ${order.customerName || NO_VALUE}`
          : `Payment for order ${formatOrderNumber(order.orderNumber)}`}
      </Muted>
    </Section>
  );
}

const styles = StyleSheet.create({
  line: { gap: 12 },
  figure: { flex: 1, flexWrap: 'wrap', columnGap: 10 },
});
