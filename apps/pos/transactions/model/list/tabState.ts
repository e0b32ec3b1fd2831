import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { PosTransaction } from '../transaction';
import type { ColumnId } from './columns';
import { type DateRange, NO_DATES } from './filterDates';
import type { TransactionsPage } from './transactionsQuery';

/** What staff have asked a tab for. */
export interface TabFilters {
  search: string;
  statuses: readonly string[];
  paymentMethods: readonly string[];
  dates: DateRange;
  sort: { column: ColumnId; descending: boolean };
}

export interface TabState {
  filters: TabFilters;
  page: number;
  /** Raised to load the same page again. */
  reloads: number;
  loading: boolean;
  /** The web API did not answer, so nobody knows whether there are any rows. It is asked again soon. */
  isUnreachable: boolean;
  error: string | null;
  rows: PosTransaction[];
  total: number;
  statusOptions: string[];
  paymentMethodOptions: string[];
  selection: readonly string[];
}

export const NO_FILTERS = { search: '', statuses: [], paymentMethods: [], dates: NO_DATES };
export const NO_ROWS: Pick<TabState, 'rows' | 'selection'> = { rows: [], selection: [] };

export const NEW_TAB: TabState = {
  ...NO_ROWS,
  filters: { ...NO_FILTERS, sort: { column: 'createdAt', descending: true } },
  page: 0,
  reloads: 0,
  loading: true,
  isUnreachable: false,
  error: null,
  total: 0,
  statusOptions: [],
  paymentMethodOptions: [],
};

export const hasFilters = ({ search, statuses, paymentMethods, dates }: TabFilters): boolean =>
  !!(search.trim() || statuses.length || paymentMethods.length || dates.from || dates.to);

export const toggled = <Id>(ids: readonly Id[], id: Id): Id[] =>
  ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];

export const isAllSelected = ({ rows, selection }: Pick<TabState, 'rows' | 'selection'>): boolean =>
  rows.length > 0 && rows.every(({ id }) => selection.includes(id));

/** Rows that did not change keep their objects, and so does the list, so that they are not drawn again. */
export function reconcileTransactionRows<Row extends { id: string }>(previous: Row[], next: Row[]): Row[] {
  const known = indexById(previous);
  return reuseJsonSnapshot(
    previous,
    next.map((row) => reuseJsonSnapshot(known.get(row.id) ?? row, row)),
  );
}

export function withAnswer({ rows, selection }: TabState, answer: TransactionsPage): Partial<TabState> {
  const stillListed = selection.filter((id) => answer.rows.some((row) => row.id === id));
  return {
    loading: false,
    rows: reconcileTransactionRows(rows, answer.rows),
    selection: reuseJsonSnapshot(selection, stillListed),
    total: answer.total,
    page: answer.page,
    statusOptions: answer.statuses,
    paymentMethodOptions: answer.paymentMethods,
  };
}
