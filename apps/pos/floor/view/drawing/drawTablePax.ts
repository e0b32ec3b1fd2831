import type { SkCanvas, SkFont, SkPicture } from '@shopify/react-native-skia';
import { createBoundedCache } from '@/lib/boundedCache';
import { ORIGIN, type Point } from '@/lib/geometry';
import { textBounds } from '@/platform/skia/textBounds';
import type { ThemeMode } from '@/ui/theme/colors';
import type { FloorTable } from '../../model/floorRecords';
import { guestSeats } from '../../model/tables/guestSeats';
import { drawCentredText, fill, placed, record, roundedBox, scaleToFit, stroke } from './painting';

const CIRCLE_COLORS = {
  light: { face: 'rgba(0,0,0,0.15)', border: 'rgba(0,0,0,0.1)' },
  dark: { face: 'rgba(255,255,255,0.15)', border: 'rgba(255,255,255,0.1)' },
};
const TEXT_SCALE = 0.8;
const NAME_PILL = { height: 14, padding: 12, maxTextWidth: 72, rise: 23 };

export interface TableGuests {
  count: number;
  mode: ThemeMode;
  selected?: boolean;
  /** Where a party continues from another of its joined tables. */
  firstNumber?: number;
  /** By guest number, in place of "P1", "P2"… */
  labels?: readonly string[];
  /** By guest number; shown only on a selected table. */
  names?: readonly string[];
}

function drawName(canvas: SkCanvas, name: string, seat: Point, font: SkFont) {
  const scale = scaleToFit(font, name, NAME_PILL.maxTextWidth, TEXT_SCALE);
  const centre = { x: seat.x, y: seat.y - NAME_PILL.rise };
  const width = textBounds(font, name).width * scale + NAME_PILL.padding;
  fill('#000000', (paint) =>
    canvas.drawRRect(roundedBox(centre, width, NAME_PILL.height, NAME_PILL.height / 2), paint),
  );
  drawCentredText(canvas, name, centre, font, '#FFFFFF', scale);
}

/** Around the origin: far from it a circle is rounded to an ellipse, which takes a shader of its own. */
function drawPlace(canvas: SkCanvas, label: string, font: SkFont, colors: { face: string; border: string }) {
  fill(colors.face, (paint) => canvas.drawCircle(0, 0, 11, paint));
  stroke(colors.border, 0.6, (paint) => canvas.drawCircle(0, 0, 10.7, paint));
  drawCentredText(canvas, label, ORIGIN, font, 'white', scaleToFit(font, label, 17, TEXT_SCALE));
}

/** A busy evening has hundreds of places, but "P1" and its like are all the same. */
const placeOf = createBoundedCache<SkPicture>(64);

/** Numbered circles on the chairs, as far as they go. Answers the number after the last one drawn. */
export function drawTablePax(canvas: SkCanvas, table: FloorTable, font: SkFont, guests: TableGuests): number {
  const { count, mode, selected = false, firstNumber = 1, labels, names } = guests;
  // A selected table's chairs are in the accent colour, which is dark in both modes.
  const look = selected ? 'dark' : mode;
  let number = firstNumber;
  for (const seat of guestSeats(table)) {
    if (number > count) break;
    const label = labels?.[number - 1] ?? `P${number}`;
    const place = placeOf(`${look} ${label}`, () =>
      record((own) => drawPlace(own, label, font, CIRCLE_COLORS[look])),
    );
    placed(canvas, seat, 0, () => canvas.drawPicture(place));
    const name = selected && names?.[number - 1]?.trim();
    if (name) drawName(canvas, name, seat, font);
    number += 1;
  }
  return number;
}
