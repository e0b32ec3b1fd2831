// Named imports load at their first use, and the first drawing needs Skia's view interface before that.
import '@shopify/react-native-skia';
import type { ISkiaViewApi } from '@shopify/react-native-skia';
import type { CanvasKit, Paint, SkPicture } from 'canvaskit-wasm/bin/full/canvaskit';
import { type PixelSize, rasterize } from './rasterize.web';

const receivers = new Map<number, (frame: SkPicture) => void>();
let lastViewId = 0;

/**
 * For every frame Skia's browser renderer makes a picture and copies of its paints, and frees none of them.
 * Nothing else copies paints, so those are freed when the frame has been recorded. The picture goes to its view.
 */
function takeOverFrames(engine: CanvasKit, views: ISkiaViewApi) {
  const copies: Paint[] = [];
  const paints: Paint = engine.Paint.prototype;
  const { copy } = paints;
  paints.copy = function (this: Paint) {
    const paint = copy.call(this);
    copies.push(paint);
    return paint;
  };

  views.setJsiProperty = (viewId, name, value) => {
    if (name !== 'picture') return;
    for (const paint of copies.splice(0)) paint.delete();
    const frame = (value as { ref: SkPicture }).ref;
    const receive = receivers.get(viewId);
    if (receive) receive(frame);
    else frame.delete();
  };
}

/** Shows the frames that a renderer makes under `viewId`, at most one for each of the browser's own. */
export function showFramesOn(canvas: HTMLCanvasElement) {
  // Skia takes the engine from the global object, and leaves its view interface there.
  const engine: CanvasKit = Reflect.get(globalThis, 'CanvasKit');
  if (lastViewId === 0) takeOverFrames(engine, Reflect.get(globalThis, 'SkiaViewApi'));
  const viewId = ++lastViewId;
  let latest: SkPicture | null = null;
  let size: PixelSize = { width: 0, height: 0 };
  let request = 0;

  function draw() {
    cancelAnimationFrame(request);
    request = 0;
    const bitmap = latest && rasterize(engine, latest, size);
    if (bitmap) canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  }

  const observer = new ResizeObserver(([entry]) => {
    const { width = 0, height = 0 } = entry?.contentRect ?? {};
    size = { width: Math.round(width * devicePixelRatio), height: Math.round(height * devicePixelRatio) };
    draw();
  });
  observer.observe(canvas);

  let settling: ReturnType<typeof setTimeout> | undefined;
  let isSettled = false;
  function requestDraw() {
    isSettled = true;
    request ||= requestAnimationFrame(draw);
  }

  receivers.set(viewId, (frame) => {
    latest?.delete();
    latest = frame;
    if (isSettled) requestDraw();
    // What a new drawing derives settles in the next frame, and has it recorded again. That has to come first.
    else settling ??= setTimeout(requestDraw);
  });

  function stop() {
    receivers.delete(viewId);
    observer.disconnect();
    clearTimeout(settling);
    cancelAnimationFrame(request);
    latest?.delete();
  }
  return { viewId, stop };
}
