import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { PaidBy } from '../../model/transaction';
import { paymentMethodText } from '../../model/transactionText';
import { PaymentMethodIcon } from './PaymentMethodIcon';

interface PaymentMethodLineProps {
  payment: PaidBy;
  iconWidth?: number;
}

export function PaymentMethodLine({ payment, iconWidth }: PaymentMethodLineProps) {
  const { paymentMethod, provider, card } = payment;
  return (
    <View style={[layout.row, layout.shrink, styles.line]}>
      <PaymentMethodIcon method={paymentMethod || provider} brand={card?.brand} width={iconWidth} />
      <Text size={14} numberOfLines={1} style={layout.shrink}>
        {paymentMethodText(payment)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ line: { gap: 8 } });
