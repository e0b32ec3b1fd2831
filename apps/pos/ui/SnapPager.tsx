import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { FlatList, View } from 'react-native';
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
}

interface Place<Page> {
  page: number;
  /** The number of the swipe that holds the pager until its owner has answered; 0 for none. */
  swipe: number;
  /** The page on which the last swipe came to rest. */
  swipedTo: Page | undefined;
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
}: SnapPagerProps<Page>) {
  const list = useRef<FlatList<Page>>(null);
  const reducedMotion = useReducedMotion();
  const [initialIndex] = useState(index);
  const pageAt = (position: number) => clamp(Math.round(position), 0, Math.max(0, data.length - 1));
  // Its key will not do: an owner may give one to whichever page is current.
  const current = data[index ?? -1];
  const place = useRef<Place<Page>>({ page: index ?? 0, swipe: 0, swipedTo: undefined }).current;
  const [settledSwipe, setSettledSwipe] = useState(0);

  const showPage = useStableCallback((animated: boolean) => {
    // An owner that adopts the swipe may shift its list too, and that must not show as a scroll.
    const isAdopted = current !== undefined && current === place.swipedTo;
    if (place.swipe !== 0 && !isAdopted) return;
    place.page = pageAt(index ?? place.page);
    list.current?.scrollToOffset({ offset: place.page * pageSize, animated: animated && !reducedMotion });
  });

  const swipeHandlers = useSwipeSettle(
    horizontal,
    () => {
      place.swipe = Math.max(place.swipe, settledSwipe) + 1;
      place.swipedTo = undefined;
      onDragStart?.();
    },
    async (offset) => {
      const { swipe } = place;
      place.page = offset === null ? (index ?? place.page) : pageAt(offset / pageSize);
      place.swipedTo = data[place.page];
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them moves the page to show
  useLayoutEffect(() => showPage(false), [index, current, pageSize]);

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
      // With this set, a browser's list that is back at its first page draws nothing new.
      initialScrollIndex={initialIndex && index ? pageAt(initialIndex) : undefined}
      initialNumToRender={pagesKept}
      maxToRenderPerBatch={pagesKept}
      windowSize={2 * pagesKept + 1}
      removeClippedSubviews={false}
      onContentSizeChange={() => showPage(false)}
      renderScrollComponent={renderDragScroll}
      horizontal={horizontal}
      scrollEnabled={scrollEnabled}
      snapToInterval={pageSize}
      disableIntervalMomentum
      decelerationRate="fast"
      overScrollMode="never"
      nestedScrollEnabled
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={
        horizontal ? { paddingHorizontal: sidePadding } : { paddingVertical: sidePadding }
      }
    />
  );
}
