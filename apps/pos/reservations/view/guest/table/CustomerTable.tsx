import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PageButtons } from '@/transactions/view/controls/PageButtons';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { tableRows } from '../../../model/guest/tableRows';
import { type CustomerTableColumn, TableGrid, type TableSort } from './TableGrid';
import { TableToolbar } from './TableToolbar';

const PAGE_SIZE = 5;

interface CustomerTableProps<Row> {
  rows: readonly Row[];
  columns: readonly CustomerTableColumn<Row>[];
  /** The text that the filter looks through. */
  search(row: Row): string;
  placeholder: string;
  name: string;
}

export function CustomerTable<Row extends { id: string }>(props: CustomerTableProps<Row>) {
  const { rows, columns, search, placeholder, name } = props;
  const [query, setQuery] = useState('');
  const [sort, setSort] = useState<TableSort | null>(null);
  const [chosenPage, setPage] = useState(0);
  const [hidden, setHidden] = useState<string[]>([]);

  const shownColumns = columns.filter(({ id }) => !hidden.includes(id));
  const sortColumn = columns.find(({ id }) => id === sort?.columnId);
  const found = tableRows(rows, query, search, sortColumn?.value, sort?.descending);
  const lastPage = Math.max(0, Math.ceil(found.length / PAGE_SIZE) - 1);
  const page = Math.min(chosenPage, lastPage);
  const before = page * PAGE_SIZE;
  const shown = found.slice(before, before + PAGE_SIZE);

  function filterBy(text: string) {
    setQuery(text);
    setPage(0);
  }
  function sortBy(columnId: string) {
    setSort({ columnId, descending: sort?.columnId === columnId && !sort.descending });
    setPage(0);
  }
  function toggleColumn(columnId: string) {
    if (hidden.includes(columnId)) setHidden(hidden.filter((id) => id !== columnId));
    else if (shownColumns.length > 1) setHidden([...hidden, columnId]);
  }

  return (
    <View role="group" aria-label={name} style={styles.table}>
      <TableToolbar
        query={query}
        placeholder={placeholder}
        columns={columns}
        hidden={hidden}
        onQuery={filterBy}
        onToggleColumn={toggleColumn}
      />
      <TableGrid rows={shown} columns={shownColumns} sort={sort} onSort={sortBy} />
      <View style={styles.footer}>
        <Text size={12} color="secondaryText" style={layout.fill}>
          {`Showing ${found.length && before + 1}–${before + shown.length} of ${found.length}`}
        </Text>
        <PageButtons page={page} lastPage={lastPage} disabledOpacity={0.35} onPage={setPage} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ table: { gap: 10 }, footer: { ...layout.row, gap: 12 } });
