/*
 * Draws the heading of the screen and, below it, a tab for each list with a Reports button at the
 * far end. Which tab is selected and whether the reports are open come in as props, so the parent
 * decides if a press has an effect.
 */
import { ChartBarIcon } from 'phosphor-react-native/src/icons/ChartBar';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { UnderlinedTab } from '@/ui/tabs/UnderlinedTab';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { TRANSACTIONS_TABS, type TransactionsTab } from '../../model/list/transactionsQuery';
import { titleCase } from '../../model/transactionText';

interface TransactionTabsProps {
  tab: TransactionsTab;
  onTab(tab: TransactionsTab): void;
  /**
   * Separate from tab: the list's tab stays selected while the reports are open, and both are then
   * underlined.
   */
  reportsOpen: boolean;
  onReports(): void;
}

export function TransactionTabs({ tab, onTab, reportsOpen, onReports }: TransactionTabsProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  // Shared by the tabs and the Reports button, so their underlines sit at the same height.
  const look = { color: colors.textLink, style: styles.onDivider };
  return (
    <View>
      <Text role="heading" size={21} lineHeight={36} weight="semibold">
        Transactions
      </Text>
      <View style={[layout.row, styles.bar]}>
        <View role="tablist" style={[layout.row, styles.tabs]}>
          {TRANSACTIONS_TABS.map((id) => (
            <UnderlinedTab
              key={id}
              {...look}
              label={titleCase(id)}
              selected={id === tab}
              onPress={() => onTab(id)}
            />
          ))}
        </View>
        <UnderlinedTab
          {...look}
          role="button"
          aria-expanded={reportsOpen}
          label="Reports"
          selected={reportsOpen}
          icon={<ChartBarIcon size={18} color={reportsOpen ? colors.textLink : colors.secondaryText} />}
          onPress={onReports}
        />
      </View>
    </View>
  );
}

/**
 * The margin of -1 moves the tabs down over the bar's border of 1, so a selected tab's underline
 * covers the divider instead of lying above it. Change the two together.
 */
const useStyles = themedStyles(({ colors }) => ({
  bar: { justifyContent: 'space-between', borderBottomWidth: 1, borderColor: colors.elevatedDivider },
  tabs: { gap: 24 },
  onDivider: { marginBottom: -1 },
}));
