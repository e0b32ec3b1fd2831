import { View } from 'react-native';
import { groupBy } from '@/lib/collections';
import { layout } from '@/ui/layout';
import { SnapPager } from '@/ui/SnapPager';
import { useStableCallback } from '@/ui/useStableCallback';
import { type CardPosition, GRID_INSET, spanPixels } from '../../model/cardGridLayout';
import type { GridMetrics } from '../../model/gridMetrics';
import type { ItemCardView } from '../../model/itemCardView';
import { ItemCard } from './ItemCard';
import { useCardPositions } from './useCardPositions';

export interface CardPagesProps {
  items: readonly ItemCardView[];
  currency: string;
  onItemPress(item: ItemCardView): void;
  onItemLongPress?(item: ItemCardView): void;
}

type PlacedCard = { item: ItemCardView; place: CardPosition };

function usePages(items: readonly ItemCardView[], metrics: GridMetrics): PlacedCard[][] {
  const positions = useCardPositions(items, metrics);
  const placed = items.flatMap((item) => {
    const place = positions[item.id];
    return place ? { item, place } : [];
  });
  // A page is started only by a card that fits on none before it, so pages come up in order.
  return [...groupBy(placed, ({ place }) => Math.floor(place.row / metrics.rows)).values()];
}

/** The cards on pages that snap one at a time. */
export function CardPages({
  items,
  metrics,
  currency,
  onItemPress,
  onItemLongPress,
}: CardPagesProps & { metrics: GridMetrics }) {
  const pages = usePages(items, metrics);
  const pageHeight = metrics.viewportHeight;
  const press = useStableCallback(onItemPress);
  const longPress = useStableCallback((item: ItemCardView) => onItemLongPress?.(item));

  const renderPage = (cards: PlacedCard[], page: number) => (
    <View style={layout.fill}>
      {cards.map(({ item, place }) => (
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
            onPress={press}
            onLongPress={onItemLongPress && longPress}
          />
        </View>
      ))}
    </View>
  );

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
