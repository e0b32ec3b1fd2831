/*
 * Draws the selected shape from shared values, so that a drag updates it without a React render.
 * The drag preview is split in two: a move becomes a translation of the whole group, and any other
 * kind is applied to the points, from which the outline and the point handles are derived. The
 * corner radius handles are a recorded picture of the shape given as a prop.
 */
import { Group, Path, Picture, type SkCanvas } from '@shopify/react-native-skia';
import { memo, useCallback } from 'react';
import { type DerivedValue, useDerivedValue } from 'react-native-reanimated';
import { idlePreview, reshape } from '../../../model/canvas/dragPreview';
import type { FloorPoint, FloorShape } from '../../../model/floorRecords';
import { cornerRadiusHandle } from '../../../model/shapes/shapePath';
import { dotsPath, shapeSilhouette } from '../../drawing/canvasGeometry';
import { HANDLE_RADIUS } from '../../drawing/floorDrawing';
import type { FloorPalette } from '../../drawing/floorPalette';
import { borrow, drawDots, parsePath, stroke } from '../../drawing/painting';
import { useLivePath, usePicture } from '../../drawing/usePictures';
import type { LiveCanvas } from '../useLiveScene';

const HANDLE_STROKE = 1.8;
const KNOB_RADIUS = 3;

interface HandleLook {
  palette: FloorPalette;
  zoom: number;
}

/** Of the stored shape: they stay where they are until a drag is let go. */
function RadiusHandles({ shape, palette, zoom }: HandleLook & { shape: FloorShape }) {
  const draw = useCallback(
    (canvas: SkCanvas) =>
      stroke(palette.radiusHandle, HANDLE_STROKE, (paint) => {
        for (const index of shape.points.keys()) {
          // Not every corner yields a handle, and those without one are skipped. The zoom goes in
          // because the handle is laid out for the current scale.
          const handle = cornerRadiusHandle(shape, index, zoom);
          if (!handle) continue;
          borrow(parsePath(handle.path), (arc) => canvas.drawPath(arc, paint));
          // Dividing by the zoom keeps the knob the same size on screen: at zoom 2 it is 1.5 world
          // units, which the camera scales back to 3.
          drawDots(canvas, [handle.center], KNOB_RADIUS / zoom, paint);
        }
      }),
    [shape, palette, zoom],
  );
  return <Picture picture={usePicture(draw)} />;
}

interface PointHandlesProps extends HandleLook {
  points: DerivedValue<FloorPoint[]>;
  selected: DerivedValue<FloorPoint[]>;
}

function PointHandles({ points, selected, palette, zoom }: PointHandlesProps) {
  const handlesAt = (centres: FloorPoint[]) => {
    'worklet';
    return dotsPath(centres, HANDLE_RADIUS / zoom);
  };
  // Both paths use the same worklet and radius, so a chosen dot covers its white one exactly.
  const all = useLivePath(points, handlesAt);
  const chosen = useLivePath(selected, handlesAt);
  // White discs come first, then their rims, and the selected points are filled last, which turns
  // them from hollow to solid.
  return (
    <>
      <Path path={all} color="white" />
      <Path path={all} color={palette.accent} style="stroke" strokeWidth={HANDLE_STROKE} />
      <Path path={chosen} color={palette.accent} />
    </>
  );
}

interface ShapeCanvasElementProps {
  shape: FloorShape;
  live: LiveCanvas;
  palette: FloorPalette;
  /** Shows the handles of its points. */
  editPoints?: boolean;
  zoom: number;
}

/** The selected shape, following a drag on the UI thread. Moving it as a whole makes no new paths. */
export const ShapeCanvasElement = memo(function ShapeCanvasElement(props: ShapeCanvasElementProps) {
  const { shape, live, palette, editPoints, zoom } = props;
  const { scene, preview, activeIndices } = live;

  // The scene's record is the base that the preview is added to. The prop stands in only while the
  // scene has no shape with this id.
  const installed = useDerivedValue(() => scene.get().shapes.find(({ id }) => id === shape.id) ?? shape);
  // During a move this yields the same idle preview on each frame, so the points and outline
  // derived from it have nothing to rebuild.
  const reshaping = useDerivedValue(() => (preview.get().kind === 'move' ? idlePreview : preview.get()));
  const shown = useDerivedValue(() => reshape(installed.get(), activeIndices.get(), reshaping.get()));
  const outline = useLivePath(shown, shapeSilhouette);
  const points = useDerivedValue(() => shown.get().points);
  // The active indexes are positions in the point list, so they hold only as long as a reshape
  // keeps the order of the points. A pan that takes hold of points sets them at its start, which
  // fills those handles at once.
  const selected = useDerivedValue(() =>
    points.get().filter((_, index) => activeIndices.get().includes(index)),
  );
  // The counterpart of the split above: other kinds already reach the points through the reshape,
  // and adding their offsets here as well would shift the shape twice.
  const shift = useDerivedValue(() => {
    const { dx, dy } = preview.get().kind === 'move' ? preview.get() : idlePreview;
    return [{ translateX: dx }, { translateY: dy }];
  });

  return (
    <Group transform={shift}>
      <Path path={outline} color={palette.shape} />
      <Path path={outline} color={palette.accent} style="stroke" strokeWidth={1} />
      {editPoints && (
        <>
          <RadiusHandles shape={shape} palette={palette} zoom={zoom} />
          <PointHandles points={points} selected={selected} palette={palette} zoom={zoom} />
        </>
      )}
    </Group>
  );
});
