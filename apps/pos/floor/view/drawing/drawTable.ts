import type { SkCanvas, SkPicture } from '@shopify/react-native-skia';
import { createBoundedCache } from '@/lib/boundedCache';
import type { FloorTable } from '../../model/floorRecords';
import { tableKind } from '../../model/tables/tableKind';
import { chairPath, tableTop } from './canvasGeometry';
import { BORDER } from './floorDrawing';
import type { FloorPalette } from './floorPalette';
import { borrow, fill, placed, record, stroke } from './painting';

/** The chairs and the top, around the origin and unrotated. */
function drawFurniture(canvas: SkCanvas, table: FloorTable, palette: FloorPalette): void {
  borrow(chairPath(table), (chairs) => fill(palette.seat, (paint) => canvas.drawPath(chairs, paint)));
  borrow(chairPath(table, BORDER / 2), (rims) =>
    stroke(palette.seatBorder, BORDER, (paint) => canvas.drawPath(rims, paint)),
  );
  fill(palette.table, (paint) => canvas.drawRRect(tableTop(table), paint));
  stroke(palette.border, BORDER, (paint) => canvas.drawRRect(tableTop(table, BORDER / 2), paint));
}

/** For every canvas, so that a screen that opens later has them already. */
const furnitureOf = createBoundedCache<SkPicture>(128);

/** Without its label, which is drawn upright on top. */
export function drawTable(canvas: SkCanvas, table: FloorTable, palette: FloorPalette): void {
  const { seat, seatBorder, table: top, border } = palette;
  const look = [tableKind(table), seat, seatBorder, top, border].join();
  const furniture = furnitureOf(look, () => record((own) => drawFurniture(own, table, palette)));
  placed(canvas, table, table.rotation, () => canvas.drawPicture(furniture));
}
