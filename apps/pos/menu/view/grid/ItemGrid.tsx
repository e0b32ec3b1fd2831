import { memo, useEffect, useMemo } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { SmallText } from '@/ui/Text';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useStableCallback } from '@/ui/useStableCallback';
import { calculateGridMetrics } from '../../model/gridMetrics';
import { PagedSortableGrid } from '../arrange/PagedSortableGrid';
import { CardPages, type CardPagesProps } from './CardPages';

interface ItemGridProps extends CardPagesProps {
  /** The height of the whole field, footer included; 0 until measured. Without it the grid fills its parent. */
  fullViewportHeight?: number;
  /** Left free at the bottom of that field. */
  reservedFooterHeight?: number;
  emptyMessage?: string;
  /** Cards can be dragged to another place; a tap or a drag selects one. */
  reorderEnabled?: boolean;
  selectedItemId?: string | null;
  onItemOrderChange?(itemIds: string[]): void;
  onGridDimensionsChange?(columns: number, rows: number): void;
}

export const ItemGrid = memo(function ItemGrid({
  fullViewportHeight,
  reservedFooterHeight = 0,
  emptyMessage = 'No items are assigned to this category.',
  onGridDimensionsChange,
  reorderEnabled = false,
  selectedItemId,
  onItemOrderChange,
  ...cards
}: ItemGridProps) {
  const [box, onLayout] = useMeasuredSize();
  const fillsParent = fullViewportHeight === undefined;
  const pageHeight = fillsParent ? box.height : Math.max(0, fullViewportHeight - reservedFooterHeight);
  const metrics = useMemo(
    () => calculateGridMetrics(box.width, pageHeight, reservedFooterHeight),
    [box.width, pageHeight, reservedFooterHeight],
  );
  const isMeasured = box.width > 0 && pageHeight > 0;
  const hasCards = isMeasured && cards.items.length > 0;

  const reportShape = useStableCallback((columns: number, rows: number) =>
    onGridDimensionsChange?.(columns, rows),
  );
  useEffect(
    () => void reportShape(metrics.columns, metrics.rows),
    [reportShape, metrics.columns, metrics.rows],
  );

  return (
    <View
      role="group"
      aria-label="Items"
      onLayout={onLayout}
      style={fillsParent ? layout.fill : { height: pageHeight }}
    >
      {hasCards && !reorderEnabled && <CardPages {...cards} metrics={metrics} />}
      {hasCards && reorderEnabled && (
        <PagedSortableGrid
          {...cards}
          metrics={metrics}
          selectedItemId={selectedItemId}
          onItemOrderChange={onItemOrderChange}
        />
      )}
      {isMeasured && cards.items.length === 0 && (
        <View style={[layout.fill, layout.centered]}>
          <SmallText align="center">{emptyMessage}</SmallText>
        </View>
      )}
    </View>
  );
});
