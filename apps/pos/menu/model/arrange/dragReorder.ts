// A drag runs on the UI thread, so everything here is a worklet.
import type { Point } from '@/lib/geometry';
import { type CardPositions, packCards } from '../cardGridLayout';
import type { GridMetrics } from '../gridMetrics';

/** A page turn that has been asked for, which holds back another until the page changes or the finger retreats. */
export type EdgeLock = { direction: 1 | -1; page: number } | null;

const MOVEMENT_THRESHOLD = 0.5;
const MAX_EDGE_ZONE = 72;

function cardsInOrder(positions: CardPositions) {
  'worklet';
  return Object.entries(positions)
    .sort(([, a], [, b]) => a.index - b.index)
    .map(([id, { widthSpan, heightSpan }]) => ({ id, widthSpan, heightSpan }));
}

export function orderOf(positions: CardPositions): string[] {
  'worklet';
  return cardsInOrder(positions).map(({ id }) => id);
}

/** Moves one card to another place in the order and packs again. The same map means that nothing moved. */
export function reorderPagedGridInsert(
  positions: CardPositions,
  activeId: string,
  targetIndex: number,
  { columns, rows, cardWidth, cardHeight, viewportHeight }: GridMetrics,
): CardPositions {
  'worklet';
  const from = positions[activeId]?.index;
  if (from === undefined || from === targetIndex) return positions;
  const cards = cardsInOrder(positions);
  cards.splice(targetIndex, 0, ...cards.splice(from, 1));
  return packCards(cards, columns, rows, cardWidth, cardHeight, viewportHeight).positions;
}

/** The place of the card in view whose corner is nearest to the point; the earlier one wins a tie. */
export function nearestSlotIndex(positions: CardPositions, point: Point, scrollY: number, grid: GridMetrics) {
  'worklet';
  let nearest: number | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const { index, x, y, heightSpan } of Object.values(positions)) {
    if (y + grid.cardHeight * heightSpan < scrollY || y > scrollY + grid.viewportHeight) continue;
    const distance = (x - point.x) ** 2 + (y - point.y) ** 2;
    if (distance < shortest) {
      shortest = distance;
      nearest = index;
    }
  }
  return nearest;
}

type EdgeMove = {
  movementY: number;
  /** The card's top within the page in view. */
  top: number;
  page: number;
  pageCount: number;
};

/** The lock after a move of the finger. A new lock, not the one given, asks for a page turn. */
export function edgeLockAfter(
  lock: EdgeLock,
  { movementY, top, page, pageCount }: EdgeMove,
  grid: GridMetrics,
): EdgeLock {
  'worklet';
  if (lock?.page === page && movementY * lock.direction >= -MOVEMENT_THRESHOLD) return lock;
  const zone = Math.min(0.55 * grid.cardHeight, MAX_EDGE_ZONE);
  const isAtBottom = top + grid.cardHeight >= grid.viewportHeight - zone;
  if (movementY > MOVEMENT_THRESHOLD && isAtBottom && page < pageCount - 1) return { direction: 1, page };
  if (movementY < -MOVEMENT_THRESHOLD && top <= zone && page > 0) return { direction: -1, page };
  return null;
}
