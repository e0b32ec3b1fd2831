import { sumBy } from '@/lib/collections';
import type { TransactionsTab } from './transactionsQuery';

/** In base order. A width is the column's share of the table; the transactions tab has shares of its own. */
export const COLUMNS = [
  { id: 'dailyOrder', title: 'Daily order', width: 224, fittedWidth: 280 },
  { id: 'amount', title: 'Amount', width: 96, fittedWidth: 88 },
  { id: 'reference', title: 'Transaction', width: 128, fittedWidth: 120 },
  { id: 'orderNumber', title: 'Order', width: 88, fittedWidth: 100 },
  { id: 'status', title: 'Payment status', width: 160, fittedWidth: 160 },
  { id: 'paymentMethod', title: 'Payment method', width: 224, fittedWidth: 140 },
  { id: 'refundedAmount', title: 'Refunded', width: 96, fittedWidth: 80 },
  { id: 'createdAt', title: 'Created', width: 176, fittedWidth: 160 },
] as const;

export type ColumnId = (typeof COLUMNS)[number]['id'];

export const HIDEABLE_COLUMNS = COLUMNS.filter(({ id }) => id !== 'amount' && id !== 'reference');

export const CHECKBOX_WIDTH = 48;
const WIDTH_SCALE = 1.125;
const FITTED_GAP = 12;
const FITTED_FIRST: ColumnId[] = ['dailyOrder', 'amount', 'status', 'paymentMethod'];

const FITTED_COLUMNS = [
  ...COLUMNS.filter(({ id }) => FITTED_FIRST.includes(id)),
  ...COLUMNS.filter(({ id }) => !FITTED_FIRST.includes(id)),
].map((column) => ({ ...column, width: column.fittedWidth }));

export interface TableLayout {
  /** A fitted table never scrolls sideways. The others do, and their rows can be selected. */
  fitted: boolean;
  width: number;
  gap: number;
  columns: { id: ColumnId; title: string; width: number }[];
}

export function tableLayout(
  tab: TransactionsTab,
  hidden: readonly ColumnId[],
  viewport: number,
): TableLayout {
  const fitted = tab === 'transactions';
  const all: readonly TableLayout['columns'][number][] = fitted ? FITTED_COLUMNS : COLUMNS;
  const visible = all.filter(({ id }) => !hidden.includes(id));
  const shares = sumBy(visible, (column) => column.width);
  const width = fitted ? viewport : Math.max(viewport, CHECKBOX_WIDTH + shares * WIDTH_SCALE);
  const space = Math.max(0, width - (fitted ? FITTED_GAP * (visible.length - 1) : CHECKBOX_WIDTH));
  return {
    fitted,
    width,
    gap: fitted ? FITTED_GAP : 0,
    columns: visible.map((column) => ({ ...column, width: (column.width * space) / shares })),
  };
}
