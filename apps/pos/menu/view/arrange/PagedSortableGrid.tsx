import { useRef, useState } from 'react';
import { type ScrollView, View } from 'react-native';
import Animated, { useAnimatedReaction, useAnimatedScrollHandler } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { DragScrollView } from '@/platform/scrolling';
import { cancelPress } from '@/platform/touches';
import { useStableCallback } from '@/ui/useStableCallback';
import {
  type CardPositions,
  cardPageCount,
  GRID_INSET,
  spanPixels,
  visibleCardIds,
} from '../../model/cardGridLayout';
import type { GridMetrics } from '../../model/gridMetrics';
import type { ItemCardView } from '../../model/itemCardView';
import { ItemCard } from '../grid/ItemCard';
import { useCardPositions } from '../grid/useCardPositions';
import { GhostSortableGridItem } from './GhostSortableGridItem';
import { type CardDrag, useCardDrag } from './useCardDrag';

const Pages = Animated.createAnimatedComponent(DragScrollView);

interface PagedSortableGridProps {
  items: readonly ItemCardView[];
  metrics: GridMetrics;
  currency: string;
  selectedItemId?: string | null;
  onItemPress(item: ItemCardView): void;
  onItemOrderChange?(itemIds: string[]): void;
}

/** How many pages there are, and which cards are near enough to draw. A drag redraws only when these change. */
function useMountedCards(
  { positions, scrollY }: CardDrag,
  packing: CardPositions,
  pageHeight: number,
  draggedId: string | null,
) {
  const [pageCount, setPageCount] = useState(() => cardPageCount(packing, pageHeight));
  const [idsKey, setIdsKey] = useState(() => visibleCardIds(packing, 0, pageHeight, null).sort().join());
  useAnimatedReaction(
    () => cardPageCount(positions.value, pageHeight),
    (count, before) => {
      if (count !== before) scheduleOnRN(setPageCount, count);
    },
  );
  useAnimatedReaction(
    () => visibleCardIds(positions.value, scrollY.value, pageHeight, draggedId).sort().join(),
    (key, before) => {
      if (key !== before) scheduleOnRN(setIdsKey, key);
    },
  );
  return { pageCount, mountedIds: new Set(idsKey.split(',')) };
}

/** The item grid while its cards can be dragged, within a page or over its edge. */
export function PagedSortableGrid(props: PagedSortableGridProps) {
  const { items, metrics, currency, selectedItemId } = props;
  const pageHeight = metrics.viewportHeight;
  const pages = useRef<ScrollView>(null);
  const packing = useCardPositions(items, metrics);
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const select = useStableCallback(props.onItemPress);

  const drag = useCardDrag(packing, metrics, {
    onDragStart: useStableCallback((id: string) => {
      cancelPress();
      setDraggedId(id);
      const item = items.find((each) => each.id === id);
      if (item) select(item);
    }),
    onDrop: useStableCallback((order: string[]) => {
      if (order.length === items.length) props.onItemOrderChange?.(order);
      setDraggedId(null);
    }),
    onTurnPage: useStableCallback((page: number) => pages.current?.scrollTo({ y: page * pageHeight })),
  });
  const { scrollY } = drag;
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => scrollY.set(contentOffset.y));
  const { pageCount, mountedIds } = useMountedCards(drag, packing, pageHeight, draggedId);

  function renderCard(item: ItemCardView) {
    const slot = packing[item.id];
    if (!slot || !mountedIds.has(item.id)) return null;
    const width = spanPixels(slot.widthSpan, metrics.cardWidth);
    const height = spanPixels(slot.heightSpan, metrics.cardHeight);
    const isDragged = item.id === draggedId;
    return (
      <GhostSortableGridItem
        key={item.id}
        id={item.id}
        drag={drag}
        initialSlot={slot}
        size={{ width, height }}
        ghostVisible={isDragged}
      >
        <ItemCard
          arranging
          item={item}
          cardWidth={width}
          cardHeight={height}
          currency={currency}
          selected={item.id === selectedItemId}
          isDragGhost={isDragged}
          onPress={select}
        />
      </GhostSortableGridItem>
    );
  }

  return (
    <Pages
      ref={pages}
      onScroll={onScroll}
      scrollEventThrottle={16}
      snapToInterval={pageHeight}
      disableIntervalMomentum
      decelerationRate="fast"
      overScrollMode="never"
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={{ padding: GRID_INSET }}
    >
      <View style={{ height: pageCount * pageHeight - 2 * GRID_INSET }}>{items.map(renderCard)}</View>
    </Pages>
  );
}
