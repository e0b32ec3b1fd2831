import type { ISkiaViewApi, SkPicture } from '@shopify/react-native-skia';
import CanvasKitInit, { type CanvasKit, type Paint } from 'canvaskit-wasm/bin/full/canvaskit';

/**
 * For every frame Skia's browser renderer makes a picture and copies of its paints, and frees none of them.
 * Nothing else copies paints, so those are freed when the frame has been recorded, and the frame when the next is.
 */
function freeFinishedFrames(engine: CanvasKit, views: ISkiaViewApi) {
  const copies: Paint[] = [];
  const paints: Paint = engine.Paint.prototype;
  const { copy } = paints;
  paints.copy = function (this: Paint) {
    const paint = copy.call(this);
    copies.push(paint);
    return paint;
  };

  const shownFrames = new Map<number, SkPicture>();
  const setProperty = views.setJsiProperty.bind(views);
  views.setJsiProperty = (viewId, name, value) => {
    setProperty(viewId, name, value);
    if (name !== 'picture') return;
    for (const paint of copies.splice(0)) paint.delete();
    shownFrames.get(viewId)?.dispose();
    shownFrames.set(viewId, value as SkPicture);
  };
}

async function start() {
  const engine = await CanvasKitInit({ locateFile: (file) => `/${file}` });
  // Skia takes the engine from the global object as it is imported, and leaves its view interface there.
  Object.assign(globalThis, { CanvasKit: engine });
  await import('@shopify/react-native-skia');
  freeFinishedFrames(engine, Reflect.get(globalThis, 'SkiaViewApi'));
}

let started: Promise<void> | undefined;

export function startCanvasKit(): Promise<void> {
  started ??= start().catch((error) => {
    started = undefined;
    throw error;
  });
  return started;
}
