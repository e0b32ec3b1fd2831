import { Geist_500Medium } from '@expo-google-fonts/geist/500Medium';
import { Geist_600SemiBold } from '@expo-google-fonts/geist/600SemiBold';
import { FontHinting, loadData, type SkFont, Skia, type SkTypeface } from '@shopify/react-native-skia';
import { useEffect } from 'react';
import { createBoundedCache } from '@/lib/boundedCache';
import { onceSucceeded } from '@/lib/singleFlight';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';

/** Loaded once, for every canvas and size, so that a canvas opened later is drawn with its text at once. */
function createTypeface(source: number) {
  const store = createStore<SkTypeface | null>(null);
  const load = onceSucceeded(async () =>
    store.set(await loadData(source, (data) => Skia.Typeface.MakeFreeTypeFaceFromData(data))),
  );
  const loadInBackground = () =>
    void load().catch((error: unknown) => console.warn('[Drawing] could not load a font', error));
  return { store, loadInBackground };
}

const typefaces = { medium: createTypeface(Geist_500Medium), semibold: createTypeface(Geist_600SemiBold) };

type CanvasWeight = keyof typeof typefaces;

const fontOf = createBoundedCache<SkFont>(32);

function createFont(typeface: SkTypeface, size: number): SkFont {
  const font = Skia.Font(typeface, size);
  // Otherwise letters sit on whole units, which shows as uneven spacing once the canvas is zoomed.
  font.setLinearMetrics(true);
  font.setHinting(FontHinting.None);
  return font;
}

/** The app's typeface for a canvas; null until it has loaded. */
export function useCanvasFont(weight: CanvasWeight, size: number): SkFont | null {
  const { store, loadInBackground } = typefaces[weight];
  useEffect(loadInBackground, [loadInBackground]);
  const typeface = useStore(store);
  return typeface && fontOf(`${weight} ${size}`, () => createFont(typeface, size));
}

export const useTableLabelFont = () => useCanvasFont('semibold', 11);
export const useInitialsFont = () => useCanvasFont('medium', 7);
