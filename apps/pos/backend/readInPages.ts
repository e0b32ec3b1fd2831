import { chunk } from '@/lib/collections';

/** A gateway may refuse an address of 8 KB, which two hundred ids fill. */
const PAGE_SIZE = 100;
/** Few enough to leave connections for the rest of the app. */
const PAGES_AT_ONCE = 3;

/** The rows of any number of ids, each page's in the order that its read gives them. */
export async function readInPages<Row>(
  ids: readonly string[],
  readPage: (ids: string[]) => Promise<Row[]>,
): Promise<Row[]> {
  const rows: Row[] = [];
  for (const pages of chunk(chunk(ids, PAGE_SIZE), PAGES_AT_ONCE)) {
    rows.push(...(await Promise.all(pages.map(readPage))).flat());
  }
  return rows;
}
