import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { textScale } from '@/ui/textScale';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { CardTextColors, ItemCardView } from '../../model/itemCardView';
import type { CardMeasures } from './cardMeasures';

interface CardFooterProps {
  item: ItemCardView;
  currency: string;
  ink: CardTextColors;
  measures: CardMeasures;
}

const PRICE_LINE = 18;

function Tag({ item, ink, measures }: CardFooterProps) {
  const styles = useStyles();
  if (item.status === 'out_of_stock') {
    return (
      <Text
        size={measures.type.tag}
        weight="medium"
        color={ink.primary}
        numberOfLines={measures.isLow ? 1 : 2}
        style={styles.soldOut}
      >
        OUT OF STOCK
      </Text>
    );
  }
  if (!item.dealLabel) return null;
  return (
    <View style={[styles.badge, measures.isSlim && styles.tightBadge]}>
      <Text size={measures.type.badge} weight="medium" color="#FFFFFF" numberOfLines={1}>
        {item.dealLabel}
      </Text>
    </View>
  );
}

function Prices({ item, currency, ink, measures }: CardFooterProps) {
  const styles = useStyles();
  const reduced = item.discountedPriceMinor;
  const text = { size: measures.type.price, lineHeight: PRICE_LINE, color: ink.secondary, numberOfLines: 1 };
  const prefix = item.hasVariablePricing && measures.fitsPricePrefix ? 'fr. ' : '';
  const price = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
  return (
    <View style={[layout.shrink, styles.prices, { height: PRICE_LINE * textScale() }]}>
      <Text {...text} weight={reduced === undefined ? 'regular' : 'medium'}>
        {prefix + price(reduced ?? item.priceMinor)}
      </Text>
      {reduced !== undefined && (
        <Text {...text} style={styles.formerPrice}>
          {(measures.fitsTwoPrefixes ? prefix : '') + price(item.priceMinor)}
        </Text>
      )}
    </View>
  );
}

/** The price, a deal's price beside it, and the deal's badge or the sold-out mark. */
export function CardFooter(props: CardFooterProps) {
  const { item, measures } = props;
  const styles = useStyles();
  if (!measures.fitsPriceAndTag) {
    // Where even the mark does not fit, the struck title has to tell.
    return item.status === 'out_of_stock' && !measures.isSlim ? <Tag {...props} /> : <Prices {...props} />;
  }
  return (
    <View style={[styles.footer, !measures.isLow && styles.wrapping, !measures.isCompact && styles.lowered]}>
      <Prices {...props} />
      <Tag {...props} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 5,
  },
  lowered: { top: 3 },
  // A tag that does not fit beside the prices goes above them.
  wrapping: { flexWrap: 'wrap-reverse' },
  // Laid out from the price to pay, so that it is the former price that wraps out of sight.
  prices: {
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
  tightBadge: { paddingHorizontal: 3 },
}));
