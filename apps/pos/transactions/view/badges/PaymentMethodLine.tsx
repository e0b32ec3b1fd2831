import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { PaidBy } from '../../model/transaction';
import { paymentMethodName } from '../../model/transactionText';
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
      {/* In a narrow column the digits move under the brand, so that neither is cut. */}
      <View style={styles.words}>
        <Text size={14} numberOfLines={card ? 1 : 2} style={layout.shrink}>
          {paymentMethodName(payment)}
        </Text>
        {card && <Text size={14} numberOfLines={1}>{`•••• ${card.last4}`}</Text>}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { gap: 8 },
  words: { flexDirection: 'row', flexWrap: 'wrap', flexShrink: 1, columnGap: 4 },
});
