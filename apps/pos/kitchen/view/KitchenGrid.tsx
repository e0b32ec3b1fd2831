import { memo, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useReducedMotion } from '@/ui/useReducedMotion';
import type { KitchenOrder } from '../model/kitchenOrders';
import {
  CARD_GAP,
  cardHeightFor,
  GRID_TOP_PADDING,
  type GridCell,
  type GridColumns,
  kitchenGridLayout,
  kitchenGridWindow,
} from '../model/ticketGrid';
import { ticketTransition } from './card/ticketLook';
import { Waiting } from './Placeholders';

interface KitchenGridProps extends GridColumns {
  data: KitchenOrder[];
  /** While it keeps its identity, only the cells whose order or place changed are redrawn. */
  renderItem(order: KitchenOrder, cardHeight: number): ReactNode;
  empty: ReactNode;
  hasMore: boolean;
  loadingMore: boolean;
  /** May be called several times for one approach to the end. */
  onEndReached(): void;
}

type GlidingCellProps = GridCell<KitchenOrder> & Pick<KitchenGridProps, 'renderItem'> & { width: number };

const GlidingCell = memo(function GlidingCell({ item, x, y, width, height, renderItem }: GlidingCellProps) {
  const transition = ticketTransition(useReducedMotion());
  return (
    <Animated.View
      style={[
        styles.cell,
        { width, height, transform: [{ translateX: x }, { translateY: y }] },
        { transitionProperty: ['transform', 'width', 'height'], ...transition },
      ]}
    >
      {renderItem(item, height)}
    </Animated.View>
  );
});

/** Cards in rows. Only those near the view are mounted, and they glide to their places when the list changes. */
export function KitchenGrid(props: KitchenGridProps) {
  const { data, columns, cardWidth, renderItem, empty, hasMore, loadingMore, onEndReached } = props;
  const [viewport, measure] = useMeasuredSize();
  // A row and not an offset, so that scrolling redraws once for each row passed.
  const [topRow, setTopRow] = useState(0);

  const cardHeight = cardHeightFor(viewport.height);
  const rowPitch = cardHeight + CARD_GAP;
  const grid = useMemo(
    () => kitchenGridLayout(data, { columns, cardWidth }, cardHeight),
    [data, columns, cardWidth, cardHeight],
  );
  const offset = Math.min(topRow * rowPitch, Math.max(0, grid.height - viewport.height));

  const position = useRef(0);

  function askForMoreAtEnd() {
    const isAtEnd = position.current > 0 && position.current + viewport.height >= grid.height - cardHeight;
    if (isAtEnd && hasMore && !loadingMore) onEndReached();
  }

  function scrolled({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    position.current = Math.max(0, nativeEvent.contentOffset.y - GRID_TOP_PADDING);
    setTopRow(Math.floor(position.current / rowPitch));
    askForMoreAtEnd();
  }

  // A grid that rests at its end cannot be scrolled further, so nothing else would ask for a ticket that arrives.
  useEffect(askForMoreAtEnd);

  return (
    <DragScrollView
      testID="kitchen-grid"
      onLayout={measure}
      onScroll={scrolled}
      scrollEventThrottle={32}
      showsVerticalScrollIndicator={false}
      removeClippedSubviews={false}
      style={layout.fill}
      contentContainerStyle={styles.content}
    >
      {data.length === 0 && empty}
      {data.length > 0 && viewport.height > 0 && (
        <View style={{ height: grid.height }}>
          {kitchenGridWindow(grid.cells, offset, viewport.height).map((cell) => (
            <GlidingCell {...cell} key={cell.item.id} width={cardWidth} renderItem={renderItem} />
          ))}
        </View>
      )}
      {data.length > 0 && loadingMore && (
        <View style={styles.loadingRow}>
          <Waiting label="Loading more tickets" size={20} />
        </View>
      )}
    </DragScrollView>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingTop: GRID_TOP_PADDING },
  cell: { position: 'absolute', top: 0, left: 0 },
  loadingRow: { height: 56 },
});
