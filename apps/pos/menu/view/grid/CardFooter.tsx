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
  /** There is room for one line only. */
  isLow: boolean;
  /** There may be no room for the tag beside the price. */
  isNarrow: boolean;
}

const PRICE_LINE = 18;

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

function Prices({ item, currency, ink }: CardFooterProps) {
  const styles = useStyles();
  const reduced = item.discountedPriceMinor;
  const text = { size: 14, lineHeight: PRICE_LINE, color: ink.secondary, numberOfLines: 1 };
  const price = (amountMinor: number) =>
    `${item.hasVariablePricing ? 'fr. ' : ''}${formatMinorCurrency(amountMinor, currency)}`;
  return (
    <View style={[layout.shrink, styles.prices]}>
      <Text {...text} weight={reduced === undefined ? 'regular' : 'medium'}>
        {price(reduced ?? item.priceMinor)}
      </Text>
      {reduced !== undefined && (
        <Text {...text} style={styles.formerPrice}>
          {price(item.priceMinor)}
        </Text>
      )}
    </View>
  );
}

/** The price, a deal's price beside it, and the deal's badge or the sold-out mark. */
export function CardFooter(props: CardFooterProps) {
  const { item, isLow, isNarrow } = props;
  const styles = useStyles();
  if (isLow && isNarrow) {
    // There is room for one thing only.
    return item.status === 'out_of_stock' ? <Tag {...props} /> : <Prices {...props} />;
  }
  return (
    <View style={[styles.footer, !isLow && styles.wrapping]}>
      <Prices {...props} />
      <Tag {...props} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: {
    top: 3,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 5,
  },
  // A tag that does not fit beside the prices goes above them.
  wrapping: { flexWrap: 'wrap-reverse' },
  // Laid out from the price to pay, so that it is the former price that wraps out of sight.
  prices: {
    height: PRICE_LINE,
    maxWidth: '100%',
    flexDirection: 'row-reverse',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    columnGap: 5,
    overflow: 'hidden',
  },
  formerPrice: { textDecorationLine: 'line-through', opacity: 0.5 },
  soldOut: { maxWidth: '100%', opacity: 0.5 },
  badge: {
    height: 21,
    maxWidth: '100%',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 5,
    backgroundColor: colors.negativeColor,
  },
}));
