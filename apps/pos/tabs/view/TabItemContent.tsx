import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { memo } from 'react';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { lineSummaryRows, type ShownLine } from '../model/lineSummaryRows';
import { tabItemStyles as styles } from './tabStyles';

const INDENT = 12;

export function DetailRow({ text, amount, level = 0 }: { text: string; amount?: string; level?: number }) {
  return (
    <View style={styles.lineSummaryRow}>
      <Text color="secondaryText" style={[styles.lineModifiers, { paddingLeft: level * INDENT }]}>
        {text}
      </Text>
      {amount ? (
        <Text color="secondaryText" style={styles.lineModifierPrice}>
          {amount}
        </Text>
      ) : null}
    </View>
  );
}

export const TabItemContent = memo(function TabItemContent({
  item,
  currency,
}: {
  item: ShownLine;
  currency: string;
}) {
  const { colors } = useTheme();
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
  const discountMinor = item.discount?.amountMinor ?? 0;
  return (
    <View style={styles.lineCopy}>
      <View style={styles.lineSummaryRow}>
        <View style={styles.lineTitleGroup}>
          {item.expedited && <LightningIcon size={17} weight="fill" color={colors.primaryUI} />}
          <Text style={styles.lineTitle}>
            {item.quantity > 1 ? `${item.quantity}x ${item.title}` : item.title}
          </Text>
        </View>
        <Text style={styles.linePrice}>{money(item.totalMinor)}</Text>
      </View>
      {lineSummaryRows(item).map(({ key, text, level, priceMinor }) => (
        <DetailRow
          key={key}
          text={text}
          level={level}
          amount={priceMinor > 0 ? money(priceMinor) : undefined}
        />
      ))}
      {item.note ? <DetailRow text={`Note: ${item.note}`} /> : null}
      {discountMinor > 0 && <DetailRow text="Discount" amount={`−${money(discountMinor)}`} />}
    </View>
  );
});
