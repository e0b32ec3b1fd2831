import { type ReactNode, useMemo, useState } from 'react';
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
  type GridColumns,
  kitchenGridLayout,
  kitchenGridWindow,
} from '../model/ticketGrid';
import { ticketTransition } from './card/ticketLook';
import { Waiting } from './Placeholders';

interface KitchenGridProps extends GridColumns {
  data: KitchenOrder[];
  renderItem(order: KitchenOrder, cardHeight: number): ReactNode;
  empty: ReactNode;
  hasMore: boolean;
  loadingMore: boolean;
  /** May be called several times for one approach to the end. */
  onEndReached(): void;
}

/** Cards in rows. Only those near the view are mounted, and they glide to their places when the list changes. */
export function KitchenGrid(props: KitchenGridProps) {
  const { data, columns, cardWidth, renderItem, empty, hasMore, loadingMore, onEndReached } = props;
  const [viewport, measure] = useMeasuredSize();
  // A row and not an offset, so that scrolling redraws once for each row passed.
  const [topRow, setTopRow] = useState(0);
  const transition = ticketTransition(useReducedMotion());

  const cardHeight = cardHeightFor(viewport.height);
  const rowPitch = cardHeight + CARD_GAP;
  const grid = useMemo(
    () => kitchenGridLayout(data, { columns, cardWidth }, cardHeight),
    [data, columns, cardWidth, cardHeight],
  );
  const offset = Math.min(topRow * rowPitch, Math.max(0, grid.height - viewport.height));

  function scrolled({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const position = Math.max(0, nativeEvent.contentOffset.y - GRID_TOP_PADDING);
    setTopRow(Math.floor(position / rowPitch));
    if (hasMore && !loadingMore && position + viewport.height >= grid.height - cardHeight) onEndReached();
  }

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
          {kitchenGridWindow(grid.cells, offset, viewport.height).map(({ item, x, y, height }) => (
            <Animated.View
              key={item.id}
              style={[
                styles.cell,
                { width: cardWidth, height, transform: [{ translateX: x }, { translateY: y }] },
                { transitionProperty: GLIDING, ...transition },
              ]}
            >
              {renderItem(item, height)}
            </Animated.View>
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

const GLIDING: ('transform' | 'width' | 'height')[] = ['transform', 'width', 'height'];

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingTop: GRID_TOP_PADDING },
  cell: { position: 'absolute', top: 0, left: 0 },
  loadingRow: { height: 56 },
});
