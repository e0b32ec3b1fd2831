/*
 * Paints what lies behind the calendar's cards and labels: the hatch over closed hours, the grid,
 * the cell markers, the header bar and the dividers. Line work is recorded into pictures, and the
 * camera's live values drive the transforms and the clip around them. Grid and markers move on
 * both axes, the rules beside the table names only vertically, and the bar and dividers not at
 * all.
 */
import { Group, Picture, Rect, RoundedRect, type SkCanvas, Skia } from '@shopify/react-native-skia';
import { useCallback, useMemo } from 'react';
import { useDerivedValue } from 'react-native-reanimated';
import { borrow } from '@/floor/view/drawing/painting';
import { usePicture, usePictureSuccession } from '@/floor/view/drawing/usePictures';
import type { Size } from '@/lib/geometry';
import { type ThemeMode, colors as themes } from '@/ui/theme/colors';
import type { CalendarRow } from '../../model/calendar/calendarLayout';
import { LEFT, TOP, WEEK_WIDTH } from '../../model/calendar/calendarMetrics';
import type { ClosedStretch } from '../../model/calendar/calendarWeek';
import { CalendarAddIndicator } from './CalendarAddIndicator';
import { drawGrid, drawHatch, drawMidnights, drawRules, rowLines } from './calendarDrawing';
import type { LiveCamera } from './useCalendarCamera';
import type { CellMarkers } from './useCellMarkers';

const INKS = {
  light: { hatch: 'rgba(0, 0, 0, 0.07)', grid: 'rgba(53, 58, 68, 0.16)', divider: themes.light.subtleBorder },
  dark: {
    hatch: 'rgba(255, 255, 255, 0.1)',
    grid: themes.dark.subtleBorder,
    divider: 'rgba(255, 255, 255, 0.05)',
  },
};

interface CalendarLayersProps {
  size: Size;
  rows: readonly CalendarRow[];
  filledHeight: number;
  closed: readonly ClosedStretch[];
  camera: LiveCamera;
  markers: CellMarkers;
  mode: ThemeMode;
}

/** The hatch stands still on the screen, and only its clip moves with the hours. */
function ClosedHours({ size, closed, camera: { x, zoom }, mode }: CalendarLayersProps) {
  // Recorded again only for a new size or theme. The callback has to be stable for that, hence
  // useCallback.
  const hatch = usePicture(useCallback((canvas) => drawHatch(canvas, size, INKS[mode].hatch), [size, mode]));
  const succeed = usePictureSuccession();
  const clip = useDerivedValue(() =>
    borrow(Skia.PathBuilder.Make(), (path) => {
      // Each stretch becomes a full-height strip in screen coordinates. With left 100, width 60,
      // zoom 2 and x at -50, it starts at LEFT + 150 and is 120 wide. The vertical camera plays no
      // part.
      for (const { left, width } of closed) {
        const start = LEFT + x.get() + left * zoom.get();
        path.addRect({ x: start, y: TOP, width: width * zoom.get(), height: size.height });
      }
      return succeed(path.build());
    }),
  );
  return (
    <Group clip={clip}>
      <Picture picture={hatch} />
    </Group>
  );
}

/** The line work is recorded once; a pan or pinch changes only the transforms over it. */
export function CalendarLayers(props: CalendarLayersProps) {
  const { size, rows, filledHeight, camera, markers, mode } = props;
  const { x, y, zoom, verticalZoom } = camera;
  const { subtleBorder, subtleSurface, secondaryText } = themes[mode];
  const ink = INKS[mode];

  // A new rows array records both pictures again, so rows should keep its identity while nothing
  // in it has changed. The bounds reach one unit beyond the content, which leaves room for lines
  // on its very edge.
  const recordings = useMemo(() => {
    const lines = rowLines(rows, filledHeight);
    return {
      bounds: { left: -1, top: -1, right: WEEK_WIDTH + 1, bottom: filledHeight + 1 },
      labelRules: (canvas: SkCanvas) => drawRules(canvas, lines, LEFT, subtleBorder),
      grid(canvas: SkCanvas) {
        drawGrid(canvas, lines, filledHeight, ink.grid);
        drawMidnights(canvas, filledHeight, subtleBorder);
      },
    };
  }, [rows, filledHeight, ink, subtleBorder]);
  const grid = usePicture(recordings.grid, recordings.bounds);
  const labelRules = usePicture(recordings.labelRules, recordings.bounds);

  // The move comes before the scale, so y counts in screen units whatever the zoom. A line at 100
  // with y at -20 and a vertical zoom of 1.5 lands at TOP + 130.
  const down = useDerivedValue(() => [{ translateY: TOP + y.get() }, { scaleY: verticalZoom.get() }]);
  const across = useDerivedValue(() => [{ translateX: LEFT + x.get() }, { scaleX: zoom.get() }]);
  // A canvas smaller than the label strip, such as one of size zero, would otherwise give a
  // negative width or height.
  const width = Math.max(0, size.width - LEFT);
  const height = Math.max(0, size.height - TOP);
  const markerColors = { backgroundColor: subtleSurface, indicatorColor: secondaryText };

  // Later children paint over earlier ones: the hatch lies under the grid, the hovered cell over
  // the selected one, and the dividers on top of all. The clips keep moving content out of the
  // header and the label column.
  return (
    <>
      <Group clip={{ x: LEFT, y: TOP, width, height }}>
        <ClosedHours {...props} />
        <Group transform={across}>
          <Group transform={down}>
            <Picture picture={grid} />
            <CalendarAddIndicator cell={markers.selectedCell} {...markerColors} />
            <CalendarAddIndicator cell={markers.hoverCell} {...markerColors} />
          </Group>
        </Group>
      </Group>
      <RoundedRect
        x={LEFT + 12}
        y={7}
        width={Math.max(0, width - 24)}
        height={30}
        r={7}
        color={subtleSurface}
      />
      <Group clip={{ x: 0, y: TOP, width: LEFT, height }}>
        <Group transform={down}>
          <Picture picture={labelRules} />
        </Group>
      </Group>
      <Rect x={LEFT - 1} y={0} width={1} height={size.height} color={ink.divider} />
      <Rect x={0} y={TOP - 1} width={size.width} height={1} color={ink.divider} />
    </>
  );
}
