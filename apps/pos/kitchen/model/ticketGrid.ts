import { clamp } from '@/lib/clamp';

export const CARD_GAP = 12;
export const GRID_TOP_PADDING = 16;
const NARROWEST_PITCH = 260;
const MOST_COLUMNS = 4;

export type GridColumns = { columns: number; cardWidth: number };
export type GridCell<Item> = { item: Item; x: number; y: number; height: number };

export function gridColumns(width: number): GridColumns {
  const columns = clamp(Math.floor((width + CARD_GAP) / NARROWEST_PITCH), 1, MOST_COLUMNS);
  return { columns, cardWidth: Math.max(1, (width - (columns - 1) * CARD_GAP) / columns) };
}

/** A page is always whole rows. */
export const pageSizeFor = (columns: number): number => (columns === 3 ? 18 : 20);

/** Two rows fill the view exactly. */
export const cardHeightFor = (viewportHeight: number): number =>
  Math.max(1, (viewportHeight - GRID_TOP_PADDING - 2 * CARD_GAP) / 2);

/** The height includes the gap below the last row. */
export function kitchenGridLayout<Item>(
  items: readonly Item[],
  { columns, cardWidth }: GridColumns,
  height: number,
) {
  const cells: GridCell<Item>[] = items.map((item, index) => ({
    item,
    x: (index % columns) * (cardWidth + CARD_GAP),
    y: Math.floor(index / columns) * (height + CARD_GAP),
    height,
  }));
  return { cells, height: Math.ceil(items.length / columns) * (height + CARD_GAP) };
}

/** The cells worth mounting: those on view, and one view's height above and below. */
export function kitchenGridWindow<Item>(cells: GridCell<Item>[], offset: number, viewportHeight: number) {
  return cells.filter(
    ({ y, height }) => y + height >= offset - viewportHeight && y <= offset + 2 * viewportHeight,
  );
}
