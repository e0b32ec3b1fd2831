import { memo, useEffect } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useStableCallback } from '@/ui/useStableCallback';
import { calculateGridMetrics } from '../../model/gridMetrics';
import { CardPages, type CardPagesProps } from './CardPages';

interface ItemGridProps extends CardPagesProps {
  /** The height of the whole field, footer included; 0 until measured. Without it the grid fills its parent. */
  fullViewportHeight?: number;
  /** Left free at the bottom of that field. */
  reservedFooterHeight?: number;
  emptyMessage?: string;
  onGridDimensionsChange?(columns: number, rows: number): void;
}

export const ItemGrid = memo(function ItemGrid({
  fullViewportHeight,
  reservedFooterHeight = 0,
  emptyMessage = 'No items are assigned to this category.',
  onGridDimensionsChange,
  ...cards
}: ItemGridProps) {
  const [box, onLayout] = useMeasuredSize();
  const fillsParent = fullViewportHeight === undefined;
  const pageHeight = fillsParent ? box.height : Math.max(0, fullViewportHeight - reservedFooterHeight);
  const metrics = calculateGridMetrics(box.width, pageHeight, reservedFooterHeight);
  const isMeasured = box.width > 0 && pageHeight > 0;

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
      {isMeasured && cards.items.length > 0 && <CardPages {...cards} metrics={metrics} />}
      {isMeasured && cards.items.length === 0 && (
        <View style={[layout.fill, layout.centered]}>
          <Text size={14} color="secondaryText" align="center">
            {emptyMessage}
          </Text>
        </View>
      )}
    </View>
  );
});
