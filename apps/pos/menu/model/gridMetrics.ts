import { CARD_GAP, GRID_INSET, MIN_GRID_CELLS } from './cardGridLayout';

const MIN_CELL_WIDTH = 180;
const BASE_CELL_HEIGHT = 125;
/** How far cells may shrink to let one more row in. */
const MIN_SQUEEZE = 0.9;

export type GridMetrics = {
  /** One cell, in pixels. */
  cardWidth: number;
  cardHeight: number;
  columns: number;
  rows: number;
  gridWidth: number;
  viewportHeight: number;
};

const insideInsets = (length: number) => Math.max(0, length - 2 * GRID_INSET);

const cellsThatFit = (length: number, cell: number) =>
  Math.max(MIN_GRID_CELLS, Math.floor((length + CARD_GAP) / (cell + CARD_GAP)));

const cellLength = (length: number, cells: number) => Math.max(0, (length - CARD_GAP * (cells - 1)) / cells);

function rowCount(gridHeight: number): number {
  const oneMore = cellsThatFit(gridHeight, BASE_CELL_HEIGHT) + 1;
  const squeeze = Math.min(1, (gridHeight - CARD_GAP * (oneMore - 1)) / (BASE_CELL_HEIGHT * oneMore));
  return cellsThatFit(gridHeight, squeeze >= MIN_SQUEEZE ? BASE_CELL_HEIGHT * squeeze : BASE_CELL_HEIGHT);
}

/** Rows are counted with the footer's room, so a footer sliding in shortens the cards without moving any. */
export function calculateGridMetrics(
  width: number,
  viewportHeight: number,
  reservedFooterHeight = 0,
): GridMetrics {
  const gridWidth = insideInsets(width);
  const columns = cellsThatFit(gridWidth, MIN_CELL_WIDTH);
  const rows = rowCount(insideInsets(viewportHeight + reservedFooterHeight));
  return {
    cardWidth: cellLength(gridWidth, columns),
    cardHeight: cellLength(insideInsets(viewportHeight), rows),
    columns,
    rows,
    gridWidth,
    viewportHeight,
  };
}
