import { sumBy } from './collections';

/** A whole number from 0 up to, not including, the limit. */
export const randomBelow = (limit: number): number => Math.floor(Math.random() * limit);

export function randomOf<Entry>(entries: readonly Entry[]): Entry | undefined {
  return entries[randomBelow(entries.length)];
}

export function shuffled<Entry>(entries: readonly Entry[]): Entry[] {
  const result = [...entries];
  for (let last = result.length - 1; last > 0; last--) {
    const other = randomBelow(last + 1);
    [result[last], result[other]] = [result[other] as Entry, result[last] as Entry];
  }
  return result;
}

/** One entry, with a chance in proportion to its weight. */
export function weightedRandomOf<Entry>(
  entries: readonly Entry[],
  weightOf: (entry: Entry) => number,
): Entry | undefined {
  let remaining = Math.random() * sumBy(entries, weightOf);
  for (const entry of entries) {
    remaining -= weightOf(entry);
    if (remaining < 0) return entry;
  }
  return entries.at(-1);
}
