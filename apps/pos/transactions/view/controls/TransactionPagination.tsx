import { CaretDoubleLeftIcon } from 'phosphor-react-native/src/icons/CaretDoubleLeft';
import { CaretDoubleRightIcon } from 'phosphor-react-native/src/icons/CaretDoubleRight';
import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { CaretRightIcon } from 'phosphor-react-native/src/icons/CaretRight';
import { Pressable, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { lastPageOf, PAGE_SIZE } from '../../model/list/transactionsQuery';

interface TransactionPaginationProps {
  total: number;
  page: number;
  /** The rows on this page. */
  count: number;
  loading: boolean;
  selectedCount?: number;
  onPage(page: number): void;
}

export function TransactionPagination(props: TransactionPaginationProps) {
  const { total, count, loading, selectedCount, onPage } = props;
  const { colors } = useTheme();
  const styles = useStyles();
  const lastPage = lastPageOf(total);
  const page = Math.min(props.page, lastPage);
  const before = page * PAGE_SIZE;
  const buttons = [
    { label: 'First page', Icon: CaretDoubleLeftIcon, target: 0 },
    { label: 'Previous page', Icon: CaretLeftIcon, target: Math.max(page - 1, 0) },
    { label: 'Next page', Icon: CaretRightIcon, target: Math.min(page + 1, lastPage) },
    { label: 'Last page', Icon: CaretDoubleRightIcon, target: lastPage },
  ];

  return (
    <View style={[layout.row, styles.footer]}>
      {selectedCount !== undefined && (
        <Text size={14} color="secondaryText">{`${selectedCount} of ${total} row(s) selected.`}</Text>
      )}
      <View style={layout.fill} />
      <Text size={14} color="secondaryText">
        {loading
          ? 'Loading…'
          : `Showing ${total && before + 1}–${Math.min(before + count, total)} of ${total}`}
      </Text>
      {buttons.map(({ label, Icon, target }) => {
        const disabled = loading || target === page;
        return (
          <Pressable
            key={label}
            role="button"
            aria-label={label}
            disabled={disabled}
            hitSlop={8}
            onPress={() => onPage(target)}
            style={({ pressed }) => [styles.button, pressed && styles.pressed, disabled && styles.disabled]}
          >
            <Icon size={18} color={colors.iconColor} />
          </Pressable>
        );
      })}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { gap: 16, paddingVertical: 8 },
  button: { ...layout.centered, width: 32, height: 36, borderRadius: 6 },
  pressed: { backgroundColor: colors.navigationSelectedBackground },
  disabled: { opacity: 0.5 },
}));
