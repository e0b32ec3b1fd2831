import { type SkCanvas, Skia, type SkPaint, TileMode } from '@shopify/react-native-skia';
import { GLASS_BORDER_LOCATIONS, glassBorderColors } from '@/ui/glass/glassGeometry';
import { colors, type ThemeMode } from '@/ui/theme/colors';
import { withAlpha } from '@/ui/theme/withAlpha';
import { along, type Point } from '../../model/world';
import { borrow, fill, roundedBox, stroke } from './painting';

const DIAGONAL = { x: 1, y: 1 };
const RIM_EFFECT = 0.4;

export interface GlassBadge {
  centre: Point;
  size: number;
  radius: number;
  color: string;
}

/** A rounded square in the look of the app's glass controls, lit from the top left. */
export function drawGlassSurface(
  canvas: SkCanvas,
  { centre, size, radius, color }: GlassBadge,
  mode: ThemeMode,
): void {
  const { glassTint, glassHighlight } = colors[mode];
  const face = roundedBox(centre, size, size, radius);
  const rim = roundedBox(centre, size - 1, size - 1, Math.max(0, radius - 0.5));

  function shade(paint: SkPaint, stopColors: string[], stops: number[]): SkPaint {
    const [from, to] = [along(centre, DIAGONAL, -size / 2), along(centre, DIAGONAL, size / 2)];
    const parsed = stopColors.map((each) => Skia.Color(each));
    borrow(Skia.Shader.MakeLinearGradient(from, to, parsed, stops, TileMode.Clamp), (shader) =>
      paint.setShader(shader),
    );
    return paint;
  }

  const tint = [withAlpha(glassTint, 0.08), withAlpha(glassTint, 0)];
  const rimColors = glassBorderColors(glassHighlight, mode === 'light', RIM_EFFECT);
  fill(color, (paint) => canvas.drawRRect(face, paint));
  fill('black', (paint) => canvas.drawRRect(face, shade(paint, tint, [0, 1])));
  stroke('black', 1, (paint) => canvas.drawRRect(rim, shade(paint, rimColors, GLASS_BORDER_LOCATIONS)));
}
