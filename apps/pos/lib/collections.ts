/** Rows under their key, each list in the order given. */
export function groupBy<Row, Key>(rows: Iterable<Row>, keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>();
  for (const row of rows) {
    const key = keyOf(row);
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
  return groups;
}

export function indexById<Row extends { id: string }>(rows: Iterable<Row>): Map<string, Row> {
  const index = new Map<string, Row>();
  for (const row of rows) index.set(row.id, row);
  return index;
}

/** The first row of each key, in the order given. */
export function uniqueBy<Row, Key>(rows: readonly Row[], keyOf: (row: Row) => Key): Row[] {
  const seen = new Set<Key>();
  return rows.filter((row) => {
    const key = keyOf(row);
    if (seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}

export function sumBy<Row>(rows: readonly Row[], amountOf: (row: Row) => number): number {
  return rows.reduce((sum, row) => sum + amountOf(row), 0);
}

export function chunk<Row>(rows: readonly Row[], size: number): Row[][] {
  const chunks: Row[][] = [];
  for (let start = 0; start < rows.length; start += size) chunks.push(rows.slice(start, start + size));
  return chunks;
}

/** A sorted copy; equal positions keep the order given. */
export function byPosition<Row extends { position: number }>(rows: readonly Row[] = []): Row[] {
  return [...rows].sort((a, b) => a.position - b.position);
}

/** Computes once per record, and forgets the answer together with the record. */
export function oncePerRecord<Source extends object, Result extends object>(
  compute: (record: Source) => Result,
): (record: Source) => Result {
  const results = new WeakMap<Source, Result>();
  return (record) => {
    const result = results.get(record) ?? compute(record);
    results.set(record, result);
    return result;
  };
}

/** For ids, dates and timestamps, which need no alphabet. */
export const compareText = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

// Made once: on Hermes a collator is a Java object, and `localeCompare` makes one for every comparison.
const alphabeticalOrder = new Intl.Collator('en-GB');
const naturalOrder = new Intl.Collator('en-GB', { numeric: true });

export const compareAlphabetical = (a: string, b: string): number => alphabeticalOrder.compare(a, b);

/** "Table 2" comes before "Table 10". */
export const compareNatural = (a: string, b: string): number => naturalOrder.compare(a, b);
