import { useMemo } from 'react';
import { View } from 'react-native';
import { groupBy } from '@/lib/collections';
import { SnapPager } from '@/ui/SnapPager';
import { useStableCallback } from '@/ui/useStableCallback';
import {
  type CardPosition,
  type CardToPack,
  GRID_INSET,
  packCards,
  spanPixels,
} from '../../model/cardGridLayout';
import type { GridMetrics } from '../../model/gridMetrics';
import type { ItemCardView } from '../../model/itemCardView';
import { ItemCard } from './ItemCard';

export interface CardPagesProps {
  items: readonly ItemCardView[];
  currency: string;
  onItemPress(item: ItemCardView): void;
  onItemLongPress?(item: ItemCardView): void;
  selectedItemId?: string | null;
}

type PlacedCard = { item: ItemCardView; place: CardPosition };

function usePages(items: readonly ItemCardView[], metrics: GridMetrics): PlacedCard[][] {
  const { columns, rows, cardWidth, cardHeight, viewportHeight } = metrics;
  // Compared as text, so a new colour, price or status does not repack.
  const shapes = JSON.stringify(
    items.map(({ id, widthSpan, heightSpan }) => ({ id, widthSpan, heightSpan })),
  );
  const { positions } = useMemo(
    () => packCards(JSON.parse(shapes) as CardToPack[], columns, rows, cardWidth, cardHeight, viewportHeight),
    [shapes, columns, rows, cardWidth, cardHeight, viewportHeight],
  );
  const placed = items.flatMap((item) => {
    const place = positions[item.id];
    return place ? { item, place } : [];
  });
  // A page is started only by a card that fits on none before it, so pages come up in order.
  return [...groupBy(placed, ({ place }) => Math.floor(place.row / rows)).values()];
}

/** The cards on pages that snap one at a time. */
export function CardPages({
  items,
  metrics,
  currency,
  selectedItemId,
  onItemPress,
  onItemLongPress,
}: CardPagesProps & { metrics: GridMetrics }) {
  const pages = usePages(items, metrics);
  const pageHeight = metrics.viewportHeight;
  const press = useStableCallback(onItemPress);
  const longPress = useStableCallback((item: ItemCardView) => onItemLongPress?.(item));

  const renderPage = (cards: PlacedCard[], page: number) =>
    cards.map(({ item, place }) => (
      <View
        key={item.id}
        style={{
          position: 'absolute',
          left: GRID_INSET + place.x,
          top: GRID_INSET + place.y - page * pageHeight,
        }}
      >
        <ItemCard
          item={item}
          cardWidth={spanPixels(place.widthSpan, metrics.cardWidth)}
          cardHeight={spanPixels(place.heightSpan, metrics.cardHeight)}
          currency={currency}
          selected={item.id === selectedItemId}
          onPress={press}
          onLongPress={onItemLongPress && longPress}
        />
      </View>
    ));

  return (
    <SnapPager
      // Another shape, or another category, starts at the first page.
      key={`${metrics.columns}:${metrics.rows}:${items[0]?.id}`}
      data={pages}
      keyOf={(cards, page) => `page-${page}-${cards[0]?.item.id}`}
      renderPage={renderPage}
      pageSize={pageHeight}
    />
  );
}
