import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { CardTextColors, ItemCardView } from '../../model/itemCardView';

interface CardFooterProps {
  item: ItemCardView;
  currency: string;
  ink: CardTextColors;
}

function Tag({ item, ink }: CardFooterProps) {
  const styles = useStyles();
  if (item.status === 'out_of_stock') {
    return (
      <Text size={12} weight="medium" color={ink.primary} numberOfLines={1} style={styles.soldOut}>
        OUT OF STOCK
      </Text>
    );
  }
  if (!item.dealLabel) return null;
  return (
    <View style={styles.badge}>
      <Text size={11} weight="medium" color="#FFFFFF" numberOfLines={1}>
        {item.dealLabel}
      </Text>
    </View>
  );
}

/** The price, a deal's price beside it, and the deal's badge or the sold-out mark. */
export function CardFooter(props: CardFooterProps) {
  const { item, currency, ink } = props;
  const styles = useStyles();
  const reduced = item.discountedPriceMinor;
  const price = (amountMinor: number) =>
    `${item.hasVariablePricing ? 'fr. ' : ''}${formatMinorCurrency(amountMinor, currency)}`;
  return (
    <View style={styles.footer}>
      <View style={[layout.shrink, styles.prices]}>
        <Text size={14} color={ink.secondary} style={reduced !== undefined && styles.formerPrice}>
          {price(item.priceMinor)}
        </Text>
        {reduced !== undefined && (
          <Text size={14} weight="medium" color={ink.secondary}>
            {price(reduced)}
          </Text>
        )}
      </View>
      <Tag {...props} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { top: 3, flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between', gap: 5 },
  prices: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 5 },
  formerPrice: { textDecorationLine: 'line-through', opacity: 0.5 },
  soldOut: { flexShrink: 1, opacity: 0.5 },
  badge: {
    height: 21,
    maxWidth: '60%',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 5,
    backgroundColor: colors.negativeColor,
  },
}));
