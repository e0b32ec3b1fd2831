import { useMemo } from 'react';
import { type CardPositions, type CardToPack, packCards } from '../../model/cardGridLayout';
import type { GridMetrics } from '../../model/gridMetrics';

export function useCardPositions(items: readonly CardToPack[], metrics: GridMetrics): CardPositions {
  const { columns, rows, cardWidth, cardHeight, viewportHeight } = metrics;
  // Compared as text, so a new colour, price or status does not repack.
  const shapes = JSON.stringify(
    items.map(({ id, widthSpan, heightSpan }) => ({ id, widthSpan, heightSpan })),
  );
  return useMemo(
    () =>
      packCards(JSON.parse(shapes) as CardToPack[], columns, rows, cardWidth, cardHeight, viewportHeight)
        .positions,
    [shapes, columns, rows, cardWidth, cardHeight, viewportHeight],
  );
}
