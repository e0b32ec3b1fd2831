/*
 * Draws the bought items as a small table and the totals beneath it, for both the order view and
 * the payment view. The order view adds each item's options and unit price, while the payment view
 * has a shorter list and a link to the order beside the title.
 */
import { TagIcon } from 'phosphor-react-native/src/icons/Tag';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text, type TextProps } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { totalLines } from '../../model/totalLines';
import type { TransactionDetail } from '../../model/transaction';
import { amountText } from '../../model/transactionText';
import { Muted, Section } from './detailParts';

/**
 * Shared text settings for the column headings, and below for the values, which can be selected
 * for copying.
 */
const LABEL: TextProps = { size: 11, weight: 'medium', color: 'secondaryText' };
const VALUE: TextProps = { size: 14, selectable: true };

export function ItemsSection({ detail, orderLink }: { detail: TransactionDetail; orderLink: ReactNode }) {
  const { colors } = useTheme();
  const styles = useStyles();
  // This is the order itself, whereas detail.order is the flag that tells the order view from the
  // payment view.
  const { order } = detail.row;
  // Formats against the order and not the row, so items and totals come out alike in both views.
  const money = (amount: number) => amountText(amount, order);
  // Options and unit price go into one text, a line each: two options make three lines. Total
  // lines use their label as key, so totalLines must not repeat one. The first of them gets a
  // dividing line even if not marked divided. A deducted amount has the minus sign put in front
  // here, so it is expected to be positive.
  return (
    <Section title={detail.order ? 'Items' : 'Order summary'} action={!detail.order && orderLink}>
      <View style={styles.item}>
        <Text {...LABEL} style={layout.fill}>
          ITEM
        </Text>
        <Text {...LABEL} style={styles.quantity}>
          QTY
        </Text>
        <Text {...LABEL} style={styles.amount}>
          AMOUNT
        </Text>
      </View>
      {order.items.map((item) => (
        <View key={item.id} style={styles.item}>
          <View style={styles.description}>
            <Text {...VALUE} weight="medium">
              {item.title}
            </Text>
            {detail.order && (
              <Muted>{[...item.options, `${money(item.unitPriceAmount)} each`].join('\n')}</Muted>
            )}
          </View>
          <Text {...VALUE} style={styles.quantity}>
            {item.quantity}
          </Text>
          <Text {...VALUE} style={styles.amount}>
            {money(item.lineTotalAmount)}
          </Text>
        </View>
      ))}
      {totalLines(detail).map(({ label, amount, deducted, tagged, emphasised, divided }, index) => (
        <View key={label} style={[layout.row, styles.total, (divided || index === 0) && styles.divided]}>
          {tagged && <TagIcon size={14} color={colors.secondaryText} />}
          <Text
            {...VALUE}
            weight={emphasised ? 'semibold' : 'regular'}
            color={emphasised ? 'primaryText' : 'secondaryText'}
            style={layout.fill}
          >
            {label}
          </Text>
          <Text {...VALUE} weight={emphasised ? 'semibold' : 'regular'}>
            {`${deducted ? '−' : ''}${money(amount)}`}
          </Text>
        </View>
      ))}
    </Section>
  );
}

/**
 * The heading row and the item rows share these widths, which is what lines up the columns. An
 * amount wider than 88 points grows and takes the space from the description.
 */
const useStyles = themedStyles(({ colors }) => ({
  item: { flexDirection: 'row', gap: 8 },
  description: { flex: 1, gap: 3 },
  quantity: { width: 44, textAlign: 'center' },
  amount: { minWidth: 88, textAlign: 'right' },
  total: { gap: 6 },
  divided: { paddingTop: 12, borderTopWidth: 1, borderColor: colors.elevatedDivider },
}));
