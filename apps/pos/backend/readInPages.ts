import { chunk } from '@/lib/collections';

/** A gateway may refuse an address of 8 KB, which two hundred ids fill. */
const PAGE_SIZE = 100;
/** Few enough to leave connections for the rest of the app. */
const PAGES_AT_ONCE = 3;
/** A hosted gateway leaves out what exceeds this, and does not say so. */
const MOST_ROWS = 1_000;

/** The rows of any number of ids, each page's in the order that its read gives them. */
export async function readInPages<Row>(
  ids: readonly string[],
  readPage: (ids: string[]) => Promise<Row[]>,
): Promise<Row[]> {
  async function readWhole(page: string[]): Promise<Row[]> {
    const found = await readPage(page);
    if (found.length < MOST_ROWS || page.length === 1) return found;
    const halves = chunk(page, Math.ceil(page.length / 2));
    return (await Promise.all(halves.map(readWhole))).flat();
  }

  const rows: Row[] = [];
  for (const pages of chunk(chunk(ids, PAGE_SIZE), PAGES_AT_ONCE)) {
    rows.push(...(await Promise.all(pages.map(readWhole))).flat());
  }
  return rows;
}
