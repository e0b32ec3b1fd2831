import { useEffect, useMemo } from 'react';
import { useAnimatedReaction, useDerivedValue, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { clamp } from '@/lib/clamp';
import type { Point } from '@/lib/geometry';
import {
  type EdgeLock,
  edgeLockAfter,
  nearestSlotIndex,
  orderOf,
  reorderPagedGridInsert,
} from '../../model/arrange/dragReorder';
import { type CardPositions, cardPageCount } from '../../model/cardGridLayout';
import type { GridMetrics } from '../../model/gridMetrics';

const REPACK_EVERY_MS = 80;

type Drag = {
  id: string;
  /** From the finger, on the screen, to the card's corner within the page in view. */
  grip: Point;
  finger: Point;
  edgeLock: EdgeLock;
};

/** Called on the main thread. They must not change between renders. */
interface DragListeners {
  onDragStart(id: string): void;
  onDrop(order: string[]): void;
  onTurnPage(page: number): void;
}

export type CardDrag = ReturnType<typeof useCardDrag>;

/** The drag of one card across the pages of the grid. All of it runs on the UI thread. */
export function useCardDrag(
  packing: CardPositions,
  grid: GridMetrics,
  { onDragStart, onDrop, onTurnPage }: DragListeners,
) {
  const positions = useSharedValue(packing);
  const scrollY = useSharedValue(0);
  const drag = useSharedValue<Drag | null>(null);
  const repackedAt = useSharedValue(0);
  useEffect(() => positions.set(packing), [positions, packing]);

  // It also moves while the page scrolls under a finger that is still.
  const carried = useDerivedValue(() => {
    if (!drag.value) return null;
    const { id, grip, finger } = drag.value;
    return { id, x: finger.x + grip.x, y: finger.y + grip.y + scrollY.value };
  });

  useAnimatedReaction(
    () => carried.value,
    (card) => {
      if (!card || Date.now() - repackedAt.get() < REPACK_EVERY_MS) return;
      repackedAt.set(Date.now());
      const target = nearestSlotIndex(positions.get(), card, scrollY.get(), grid);
      if (target !== null) positions.set(reorderPagedGridInsert(positions.get(), card.id, target, grid));
    },
  );

  return useMemo(() => {
    function start(id: string, finger: Point) {
      'worklet';
      const slot = positions.get()[id];
      if (!slot || drag.get()) return;
      drag.set({
        id,
        finger,
        grip: { x: slot.x - finger.x, y: slot.y - scrollY.get() - finger.y },
        edgeLock: null,
      });
      scheduleOnRN(onDragStart, id);
    }

    function move(id: string, finger: Point) {
      'worklet';
      const before = drag.get();
      if (before?.id !== id) return;
      const pageCount = cardPageCount(positions.get(), grid.viewportHeight);
      const page = clamp(Math.round(scrollY.get() / grid.viewportHeight), 0, pageCount - 1);
      const movement = {
        movementY: finger.y - before.finger.y,
        top: finger.y + before.grip.y,
        page,
        pageCount,
      };
      const edgeLock = edgeLockAfter(before.edgeLock, movement, grid);
      if (edgeLock && edgeLock !== before.edgeLock) scheduleOnRN(onTurnPage, page + edgeLock.direction);
      drag.set({ ...before, finger, edgeLock });
    }

    function end(id: string) {
      'worklet';
      if (drag.get()?.id !== id) return;
      drag.set(null);
      scheduleOnRN(onDrop, orderOf(positions.get()));
    }

    return { positions, scrollY, carried, start, move, end };
  }, [positions, scrollY, drag, carried, grid, onDragStart, onDrop, onTurnPage]);
}
