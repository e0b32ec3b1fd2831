/*
 * Draws the heading line of the table: a sort button for each column and, unless the table is
 * fitted, a checkbox for the whole page. It holds no state, so presses go up and the new sort or
 * selection comes back as props. Widths come from the same layout and cellStyle as in the rows,
 * which keeps headings above their values.
 */
import { CaretUpDownIcon } from 'phosphor-react-native/src/icons/CaretUpDown';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { ColumnId, TableLayout } from '../../model/list/columns';
import type { TransactionsTab } from '../../model/list/transactionsQuery';
import { useTransactionStyles } from '../controls/transactionStyles';
import { CheckboxCell, cellStyle } from './tableCells';

interface HeaderRowProps {
  tab: TransactionsTab;
  table: TableLayout;
  /** Stands out: a sort that is left on from before keeps the newest payments off the first page. */
  sortedBy: ColumnId;
  allSelected: boolean;
  onToggleAll(): void;
  /**
   * Also called for the column that is already sorted by; the list turns that into a change of
   * direction.
   */
  onSort(column: ColumnId): void;
}

export function HeaderRow({ tab, table, sortedBy, allSelected, onToggleAll, onSort }: HeaderRowProps) {
  const { colors } = useTheme();
  const shared = useTransactionStyles();
  // Compared by identity below. The other headings are widened by the gap because this row adds
  // none between them: with a gap of 16, a width of 120 becomes 136 and the next heading still
  // starts above its column. No gap follows the last one, so it keeps its own width.
  const last = table.columns.at(-1);
  return (
    <View style={[shared.tableRow, styles.header]}>
      {!table.fitted && (
        <CheckboxCell label={`Select all ${tab} on this page`} selected={allSelected} onPress={onToggleAll} />
      )}
      {table.columns.map((column) => (
        <Touchable
          key={column.id}
          aria-label={`Sort by ${column.title}`}
          onPress={() => onSort(column.id)}
          // A heading can be wider than its column's values, so it also takes the gap that follows.
          style={[
            cellStyle(column, table),
            styles.cell,
            column !== last && { width: column.width + table.gap },
          ]}
        >
          <Text
            size={13}
            weight={column.id === sortedBy ? 'semibold' : 'medium'}
            numberOfLines={1}
            style={[column.id !== sortedBy && shared.headerText, layout.shrink]}
          >
            {column.title}
          </Text>
          <CaretUpDownIcon
            size={13}
            color={column.id === sortedBy ? colors.primaryText : colors.secondaryText}
            style={styles.caret}
          />
        </Touchable>
      ))}
    </View>
  );
}

/**
 * The title may shrink and the caret may not, so a long title is cut short before the icon is
 * squeezed.
 */
const styles = StyleSheet.create({
  header: { minHeight: 40, borderTopWidth: 1 },
  cell: { gap: 2 },
  caret: { flexShrink: 0 },
});
