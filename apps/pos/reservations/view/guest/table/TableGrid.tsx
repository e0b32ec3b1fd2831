import { ArrowDownIcon } from 'phosphor-react-native/src/icons/ArrowDown';
import { ArrowUpIcon } from 'phosphor-react-native/src/icons/ArrowUp';
import { CaretUpDownIcon } from 'phosphor-react-native/src/icons/CaretUpDown';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { sumBy } from '@/lib/collections';
import { DragScrollView } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { SortKey } from '../../../model/guest/tableRows';
import { CellText } from './cells';

export interface CustomerTableColumn<Row> {
  id: string;
  title: string;
  width: number;
  /** Sorted by, and shown unless there is a `render`. */
  value(row: Row): SortKey;
  render?(row: Row): ReactNode;
}

export interface TableSort {
  columnId: string;
  descending: boolean;
}

interface TableGridProps<Row> {
  rows: readonly Row[];
  columns: readonly CustomerTableColumn<Row>[];
  sort: TableSort | null;
  onSort(columnId: string): void;
}

function SortMark({ columnId, sort }: { columnId: string; sort: TableSort | null }) {
  const Arrow = sort?.descending ? ArrowDownIcon : ArrowUpIcon;
  const Mark = sort?.columnId === columnId ? Arrow : CaretUpDownIcon;
  return <Mark size={13} color={useTheme().colors.secondaryText} />;
}

export function TableGrid<Row extends { id: string }>({ rows, columns, sort, onSort }: TableGridProps<Row>) {
  const styles = useStyles();
  return (
    <DragScrollView horizontal>
      <View style={{ width: sumBy(columns, (column) => column.width) }}>
        <View style={[styles.row, styles.header]}>
          {columns.map(({ id, title, width }) => (
            <Touchable
              key={id}
              aria-label={`Sort by ${title}`}
              onPress={() => onSort(id)}
              style={[styles.title, { width }]}
            >
              <CellText size={13} weight="medium" color="secondaryText">
                {title}
              </CellText>
              <SortMark columnId={id} sort={sort} />
            </Touchable>
          ))}
        </View>
        {rows.map((row) => (
          <View key={row.id} role="row" style={styles.row}>
            {columns.map(({ id, width, value, render }) => (
              <View key={id} style={[styles.cell, { width }]}>
                {render ? render(row) : <CellText>{value(row)}</CellText>}
              </View>
            ))}
          </View>
        ))}
        {rows.length === 0 && (
          <CellText color="secondaryText" style={styles.empty}>
            No results.
          </CellText>
        )}
      </View>
    </DragScrollView>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  row: { flexDirection: 'row', height: 40, borderBottomWidth: 1, borderColor: colors.elevatedDivider },
  header: { borderTopWidth: 1 },
  title: { ...layout.row, gap: 4 },
  cell: { justifyContent: 'center', paddingRight: 12 },
  empty: { paddingVertical: 16 },
}));
