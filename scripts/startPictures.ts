// Draws the app's icons, and the picture that Android shows until the app does. Run it after changing the wordmark or the
// theme: npx tsx scripts/startPictures.ts
import { writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { CanvasKit } from 'canvaskit-wasm';
import { colors, type ThemeColors } from '../apps/pos/ui/theme/colors';
import { wordmark } from '../apps/pos/ui/wordmark';
import { APP } from './lib/expo';

const canvasKit: CanvasKit = await createRequire(import.meta.url)('canvaskit-wasm')();

/** Four pixels for each of the 108 points of an Android icon. Launchers cut a shape of their own from the middle 72. */
const ICON_SIZE = 432;
const ICON_SCALE = 8;

/** The K alone: its background is a colour in app.json. */
function androidIcon(): Uint8Array {
  const surface = canvasKit.MakeSurface(ICON_SIZE, ICON_SIZE);
  const letter = canvasKit.Path.MakeFromSVGString(wordmark.K);
  if (!surface || !letter) throw new Error('The icon could not be drawn.');
  const [left = 0, top = 0, right = 0, bottom = 0] = letter.getBounds();
  const paint = new canvasKit.Paint();
  paint.setAntiAlias(true);
  paint.setColor(canvasKit.WHITE);
  const canvas = surface.getCanvas();
  canvas.translate(ICON_SIZE / 2, ICON_SIZE / 2);
  canvas.scale(ICON_SCALE, ICON_SCALE);
  canvas.translate(-(left + right) / 2, -(top + bottom) / 2);
  canvas.drawPath(letter, paint);
  const png = surface.makeImageSnapshot().encodeToBytes();
  if (!png) throw new Error('The icon could not be encoded.');
  return png;
}

const browserIcon = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" rx="14" fill="#15171c"/><path transform="translate(17 15.4) scale(1.75)" fill="#fff" d="${wordmark.K}"/></svg>
`;

/** Android 12 shows a circle of 192 points, out of the middle of 288. */
const startWordmark = `<vector xmlns:android="http://schemas.android.com/apk/res/android"
  android:width="288dp" android:height="288dp" android:viewportWidth="192" android:viewportHeight="192">
  <group android:translateX="39" android:translateY="86.5">
    <path android:fillColor="@color/start_wordmark" android:fillType="evenOdd"
      android:pathData="${Object.values(wordmark).join('')}" />
  </group>
</vector>
`;

const startColors = ({ background, logoColor }: ThemeColors) => `<resources>
  <color name="start_background">${background}</color>
  <color name="start_wordmark">${logoColor}</color>
</resources>
`;

const resources = join(APP, 'modules/korvel/android/src/main/res');
writeFileSync(join(APP, 'assets/icon.png'), androidIcon());
writeFileSync(join(APP, 'public/icon.svg'), browserIcon);
writeFileSync(join(resources, 'drawable/start_wordmark.xml'), startWordmark);
writeFileSync(join(resources, 'values/start_colors.xml'), startColors(colors.light));
writeFileSync(join(resources, 'values-night/start_colors.xml'), startColors(colors.dark));
