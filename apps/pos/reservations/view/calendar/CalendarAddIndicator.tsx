/*
 * Draws a rounded cell with a circled plus in its middle, placed by a live cell value, so that it
 * can move without a React render.
 */
import { Circle, Group, Rect, RoundedRect } from '@shopify/react-native-skia';
import { type DerivedValue, useDerivedValue } from 'react-native-reanimated';
import type { Cell } from '../../model/calendar/calendarHits';
import { CALENDAR_HOUR, CELL_INSET } from '../../model/calendar/calendarMetrics';

/**
 * The inset is taken off both sides, which leaves a gap to the hour lines. Only the height comes
 * from the cell.
 */
const WIDTH = CALENDAR_HOUR - 2 * CELL_INSET;
const ARM = 10;
const LINE = 1.5;

interface CalendarAddIndicatorProps {
  cell: DerivedValue<Cell>;
  backgroundColor: string;
  indicatorColor: string;
}

export function CalendarAddIndicator({ cell, backgroundColor, indicatorColor }: CalendarAddIndicatorProps) {
  const height = useDerivedValue(() => cell.get().height);
  // A cell of zero height stands for none. It turns the group transparent instead of unmounting
  // it, so showing it again needs no render.
  const opacity = useDerivedValue(() => (cell.get().height > 0 ? 1 : 0));
  const toCell = useDerivedValue(() => [{ translateX: cell.get().left }, { translateY: cell.get().top }]);
  // This is relative to the cell's corner, as the group sits inside the one moved by toCell.
  const toCentre = useDerivedValue(() => [{ translateX: WIDTH / 2 }, { translateY: cell.get().height / 2 }]);
  return (
    <Group transform={toCell} opacity={opacity}>
      <RoundedRect x={0} y={0} width={WIDTH} height={height} r={10} color={backgroundColor} />
      <Group transform={toCentre}>
        <Circle cx={0} cy={0} r={11} style="stroke" strokeWidth={LINE} color={indicatorColor} />
        <Rect x={-ARM / 2} y={-LINE / 2} width={ARM} height={LINE} color={indicatorColor} />
        <Rect x={-LINE / 2} y={-ARM / 2} width={LINE} height={ARM} color={indicatorColor} />
      </Group>
    </Group>
  );
}
