import { type Edges, type Point, samePoint } from '@/lib/geometry';
import { createMinHeap } from './minHeap';
import type { ClearLine, ClearStretch } from './obstacles';

const MIN_CELL = 6;
const MAX_CELLS = 220;
/** More than a booth or a side room holds. */
const ENCLOSURE_NODES = 2_000;

interface GridLine {
  at: number;
  isClear: ClearStretch;
}

interface Grid {
  columns: GridLine[];
  rows: GridLine[];
}

/** Even lines across the box, and lines through both ends, so that those are nodes. */
function gridOf(start: Point, end: Point, box: Edges, clear: ClearLine): Grid {
  const cell = Math.max(MIN_CELL, Math.max(box.right - box.left, box.bottom - box.top) / MAX_CELLS);
  const positions = (from: number, to: number, ...ends: number[]) => {
    const even = Array.from({ length: Math.ceil((to - from) / cell) + 1 }, (_, i) =>
      Math.min(to, from + i * cell),
    );
    return [...new Set([...even, ...ends])].sort((a, b) => a - b);
  };
  return {
    columns: positions(box.left, box.right, start.x, end.x).map((at) => ({ at, isClear: clear('y', at) })),
    rows: positions(box.top, box.bottom, start.y, end.y).map((at) => ({ at, isClear: clear('x', at) })),
  };
}

function isStraightAndClear({ columns, rows }: Grid, from: Point, to: Point): boolean {
  if (from.y === to.y) return rows.find(({ at }) => at === from.y)?.isClear(from.x, to.x) ?? false;
  return from.x === to.x && (columns.find(({ at }) => at === from.x)?.isClear(from.y, to.y) ?? false);
}

/** A* by length alone. Gives every node on the way, or none; null when it gave up after `maxNodes`. */
function search({ columns, rows }: Grid, start: Point, end: Point, maxNodes = Infinity): Point[] | null {
  const width = columns.length;
  const nodeAt = ({ x, y }: Point) =>
    rows.findIndex(({ at }) => at === y) * width + columns.findIndex(({ at }) => at === x);
  const costs = new Float64Array(width * rows.length).fill(Infinity);
  const cameFrom = new Int32Array(costs.length).fill(-1);
  const closed = new Uint8Array(costs.length);
  const open = createMinHeap();
  const goal = nodeAt(end);

  function step(
    from: number,
    to: number,
    column: GridLine,
    row: GridLine,
    nextColumn?: GridLine,
    nextRow?: GridLine,
  ) {
    if (!nextColumn || !nextRow || closed[to]) return;
    const cost = (costs[from] ?? 0) + Math.abs(nextColumn.at - column.at) + Math.abs(nextRow.at - row.at);
    if (cost >= (costs[to] ?? 0)) return;
    if (!(nextRow === row ? row.isClear(column.at, nextColumn.at) : column.isClear(row.at, nextRow.at)))
      return;
    costs[to] = cost;
    cameFrom[to] = from;
    open.add(to, cost + Math.abs(nextColumn.at - end.x) + Math.abs(nextRow.at - end.y));
  }

  let visited = 0;
  costs[nodeAt(start)] = 0;
  for (let node: number | undefined = nodeAt(start); node !== goal; node = open.take()) {
    if (node === undefined) return [];
    const i = node % width;
    const j = (node - i) / width;
    const column = columns[i];
    const row = rows[j];
    if (closed[node] || !column || !row) continue;
    if (++visited > maxNodes) return null;
    closed[node] = 1;
    step(node, node + 1, column, row, columns[i + 1], row);
    step(node, node - 1, column, row, columns[i - 1], row);
    step(node, node + width, column, row, column, rows[j + 1]);
    step(node, node - width, column, row, column, rows[j - 1]);
  }

  const path: Point[] = [];
  for (let node = goal; node >= 0; node = cameFrom[node] ?? -1) {
    path.unshift({ x: columns[node % width]?.at ?? 0, y: rows[Math.floor(node / width)]?.at ?? 0 });
  }
  return path;
}

/** From each corner, jumps to the farthest node that a clear straight line reaches. */
function straighten(grid: Grid, path: Point[]): Point[] {
  const corners: Point[] = [];
  let index = 0;
  for (let from = path[0]; from; from = path[index]) {
    const corner = from;
    corners.push(corner);
    index = Math.max(
      index + 1,
      path.findLastIndex((to) => isStraightAndClear(grid, corner, to)),
    );
  }
  return corners;
}

/** A shortest way from start to end in level and upright segments, or nothing when there is none. */
export function connectionRoute(start: Point, end: Point, box: Edges, clear: ClearLine): Point[] {
  const grid = gridOf(start, end, box, clear);
  if (isStraightAndClear(grid, start, end)) return [start, end].map(({ x, y }) => ({ x, y }));
  if (samePoint(start, end) || [start, end].some((point) => !isStraightAndClear(grid, point, point)))
    return [];
  // An end that is walled in shows so at once from inside; from outside, only after the whole room has been searched.
  if (search(grid, end, start, ENCLOSURE_NODES)?.length === 0) return [];
  return straighten(grid, search(grid, start, end) ?? []);
}
