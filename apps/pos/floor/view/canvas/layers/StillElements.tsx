/*
 * Records the shapes and tables that no drag is moving into pictures, one for each layer. Each
 * component supplies a list, a function that draws one record and a function that bounds it. The
 * lists and draw functions keep their identity until their inputs change.
 */
import { Picture, type SkCanvas, type SkFont } from '@shopify/react-native-skia';
import { memo, useCallback, useMemo } from 'react';
import { edgesOf, grow } from '@/lib/geometry';
import type { FloorShape, FloorTable } from '../../../model/floorRecords';
import { CHAIR_ROOM } from '../../../model/roomCamera';
import { tableLabel } from '../../../model/tables/tableLabels';
import { drawShape } from '../../drawing/drawShape';
import { drawTable } from '../../drawing/drawTable';
import { drawTableLabel } from '../../drawing/floorDrawing';
import type { FloorPalette } from '../../drawing/floorPalette';
import { useRecordsPicture } from '../../drawing/usePictures';

// A mitred corner can reach twice the thickness beyond its point.
const shapeBounds = ({ points, thickness }: FloorShape) => grow(edgesOf(points), 2 * thickness + 2);

/**
 * Half the diagonal reaches a corner at any rotation about the centre: a table of 60 by 80 needs
 * hypot(60, 80) / 2 = 50 on each side, plus the room for chairs.
 */
const tableBounds = (table: FloorTable) =>
  grow(edgesOf([table]), Math.hypot(table.width, table.height) / 2 + CHAIR_ROOM);

interface StillShapesProps {
  shapes: readonly FloorShape[];
  /** Drawn live instead. */
  exceptId: string | undefined;
  palette: FloorPalette;
}

export const StillShapes = memo(function StillShapes({ shapes, exceptId, palette }: StillShapesProps) {
  // Without an excepted id nothing is filtered out, and every shape is drawn here.
  const still = useMemo(() => shapes.filter(({ id }) => id !== exceptId), [shapes, exceptId]);
  const draw = useCallback(
    (canvas: SkCanvas, shape: FloorShape) => drawShape(canvas, shape, palette),
    [palette],
  );
  return <Picture picture={useRecordsPicture(still, draw, shapeBounds)} />;
});

interface StillTablesProps {
  tables: readonly FloorTable[];
  unlabelledIds: readonly string[];
  palette: FloorPalette;
  font: SkFont;
}

export const StillTables = memo(function StillTables({
  tables,
  unlabelledIds,
  palette,
  font,
}: StillTablesProps) {
  // The unlabelled ids are captured here, so a new list means a new draw function even when its
  // content is the same. Callers should pass a stable one.
  const draw = useCallback(
    (canvas: SkCanvas, table: FloorTable) => {
      drawTable(canvas, table, palette);
      if (!unlabelledIds.includes(table.id))
        drawTableLabel(canvas, table, tableLabel(table), table, font, palette);
    },
    [unlabelledIds, palette, font],
  );
  return <Picture picture={useRecordsPicture(tables, draw, tableBounds)} />;
});
