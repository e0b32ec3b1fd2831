import { compareNatural } from '@/lib/collections';

export type SortKey = number | string;

function compareKeys(a: SortKey, b: SortKey): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : compareNatural(String(a), String(b));
}

/** The rows that the query finds, sorted by `value` if there is one. Equal rows keep their order. */
export function tableRows<Row>(
  rows: readonly Row[],
  query: string,
  search: (row: Row) => string,
  value?: (row: Row) => SortKey,
  descending = false,
): Row[] {
  const wanted = query.trim().toLocaleLowerCase();
  const found = rows.filter((row) => search(row).toLocaleLowerCase().includes(wanted));
  const direction = descending ? -1 : 1;
  return value ? found.sort((a, b) => direction * compareKeys(value(a), value(b))) : found;
}
