/*
 * Lays out a table with a fixed header above a virtualised list of rows, scrolling sideways if it
 * may be wider than its viewport. The viewport's width is measured here but held by the caller,
 * who passes it back in for centring the empty state.
 */
import type { ReactElement } from 'react';
import { FlatList, type ListRenderItem, StyleSheet, View } from 'react-native';
import { DragScrollView, renderDragScroll } from '@/platform/scrolling';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';

interface TransactionTableProps<Row> {
  rows: Row[];
  renderItem: ListRenderItem<Row>;
  header: ReactElement;
  empty: ReactElement;
  loading: boolean;
  tableWidth: number;
  viewportWidth: number;
  onViewportWidth(width: number): void;
  /** The table is as wide as its viewport and does not scroll sideways. */
  fitViewport?: boolean;
}

/**
 * Kept outside the component so that FlatList gets the same function on each render. Ids must be
 * unique among the rows.
 */
const keyOf = ({ id }: { id: string }) => id;

export function TransactionTable<Row extends { id: string }>(props: TransactionTableProps<Row>) {
  const { rows, loading, empty, viewportWidth, onViewportWidth } = props;
  // The header sits outside the FlatList, so it stays in place while rows scroll up and down, yet
  // shares their column and moves sideways with them. Loading shows only when there are no rows;
  // during a reload the present ones stay visible.
  const column = (
    <View style={[styles.column, { width: props.tableWidth }]}>
      {props.header}
      {rows.length === 0 ? (
        // Centred in the part that is seen, however wide the table is.
        <View style={[layout.fill, layout.centered, { width: viewportWidth }]}>
          {loading ? <LoadingIndicator /> : empty}
        </View>
      ) : (
        <FlatList
          data={rows}
          keyExtractor={keyOf}
          renderItem={props.renderItem}
          renderScrollComponent={renderDragScroll}
          initialNumToRender={8}
          maxToRenderPerBatch={4}
          updateCellsBatchingPeriod={16}
          windowSize={5}
          removeClippedSubviews={false}
          keyboardShouldPersistTaps="handled"
          style={layout.fill}
        />
      )}
    </View>
  );
  return (
    <View onLayout={({ nativeEvent }) => onViewportWidth(nativeEvent.layout.width)} style={styles.viewport}>
      {props.fitViewport ? (
        column
      ) : (
        <DragScrollView horizontal keyboardShouldPersistTaps="handled">
          {column}
        </DragScrollView>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  viewport: { flex: 1, overflow: 'hidden' },
  column: { height: '100%' },
});
