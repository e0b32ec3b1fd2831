/*
 * Shows joined tables as dashed links and dashed contours, worked out in three memoised stages.
 * The groups are first routed round the tables and shapes, then each routed group becomes a single
 * path text trimmed to the table outlines, and finally the texts are stroked into one picture.
 * Each stage takes the result of the one before, so a stage reruns only when its own inputs or an
 * earlier result change.
 */
import { Picture, type SkCanvas, Skia } from '@shopify/react-native-skia';
import { memo, useCallback, useMemo } from 'react';
import type { Point } from '@/lib/geometry';
import { type JoinedGroup, routeJoinedGroups } from '../../../model/connectors/joinedLinks';
import { outlineContains } from '../../../model/connectors/outline';
import { trimConnectionToOutlines } from '../../../model/connectors/trimConnection';
import type { FloorShape, FloorTable } from '../../../model/floorRecords';
import { shapePath } from '../../../model/shapes/shapePath';
import { obstacleOf, tableOutline } from '../../drawing/elementOutlines';
import { borrow, parsePath, stroke } from '../../drawing/painting';
import { usePicture } from '../../drawing/usePictures';

const HIGHLIGHT = '#0066FF';
/**
 * Five units drawn, then four left open, measured in the world units of the surrounding group: at
 * zoom 2 a dash spans ten view points.
 */
const DASHES = [5, 4];

/** The group's links, each from contour to contour, and then the contours, as path text. */
function linesOf({ tables, links }: JoinedGroup, zoom: number): string {
  // Uses the same outline at the same zoom as the contours below, so a trimmed link ends where the
  // contour is drawn.
  const inside = (table: FloorTable) => {
    const outline = tableOutline(table, zoom);
    return (point: Point) => outlineContains(outline, point);
  };
  const trimmed = links.map(({ from, to, route }) =>
    trimConnectionToOutlines(route, inside(from), inside(to)),
  );
  const contours = tables.flatMap((table) => tableOutline(table, zoom).polygons);
  return [
    ...trimmed.map((points) => shapePath({ points, closed: false })),
    ...contours.map((points) => shapePath({ points, closed: true })),
  ].join(' ');
}

interface ConnectorsProps {
  groups: readonly (readonly string[])[];
  tables: FloorTable[];
  shapes: FloorShape[];
  selectedIds: readonly string[];
  color: string;
  zoom: number;
}

/** Dashed lines that show which tables are joined. A zoom only trims them anew; a colour only repaints them. */
export const Connectors = memo(function Connectors({
  groups,
  tables,
  shapes,
  selectedIds,
  color,
  zoom,
}: ConnectorsProps) {
  const routed = useMemo(
    () => routeJoinedGroups({ tables, shapes }, groups, obstacleOf),
    [tables, shapes, groups],
  );
  const lines = useMemo(() => routed.map((group) => linesOf(group, zoom)), [routed, zoom]);
  const draw = useCallback(
    (canvas: SkCanvas) =>
      lines.forEach((text, index) => {
        // The texts are matched to the groups by position, so the routed list has to keep the
        // order of the groups. One selected member is enough to highlight the whole group.
        const selected = groups[index]?.some((id) => selectedIds.includes(id));
        stroke(selected ? HIGHLIGHT : color, 1, (paint) => {
          borrow(Skia.PathEffect.MakeDash(DASHES, 0), (dashes) => paint.setPathEffect(dashes));
          borrow(parsePath(text), (path) => canvas.drawPath(path, paint));
        });
      }),
    [lines, groups, selectedIds, color],
  );
  return <Picture picture={usePicture(draw)} />;
});
