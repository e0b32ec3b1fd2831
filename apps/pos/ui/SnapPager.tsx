import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { FlatList, type StyleProp, View, type ViewStyle } from 'react-native';
import { clamp } from '@/lib/clamp';
import { renderDragScroll } from '@/platform/scrolling';
import { useReducedMotion } from './useReducedMotion';
import { useStableCallback } from './useStableCallback';
import { useSwipeSettle } from './useSwipeSettle';

interface SnapPagerProps<Page> {
  data: readonly Page[];
  keyOf(page: Page, index: number): string;
  renderPage(page: Page, index: number): ReactNode;
  /** The distance from one page to the next. */
  pageSize: number;
  horizontal?: boolean;
  /** The page to show. Without it the pager stays wherever it is swiped to. */
  index?: number;
  onDragStart?(): void;
  /** A swipe has come to rest. If `index` is another page once this has finished, the pager scrolls back. */
  onSettle?(index: number): unknown;
  scrollEnabled?: boolean;
  /** How many pages stay drawn on each side of the one shown. */
  pagesKept?: number;
  /** Space before the first page and after the last, to centre pages smaller than the pager. */
  sidePadding?: number;
  /** Lets a fling pass several pages. */
  freeFling?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A list of equally sized pages that always comes to rest on one. */
export function SnapPager<Page>({
  data,
  keyOf,
  renderPage,
  pageSize,
  horizontal = false,
  index,
  onDragStart,
  onSettle,
  scrollEnabled,
  pagesKept = 1,
  sidePadding = 0,
  freeFling = false,
  style,
}: SnapPagerProps<Page>) {
  const list = useRef<FlatList<Page>>(null);
  const reducedMotion = useReducedMotion();
  const [initialIndex] = useState(index);
  const pageAt = (position: number) => clamp(Math.round(position), 0, Math.max(0, data.length - 1));
  /** The page it stands on, and the number of the swipe that has it meanwhile (0 for none). */
  const place = useRef({ page: index ?? 0, swipe: 0 }).current;
  const [settledSwipe, setSettledSwipe] = useState(0);

  const showPage = useStableCallback((animated: boolean) => {
    if (place.swipe !== 0) return;
    place.page = pageAt(index ?? place.page);
    list.current?.scrollToOffset({ offset: place.page * pageSize, animated: animated && !reducedMotion });
  });

  const swipeHandlers = useSwipeSettle(
    horizontal,
    () => {
      place.swipe = Math.max(place.swipe, settledSwipe) + 1;
      onDragStart?.();
    },
    async (offset) => {
      const { swipe } = place;
      place.page = pageAt(offset / pageSize);
      try {
        await onSettle?.(place.page);
      } finally {
        // Through state, so that the owner's new `index` has arrived by the time it is compared.
        setSettledSwipe(swipe);
      }
    },
  );

  useEffect(() => {
    if (settledSwipe === 0 || place.swipe !== settledSwipe) return;
    place.swipe = 0;
    showPage(true);
  }, [settledSwipe, place, showPage]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: either one moves the page's offset
  useLayoutEffect(() => showPage(false), [index, pageSize]);

  return (
    <FlatList
      {...swipeHandlers}
      ref={list}
      data={data}
      keyExtractor={keyOf}
      renderItem={({ item, index: at }) => (
        <View style={horizontal ? { width: pageSize } : { height: pageSize }}>{renderPage(item, at)}</View>
      )}
      getItemLayout={(_, at) => ({ index: at, length: pageSize, offset: at * pageSize })}
      initialScrollIndex={initialIndex ? pageAt(initialIndex) : undefined}
      initialNumToRender={pagesKept}
      maxToRenderPerBatch={pagesKept}
      windowSize={2 * pagesKept + 1}
      removeClippedSubviews={false}
      onContentSizeChange={() => showPage(false)}
      renderScrollComponent={renderDragScroll}
      horizontal={horizontal}
      scrollEnabled={scrollEnabled}
      snapToInterval={pageSize}
      disableIntervalMomentum={!freeFling}
      decelerationRate="fast"
      overScrollMode="never"
      nestedScrollEnabled
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={
        horizontal ? { paddingHorizontal: sidePadding } : { paddingVertical: sidePadding }
      }
      style={style}
    />
  );
}
