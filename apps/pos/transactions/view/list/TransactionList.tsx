/*
 * Connects the store of lists to the table. It reads the state of the current tab, works out the
 * columns from the measured width, and turns presses on headings and checkboxes into calls on
 * lists, after which the store brings back the new state. The time goes down through context, not
 * props, so a tick leaves the memoized rows alone.
 */
import { useCallback, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { useTickingNow } from '@/ui/useTickingNow';
import type { TransactionLists } from '../../data/list/transactionLists';
import { type ColumnId, tableLayout } from '../../model/list/columns';
import { isAllSelected, toggled } from '../../model/list/tabState';
import type { TransactionDetail } from '../../model/transaction';
import { TransactionTable } from '../controls/TransactionTable';
import { ListClockContext } from './DailyOrder';
import { EmptyList } from './EmptyList';
import { HeaderRow } from './HeaderRow';
import { TransactionRow } from './TransactionRow';

interface TransactionListProps {
  lists: TransactionLists;
  /** Not under the reports panel. */
  active: boolean;
  todayOnly: boolean;
  hiddenColumns: readonly ColumnId[];
  onOpen(detail: TransactionDetail): void;
}

export function TransactionList({ lists, active, todayOnly, hiddenColumns, onOpen }: TransactionListProps) {
  const { tab, tabs, offline } = useStore(lists.store);
  const { rows, selection, filters, loading, isUnreachable, error } = tabs[tab];
  // Stays 0 until the table reports its width, so the layout is worked out a second time once that
  // arrives.
  const [viewportWidth, setViewportWidth] = useState(0);
  // Memoized because the rows get it as a prop: a new object on each render would redraw them all.
  const table = useMemo(
    () => tableLayout(tab, hiddenColumns, viewportWidth),
    [tab, hiddenColumns, viewportWidth],
  );
  const now = useTickingNow(60_000, active && tab === 'transactions');
  const allSelected = isAllSelected({ rows, selection });

  // Stays the same function as long as lists does, which the memo on the rows relies on. It
  // toggles the selection in the state it is handed, not the one of this render, so quick presses
  // build on each other.
  const toggleRow = useCallback(
    (id: string) => lists.change((state) => ({ selection: toggled(state.selection, id) })),
    [lists],
  );
  // Covers the rows at hand, thus one page. When they are all selected, it clears the selection
  // instead.
  const toggleAll = () => lists.change(() => ({ selection: allSelected ? [] : rows.map(({ id }) => id) }));
  // A newly picked column starts ascending, and pressing the sorted one flips it: amount goes
  // ascending, descending, ascending, and a press on status then starts ascending again.
  const sortBy = (column: ColumnId) =>
    lists.filter({
      sort: { column, descending: column === filters.sort.column && !filters.sort.descending },
    });

  return (
    <ListClockContext value={now}>
      <TransactionTable
        rows={rows}
        loading={loading}
        tableWidth={table.width}
        fitViewport={table.fitted}
        viewportWidth={viewportWidth}
        onViewportWidth={setViewportWidth}
        empty={
          <EmptyList tab={tab} todayOnly={todayOnly} offline={offline || isUnreachable} failed={!!error} />
        }
        header={
          <HeaderRow
            tab={tab}
            table={table}
            sortedBy={filters.sort.column}
            allSelected={allSelected}
            onToggleAll={toggleAll}
            onSort={sortBy}
          />
        }
        renderItem={({ item }) => (
          <TransactionRow
            row={item}
            table={table}
            selected={selection.includes(item.id)}
            onToggle={toggleRow}
            onOpen={onOpen}
          />
        )}
      />
    </ListClockContext>
  );
}
