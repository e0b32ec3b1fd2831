/*
 * Fills the table when it has no rows. Offline is checked first and a failure second, so a list
 * that could not be loaded is not announced as an empty one.
 */
import { ArrowsLeftRightIcon } from 'phosphor-react-native/src/icons/ArrowsLeftRight';
import { ArrowUUpLeftIcon } from 'phosphor-react-native/src/icons/ArrowUUpLeft';
import { ShieldWarningIcon } from 'phosphor-react-native/src/icons/ShieldWarning';
import { StyleSheet, View } from 'react-native';
import { OfflineState } from '@/ui/OfflineState';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { TransactionsTab } from '../../model/list/transactionsQuery';

/**
 * Keyed by tab id. The id is also used as a word in the texts below: for refunds they read "No new
 * refunds today" or "No refunds yet".
 */
const ICONS = { transactions: ArrowsLeftRightIcon, refunds: ArrowUUpLeftIcon, disputes: ShieldWarningIcon };

interface EmptyListProps {
  tab: TransactionsTab;
  todayOnly: boolean;
  offline: boolean;
  /** The error line above the table says it all. */
  failed: boolean;
}

export function EmptyList({ tab, todayOnly, offline, failed }: EmptyListProps) {
  // Must stay above the early returns, as React needs the same hooks to run on each render.
  const { colors } = useTheme();
  if (offline) return <OfflineState />;
  if (failed) return null;
  const Icon = ICONS[tab];
  return (
    <View style={styles.empty}>
      <Icon size={28} color={colors.secondaryText} />
      <Text size={14} lineHeight={20} weight="medium" align="center">
        {todayOnly ? `No new ${tab} today` : `No ${tab} yet`}
      </Text>
      <Text size={13} lineHeight={18} color="secondaryText" align="center">
        {`This is where you’ll see your ${tab} as they happen through Korvel.`}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ empty: { maxWidth: 280, alignItems: 'center', gap: 8 } });
