import { useEffect, useMemo } from 'react';
import { useDerivedValue, useSharedValue } from 'react-native-reanimated';
import { freeCell, type HitRow, NO_CELL } from '../../model/calendar/calendarHits';
import type { ReservationCalendarProps } from './calendarProps';

/** The two plus signs: on the cell being booked, and on the free cell under a pointer or finger. */
export function useCellMarkers(hits: readonly HitRow[], props: ReservationCalendarProps) {
  const { date, roomFilter, experienceFilter, creationOpen } = props;
  const selected = useSharedValue<{ tableId: string; hour: number } | null>(null);
  const hovered = useSharedValue(NO_CELL);

  // Derived, so that it goes by itself when a booking takes the hour or the table leaves.
  const selectedCell = useDerivedValue(() => {
    const choice = selected.get();
    const row = choice && hits.find(({ id }) => id === choice.tableId);
    return (row && freeCell(row, choice.hour)) ?? NO_CELL;
  });
  const hoverCell = useDerivedValue(() => {
    const [hover, marked] = [hovered.get(), selectedCell.get()];
    return hover.left === marked.left && hover.top === marked.top ? NO_CELL : hover;
  });

  const markers = useMemo(() => {
    function clear() {
      selected.set(null);
      hovered.set(NO_CELL);
    }
    return { selected, hovered, selectedCell, hoverCell, clear };
  }, [selected, hovered, selectedCell, hoverCell]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another week or filter has other cells
  useEffect(markers.clear, [markers, date, roomFilter, experienceFilter]);
  useEffect(() => {
    if (!creationOpen) markers.clear();
  }, [markers, creationOpen]);

  return markers;
}

export type CellMarkers = ReturnType<typeof useCellMarkers>;
