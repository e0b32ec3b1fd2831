import type { CanvasKit, SkPicture, Surface } from 'canvaskit-wasm/bin/full/canvaskit';

export interface PixelSize {
  width: number;
  height: number;
}

function createStage(engine: CanvasKit) {
  const canvas = new OffscreenCanvas(1, 1);
  const context = engine.MakeWebGLContext(engine.GetWebGLContext(canvas));
  if (!context) throw new Error('The browser has no WebGL.');
  let surface: Surface | null = null;

  return {
    canvas,
    /** The browser may take a context away at any time. */
    isLost: () => canvas.getContext('webgl2')?.isContextLost(),
    surfaceOf({ width, height }: PixelSize): Surface | null {
      if (surface && canvas.width === width && canvas.height === height) return surface;
      surface?.delete();
      Object.assign(canvas, { width, height });
      surface = engine.MakeOnScreenGLSurface(context, width, height, engine.ColorSpace.SRGB);
      return surface;
    },
  };
}

/** The page's one WebGL context, which keeps the compiled shaders and the drawn glyphs for every view. */
let stage: ReturnType<typeof createStage> | null = null;

/** The picture's pixels, at the screen's density. Null when there is nothing to draw on. */
export function rasterize(engine: CanvasKit, picture: SkPicture, size: PixelSize): ImageBitmap | null {
  if (size.width === 0 || size.height === 0) return null;
  if (!stage || stage.isLost()) stage = createStage(engine);
  const surface = stage.surfaceOf(size);
  if (!surface) return null;

  const canvas = surface.getCanvas();
  canvas.clear(engine.TRANSPARENT);
  canvas.save();
  canvas.scale(devicePixelRatio, devicePixelRatio);
  canvas.drawPicture(picture);
  canvas.restore();
  surface.flush();
  return stage.canvas.transferToImageBitmap();
}
