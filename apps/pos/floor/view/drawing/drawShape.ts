import type { SkCanvas, SkPicture } from '@shopify/react-native-skia';
import { createBoundedCache } from '@/lib/boundedCache';
import { type FloorShape, MAX_SHAPES } from '../../model/floorRecords';
import { shapeSilhouette } from './canvasGeometry';
import type { FloorPalette } from './floorPalette';
import { borrow, fill, record, stroke } from './painting';

function paintShape(canvas: SkCanvas, shape: FloorShape, palette: FloorPalette): void {
  borrow(shapeSilhouette(shape), (silhouette) => {
    fill(palette.shape, (paint) => canvas.drawPath(silhouette, paint));
    stroke(palette.shapeBorder, 1, (paint) => canvas.drawPath(silhouette, paint));
  });
}

/** An outline takes long to work out. For every canvas, so that a screen that opens later, or again, has it already. */
const pictureOf = createBoundedCache<SkPicture>(2 * MAX_SHAPES);

export function drawShape(canvas: SkCanvas, shape: FloorShape, palette: FloorPalette): void {
  const look = JSON.stringify([shape, palette.shape, palette.shapeBorder]);
  canvas.drawPicture(pictureOf(look, () => record((own) => paintShape(own, shape, palette))));
}
