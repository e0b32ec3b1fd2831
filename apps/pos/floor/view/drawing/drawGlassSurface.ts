import {
  type SkCanvas,
  type SkColor,
  Skia,
  type SkPaint,
  type SkPicture,
  TileMode,
} from '@shopify/react-native-skia';
import { createBoundedCache } from '@/lib/boundedCache';
import { along, ORIGIN, type Point } from '@/lib/geometry';
import { GLASS_BORDER_LOCATIONS, glassBorderColors } from '@/ui/glass/glassGeometry';
import { colors, type ThemeMode } from '@/ui/theme/colors';
import { withAlpha } from '@/ui/theme/withAlpha';
import { borrow, fill, placed, record, roundedBox, stroke } from './painting';

const DIAGONAL = { x: 1, y: 1 };
const RIM_EFFECT = 0.4;
/** Skia's flag for a gradient that blends its stops as if each were painted. */
const PREMULTIPLIED = 1;

/** The colour that a translucent one gives on top of another. */
function over(top: SkColor, below: SkColor): SkColor {
  const [topAlpha = 1, belowAlpha = 1] = [top[3], below[3]];
  const [upper, lower] = [topAlpha, belowAlpha * (1 - topAlpha)];
  const mixed = top.map((value, index) => (value * upper + (below[index] ?? 0) * lower) / (upper + lower));
  return mixed.fill(upper + lower, 3);
}

interface GlassLook {
  size: number;
  radius: number;
  color: string;
  mode: ThemeMode;
}

/** Around the origin. */
function paintGlass(canvas: SkCanvas, { size, radius, color, mode }: GlassLook): void {
  const { glassTint, glassHighlight } = colors[mode];
  const face = roundedBox(ORIGIN, size, size, radius);
  const rim = roundedBox(ORIGIN, size - 1, size - 1, Math.max(0, radius - 0.5));

  function shade(paint: SkPaint, stopColors: SkColor[], stops: number[]): SkPaint {
    const [from, to] = [along(ORIGIN, DIAGONAL, -size / 2), along(ORIGIN, DIAGONAL, size / 2)];
    borrow(
      Skia.Shader.MakeLinearGradient(from, to, stopColors, stops, TileMode.Clamp, undefined, PREMULTIPLIED),
      (shader) => paint.setShader(shader),
    );
    return paint;
  }

  // Mixed here and not painted on top: every kind of fill has a shader of its own, and the first use of one is slow.
  const base = Skia.Color(color);
  const tinted = over(Skia.Color(withAlpha(glassTint, 0.08)), base);
  const rimColors = glassBorderColors(glassHighlight, mode === 'light', RIM_EFFECT).map((each) =>
    Skia.Color(each),
  );
  fill('black', (paint) => canvas.drawRRect(face, shade(paint, [tinted, base], [0, 1])));
  stroke('black', 1, (paint) => canvas.drawRRect(rim, shade(paint, rimColors, GLASS_BORDER_LOCATIONS)));
}

/** A busy day has hundreds of badges, but in a few looks. */
const pictureOf = createBoundedCache<SkPicture>(64);

/** A rounded square in the look of the app's glass controls, lit from the top left. */
export function drawGlassSurface(canvas: SkCanvas, centre: Point, look: GlassLook): void {
  const picture = pictureOf(JSON.stringify(look), () => record((own) => paintGlass(own, look)));
  placed(canvas, centre, 0, () => canvas.drawPicture(picture));
}
