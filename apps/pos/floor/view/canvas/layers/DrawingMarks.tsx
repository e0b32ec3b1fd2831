/*
 * Paints the editor's marks into one picture: the line being drawn with its points or, when there
 * is none, the points that a shape end could join. Both come in as props, so the picture is
 * recorded again when either changes.
 */
import { Picture, type SkCanvas } from '@shopify/react-native-skia';
import { memo, useCallback } from 'react';
import type { CanvasScene } from '../../../model/canvas/canvasScene';
import type { FloorPoint } from '../../../model/floorRecords';
import { NEW_SHAPE_THICKNESS } from '../../../model/shapes/shapeEdits';
import { shapePath } from '../../../model/shapes/shapePath';
import { drawPointHandles } from '../../drawing/floorDrawing';
import type { FloorPalette } from '../../drawing/floorPalette';
import { borrow, parsePath, stroke } from '../../drawing/painting';
import { usePicture } from '../../drawing/usePictures';

const MARK_STROKE = 1.5;

interface DrawingMarksProps {
  scene: CanvasScene;
  drawing: FloorPoint[] | null;
  palette: FloorPalette;
}

/** The shape being drawn, and the ends of other shapes that the selected end can be joined to. */
export const DrawingMarks = memo(function DrawingMarks({ scene, drawing, palette }: DrawingMarksProps) {
  const { pointTargets, selectedShape, zoom } = scene;
  const draw = useCallback(
    (canvas: SkCanvas) => {
      // With no shape selected the id compared is undefined, and every target with an id stays.
      const otherEnds = pointTargets.filter(({ shapeId }) => shapeId !== selectedShape?.id);
      borrow(parsePath(shapePath({ points: drawing ?? [], closed: false })), (line) => {
        // The wide stroke goes first, as the thin accent line would otherwise be hidden under it.
        stroke(palette.shape, NEW_SHAPE_THICKNESS, (paint) => canvas.drawPath(line, paint));
        stroke(palette.accent, MARK_STROKE, (paint) => canvas.drawPath(line, paint));
      });
      // Only null falls back to the other ends. A drawing that is still an empty list already
      // hides them.
      drawPointHandles(canvas, drawing ?? otherEnds, palette.accent, MARK_STROKE, zoom);
    },
    [pointTargets, selectedShape, drawing, palette, zoom],
  );
  return <Picture picture={usePicture(draw)} />;
});
