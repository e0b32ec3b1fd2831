/*
 * Draws one line of the bill: its title with a lightning mark when expedited, its amount on the
 * right, and its details in rows below. A line that also carries a full amount shows that one
 * struck through beneath the amount charged. All texts arrive ready formatted in the ChargeLine.
 */
import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { StyleSheet, View } from 'react-native';
import { DetailRow } from '@/tabs/view/TabItemContent';
import { tabItemStyles } from '@/tabs/view/tabStyles';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { ChargeLine } from '../../model/chargeLines';

/**
 * Details are keyed by their position, which suits rows that are drawn straight from the line and
 * keep no state of their own here. The title may wrap to two lines, after which it is cut.
 */
export function ChargeLineRow({ line }: { line: ChargeLine }) {
  const { colors } = useTheme();
  return (
    <View style={tabItemStyles.lineCopy}>
      <View style={tabItemStyles.lineSummaryRow}>
        <View style={tabItemStyles.lineTitleGroup}>
          <Text size={16} weight="medium" numberOfLines={2} style={layout.shrink}>
            {line.title}
          </Text>
          {line.expedited && <LightningIcon size={17} weight="fill" color={colors.primaryUI} />}
        </View>
        <View style={styles.amounts}>
          <Text style={tabItemStyles.linePrice}>{line.amount}</Text>
          {line.fullAmount && <SmallText style={styles.struck}>{line.fullAmount}</SmallText>}
        </View>
      </View>
      {line.details.map((detail, position) => (
        <DetailRow key={position} {...detail} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  amounts: { alignItems: 'flex-end', gap: 2 },
  struck: { textDecorationLine: 'line-through' },
});
