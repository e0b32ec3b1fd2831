import type { PosTransaction } from '../transaction';

export const TRANSACTIONS_TABS = ['transactions', 'refunds', 'disputes'] as const;
export type TransactionsTab = (typeof TRANSACTIONS_TABS)[number];

/** Fixed by the web API. */
export const PAGE_SIZE = 20;

export interface TransactionsQuery {
  /** From 0. */
  page: number;
  tab: TransactionsTab;
  search: string;
  statuses: readonly string[];
  paymentMethods: readonly string[];
  from?: string;
  /** Exclusive. */
  to?: string;
  /** The id of a column. */
  sort: string;
  descending: boolean;
}

export interface TransactionsPage {
  rows: PosTransaction[];
  total: number;
  /** The last page, when one beyond it was asked for. */
  page: number;
  /** What the tab's two filters can offer. */
  statuses: string[];
  paymentMethods: string[];
  testMode: boolean;
}

export const lastPageOf = (total: number): number => Math.max(0, Math.ceil(total / PAGE_SIZE) - 1);

export function queryString(restaurant: string, mode: 'live' | 'test', query: TransactionsQuery): string {
  const { page, tab, search, sort, descending, from, to } = query;
  const params = new URLSearchParams({
    restaurant,
    mode,
    page: String(page),
    tab,
    search,
    sort,
    descending: String(descending),
  });
  for (const status of query.statuses) params.append('status', status);
  for (const method of query.paymentMethods) params.append('method', method);
  if (from) params.append('from', from);
  if (to) params.append('to', to);
  return params.toString();
}
