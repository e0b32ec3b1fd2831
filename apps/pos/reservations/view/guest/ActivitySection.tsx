import { ShoppingBagIcon } from 'phosphor-react-native/src/icons/ShoppingBag';
import { UserPlusIcon } from 'phosphor-react-native/src/icons/UserPlus';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { TransactionDetail } from '@/transactions/model/transaction';
import { dateTimeText, titleCase } from '@/transactions/model/transactionText';
import { Muted, Section } from '@/transactions/view/details/detailParts';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { type Customer, customerActivity, transactionsOf } from '../../model/guest/customerProfile';
import { ProfileLink } from './ProfileLink';

const STEP = 3;

interface ActivitySectionProps {
  customer: Customer;
  onOpen(detail: TransactionDetail): void;
}

export function ActivitySection({ customer, onOpen }: ActivitySectionProps) {
  const { colors } = useTheme();
  const [count, setCount] = useState(STEP);
  const entries = customerActivity(customer);
  const transactions = transactionsOf(customer);
  const { locale } = customer;

  return (
    <Section title="Activity">
      {entries.slice(0, count).map(({ id, at, order }) => {
        const Icon = order ? ShoppingBagIcon : UserPlusIcon;
        const title = order ? `Order ${order.orderNumber}` : 'Customer created';
        const total = order && formatMinorCurrency(order.totalAmount, order.currency, locale);
        const row = transactions.find((transaction) => transaction.order.id === id);
        return (
          <View key={id} style={styles.entry}>
            <Icon size={18} color={colors.secondaryText} />
            <View style={styles.lines}>
              {row ? (
                <ProfileLink title={title} onPress={() => onOpen({ row, order: true })} />
              ) : (
                <Text selectable size={14}>
                  {title}
                </Text>
              )}
              {order && <Muted>{`${titleCase(order.status)} · ${total}`}</Muted>}
              <Muted>{dateTimeText(at, locale)}</Muted>
            </View>
          </View>
        );
      })}
      {entries.length > count && (
        <ProfileLink
          title={`Show older · ${entries.length - count}`}
          onPress={() => setCount(count + STEP)}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({ entry: { flexDirection: 'row', gap: 12 }, lines: { flex: 1, gap: 3 } });
