import { shuffled } from '@/lib/randomChoice';
import { type CardSize, MIN_GRID_CELLS } from '../cardGridLayout';
import { type Page, type Tile, tilePage } from './cutTiling';
import { tileInRows } from './rowTiling';

export const quickLayouts = [
  { value: 'mosaic', label: 'Mosaic' },
  { value: 'sections', label: 'Sections' },
  { value: 'bricks', label: 'Bricks' },
  { value: 'random', label: 'Random' },
] as const;

export type QuickLayoutStyle = (typeof quickLayouts)[number]['value'];

/** The most cards that a style can cut a page into. */
function capacityOf(style: QuickLayoutStyle, { width, height }: Page): number {
  if (style === 'sections') return width * (height - 1) - 1;
  return style === 'bricks' ? width * height : width * height - 3;
}

function tilesOf(style: QuickLayoutStyle, page: Page, count: number): Tile[] {
  const tiles =
    style === 'bricks' || style === 'sections'
      ? tileInRows(page, count, style)
      : tilePage(page, count, style);
  return tiles.sort((a, b) => a.y - b.y || a.x - b.x);
}

/** A press that left every card where it was would look as if it had not worked. */
function visiblyShuffled(ids: readonly string[]): string[] {
  const order = shuffled(ids);
  return order.every((id, index) => id === ids[index]) ? [...order.slice(1), ...order.slice(0, 1)] : order;
}

/** A new order and whole-cell sizes that fill each page of the grid. Every call gives another. */
export function quickLayout(ids: readonly string[], style: QuickLayoutStyle, columns: number, rows: number) {
  const cells = (count: number) => Math.max(MIN_GRID_CELLS, Math.floor(count));
  const page = { width: cells(columns), height: cells(rows) };
  const order = visiblyShuffled(ids);
  const pageCount = Math.ceil(ids.length / capacityOf(style, page));
  const tiles = Array.from({ length: pageCount }, (_, index) =>
    tilesOf(style, page, Math.floor(ids.length / pageCount) + (index < ids.length % pageCount ? 1 : 0)),
  ).flat();

  const sizes: Record<string, CardSize> = {};
  for (const [index, id] of order.entries()) {
    sizes[id] = { widthSpan: tiles[index]?.width ?? 1, heightSpan: tiles[index]?.height ?? 1 };
  }
  return { order, sizes };
}
