import type { SkCanvas, SkPath, SkPicture } from '@shopify/react-native-skia';
import { useEffect, useMemo, useState } from 'react';
import { type DerivedValue, useDerivedValue } from 'react-native-reanimated';
import type { Edges } from '@/lib/geometry';
import { createSuccession, release } from '@/platform/skia/release';
import { record } from './painting';

// These hooks belong in components inside the canvas: there a picture is let go only once it is no longer shown.

/** Records again whenever `draw` is another function, so pass one from `useCallback`. */
export function usePicture(draw: (canvas: SkCanvas) => void, bounds?: Edges): SkPicture {
  const picture = useMemo(() => record(draw, bounds), [draw, bounds]);
  useEffect(() => () => release(picture), [picture]);
  return picture;
}

/** For pictures or paths made on the UI thread: pass each through the function, and the one before it is let go. */
export function usePictureSuccession() {
  const [succeed] = useState(createSuccession);
  useEffect(() => () => void succeed(null), [succeed]);
  return succeed;
}

/** A path that follows a value on the UI thread. `pathOf` is a worklet. */
export function useLivePath<Source>(source: DerivedValue<Source>, pathOf: (source: Source) => SkPath) {
  const succeed = usePictureSuccession();
  return useDerivedValue(() => succeed(pathOf(source.get())));
}

/** One picture of many records. Each record has its own, so that an edit records only what it changed. */
export function useRecordsPicture<Element>(
  records: readonly Element[],
  draw: (canvas: SkCanvas, element: Element) => void,
  boundsOf: (element: Element) => Edges,
): SkPicture {
  const cache = useMemo(() => {
    const pictures = new Map<Element, SkPicture>();
    return {
      pictureOf(element: Element) {
        const picture = pictures.get(element) ?? record((canvas) => draw(canvas, element), boundsOf(element));
        pictures.set(element, picture);
        return picture;
      },
      keepOnly(wanted: ReadonlySet<Element>) {
        for (const [element, picture] of pictures) {
          if (wanted.has(element)) continue;
          release(picture);
          pictures.delete(element);
        }
      },
    };
  }, [draw, boundsOf]);
  useEffect(() => cache.keepOnly(new Set(records)), [cache, records]);
  useEffect(() => () => cache.keepOnly(new Set()), [cache]);

  const drawAll = useMemo(
    () => (canvas: SkCanvas) => {
      for (const element of records) canvas.drawPicture(cache.pictureOf(element));
    },
    [cache, records],
  );
  return usePicture(drawAll);
}
