import { ChartBarIcon } from 'phosphor-react-native/src/icons/ChartBar';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { TRANSACTIONS_TABS, type TransactionsTab } from '../../model/list/transactionsQuery';
import { titleCase } from '../../model/transactionText';

interface TransactionTabsProps {
  tab: TransactionsTab;
  onTab(tab: TransactionsTab): void;
  reportsOpen: boolean;
  onReports(): void;
}

export function TransactionTabs({ tab, onTab, reportsOpen, onReports }: TransactionTabsProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const ink = (marked: boolean) => (marked ? colors.textLink : colors.secondaryText);
  return (
    <View>
      <Text role="heading" size={21} lineHeight={36} weight="semibold">
        Transactions
      </Text>
      <View style={[layout.row, styles.bar]}>
        <View role="tablist" style={[layout.row, styles.tabs]}>
          {TRANSACTIONS_TABS.map((id) => (
            <Touchable
              key={id}
              role="tab"
              aria-selected={id === tab}
              onPress={() => onTab(id)}
              style={[styles.tab, id === tab && styles.marked]}
            >
              <Text weight="medium" color={ink(id === tab)}>
                {titleCase(id)}
              </Text>
            </Touchable>
          ))}
        </View>
        <Touchable
          aria-expanded={reportsOpen}
          onPress={() => onReports()}
          style={[styles.tab, reportsOpen && styles.marked]}
        >
          <ChartBarIcon size={18} color={ink(reportsOpen)} />
          <Text weight="medium" color={ink(reportsOpen)}>
            Reports
          </Text>
        </Touchable>
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  bar: { justifyContent: 'space-between', borderBottomWidth: 1, borderColor: colors.elevatedDivider },
  tabs: { gap: 24 },
  tab: {
    ...layout.row,
    gap: 7,
    height: 44,
    marginBottom: -1,
    borderBottomWidth: 2,
    borderColor: 'transparent',
  },
  marked: { borderColor: colors.textLink },
}));
