/*
 * Draws the service status of one table at one moment onto a canvas. A frame supplies the status,
 * party and initials, and the look supplies the table, fonts and colours; a colour set on the
 * frame replaces the one chosen by status for the centre badge. Painting goes from chairs to
 * centre badge, label and corner badge, so later parts lie over earlier ones. Text is left out
 * while its font is null.
 */
import type { SkCanvas, SkFont } from '@shopify/react-native-skia';
import { along, type Point, rotate } from '@/lib/geometry';
import { colors, type ThemeMode } from '@/ui/theme/colors';
import type { FloorTable } from '../../model/floorRecords';
import type { TableFrame } from '../../model/tables/tableFrames';
import { tableLabel } from '../../model/tables/tableLabels';
import { drawGlassSurface } from '../drawing/drawGlassSurface';
import { drawTablePax } from '../drawing/drawTablePax';
import { QR_GLYPH_SIZE, qrCodePath } from '../drawing/glyphs';
import { borrow, drawCentredText, fill, parsePath, placed, scaleToFit } from '../drawing/painting';

const WHITE = '#FFFFFF';
const CENTRE_BADGE = { size: 38, squareRadius: 9, labelWidth: 28 };

/** The fills of the centre badge for seated, unconfirmed and expected guests, and of the initials badge. */
export interface StatusColors {
  positiveColor: string;
  negativeColor: string;
  expectedColor: string;
  expectedTextColor?: string;
  initialsBackgroundColor: string;
  glassMode?: ThemeMode;
}

export interface TableStatusLook extends StatusColors {
  table: FloorTable;
  /** In place of the table's own. */
  tableLabel?: string;
  font: SkFont | null;
  initialsFont: SkFont | null;
  selected?: boolean;
  /** The diameter of the corner badge. */
  badgeSize?: number;
  /** A QR glyph in place of the initials. */
  qrBadge?: boolean;
}

/**
 * Any status other than seated or confirmed ends in the last case, with the negative colour. Only
 * seated guests change the corner colour, which then comes from the theme and not from the look.
 */
function statusColors(status: TableFrame['status'], look: TableStatusLook, mode: ThemeMode) {
  const corner = look.initialsBackgroundColor;
  if (status === 'seated')
    return { centre: look.positiveColor, text: WHITE, corner: colors[mode].positiveColor };
  if (status === 'confirmed')
    return { centre: look.expectedColor, text: look.expectedTextColor ?? WHITE, corner };
  return { centre: look.negativeColor, text: WHITE, corner };
}

/** Just beyond the table's upper right corner or, on a round one, its rim. */
function cornerOf(table: FloorTable): Point {
  // A circle is met at 45 degrees, where each axis is the radius times 0.707. At a width and
  // height of 60 that is 21.2, and 1.41 more gives 22.6 on each axis, about 2 units outside the
  // rim.
  const reach = table.shape === 'circle' ? Math.SQRT1_2 / 2 : 0.5;
  const corner = { x: table.width * reach + Math.SQRT2, y: -table.height * reach - Math.SQRT2 };
  return along(table, rotate(corner, table.rotation), 1);
}

function drawQrGlyph(canvas: SkCanvas, centre: Point, size: number, color: string) {
  // The glyph's path is laid out from its upper left, not its centre, so the origin moves there
  // first. For an 18 unit badge the size is 14.4 and the scale 14.4 / 256 = 0.056.
  placed(canvas, { x: centre.x - size / 2, y: centre.y - size / 2 }, 0, () => {
    canvas.scale(size / QR_GLYPH_SIZE, size / QR_GLYPH_SIZE);
    borrow(parsePath(qrCodePath), (glyph) => fill(color, (paint) => canvas.drawPath(glyph, paint)));
  });
}

/** Who holds a table: their places on its chairs, a badge over its label, and their initials at its corner. */
export function drawTableStatus(canvas: SkCanvas, frame: TableFrame, look: TableStatusLook): void {
  if (!frame.status) return;
  const { table, font, initialsFont, selected, badgeSize = 18, glassMode: mode = 'dark' } = look;
  const byStatus = statusColors(frame.status, look, mode);
  const color = frame.color ?? byStatus.centre;

  if (font) drawTablePax(canvas, table, font, { count: frame.partySize ?? 0, mode, selected });
  const radius = table.shape === 'circle' ? CENTRE_BADGE.size / 2 : CENTRE_BADGE.squareRadius;
  drawGlassSurface(canvas, table, { size: CENTRE_BADGE.size, radius, color, mode });
  if (font) {
    const label = look.tableLabel ?? tableLabel(table);
    const scale = scaleToFit(font, label, CENTRE_BADGE.labelWidth);
    drawCentredText(canvas, label, table, font, frame.textColor ?? byStatus.text, scale);
  }

  const corner = cornerOf(table);
  const cornerLook = { size: badgeSize, radius: badgeSize / 2, mode };
  // The QR glyph wins over initials and its badge shares the centre badge's colour, while initials
  // keep the corner colour of the status.
  if (look.qrBadge) {
    drawGlassSurface(canvas, corner, { ...cornerLook, color });
    drawQrGlyph(canvas, corner, 0.8 * badgeSize, frame.textColor ?? WHITE);
  } else if (frame.initials && initialsFont) {
    drawGlassSurface(canvas, corner, { ...cornerLook, color: byStatus.corner });
    drawCentredText(canvas, frame.initials, corner, initialsFont, WHITE);
  }
}
