import { Group, Picture, type SkCanvas } from '@shopify/react-native-skia';
import { memo } from 'react';
import { useDerivedValue } from 'react-native-reanimated';
import { idlePreview, reshape } from '../../../model/canvas/dragPreview';
import type { FloorShape } from '../../../model/floorRecords';
import { cornerRadiusHandle } from '../../../model/shapes/shapePath';
import { drawPointHandles, drawShape, HANDLE_RADIUS } from '../../drawing/floorDrawing';
import type { FloorPalette } from '../../drawing/floorPalette';
import { borrow, drawDots, fill, parsePath, record, stroke } from '../../drawing/painting';
import { usePictureSuccession } from '../../drawing/usePictures';
import type { LiveCanvas } from '../useLiveScene';

const HANDLE_STROKE = 1.8;
const KNOB_RADIUS = 3;

function drawRadiusHandles(canvas: SkCanvas, shape: FloorShape, color: string, zoom: number) {
  'worklet';
  stroke(color, HANDLE_STROKE, (paint) => {
    for (let index = 0; index < shape.points.length; index++) {
      const handle = cornerRadiusHandle(shape, index, zoom);
      if (!handle) continue;
      borrow(parsePath(handle.path), (arc) => canvas.drawPath(arc, paint));
      drawDots(canvas, [handle.center], KNOB_RADIUS / zoom, paint);
    }
  });
}

interface ShapeCanvasElementProps {
  shape: FloorShape;
  live: LiveCanvas;
  palette: FloorPalette;
  zoom: number;
  editPoints: boolean;
}

/** The selected shape, following a drag on the UI thread. Moving it as a whole does not record it again. */
export const ShapeCanvasElement = memo(function ShapeCanvasElement(props: ShapeCanvasElementProps) {
  const { shape, live, palette, zoom, editPoints } = props;
  const { scene, preview, activeIndices } = live;

  const installed = useDerivedValue(() => scene.get().shapes.find(({ id }) => id === shape.id) ?? shape);
  const reshaping = useDerivedValue(() => (preview.get().kind === 'move' ? idlePreview : preview.get()));
  const succeed = usePictureSuccession();
  const picture = useDerivedValue(() => {
    const stored = installed.get();
    const indexes = activeIndices.get();
    const shown = reshape(stored, indexes, reshaping.get());
    const recorded = record((canvas) => {
      drawShape(canvas, shown, palette.shape, palette.accent);
      if (!editPoints) return;
      drawRadiusHandles(canvas, stored, palette.radiusHandle, zoom);
      drawPointHandles(canvas, shown.points, palette.accent, HANDLE_STROKE, zoom);
      const selected = shown.points.filter((_, index) => indexes.includes(index));
      fill(palette.accent, (paint) => drawDots(canvas, selected, HANDLE_RADIUS / zoom, paint));
    });
    return succeed(recorded);
  });
  const shift = useDerivedValue(() => {
    const { dx, dy } = preview.get().kind === 'move' ? preview.get() : idlePreview;
    return [{ translateX: dx }, { translateY: dy }];
  });

  return (
    <Group transform={shift}>
      <Picture picture={picture} />
    </Group>
  );
});
