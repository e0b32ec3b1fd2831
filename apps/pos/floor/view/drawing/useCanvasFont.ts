import { Geist_500Medium } from '@expo-google-fonts/geist/500Medium';
import { Geist_600SemiBold } from '@expo-google-fonts/geist/600SemiBold';
import { FontHinting, loadData, type SkFont, Skia } from '@shopify/react-native-skia';
import { useEffect } from 'react';
import { createBoundedCache } from '@/lib/boundedCache';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';

const FACES = { medium: Geist_500Medium, semibold: Geist_600SemiBold };

type CanvasWeight = keyof typeof FACES;

function createFont(weight: CanvasWeight, size: number) {
  const store = createStore<SkFont | null>(null);
  let requested = false;

  async function load() {
    if (requested) return;
    requested = true;
    try {
      const typeface = await loadData(FACES[weight], (data) => Skia.Typeface.MakeFreeTypeFaceFromData(data));
      const font = Skia.Font(typeface ?? undefined, size);
      // Otherwise letters sit on whole units, which shows as uneven spacing once the canvas is zoomed.
      font.setLinearMetrics(true);
      font.setHinting(FontHinting.None);
      store.set(font);
    } catch (error) {
      requested = false;
      console.warn('[Drawing] could not load a font', error);
    }
  }

  return { store, load };
}

const fontOf = createBoundedCache<ReturnType<typeof createFont>>(32);

/** The app's typeface for a canvas; null until it has loaded, which happens once for all canvases. */
export function useCanvasFont(weight: CanvasWeight, size: number): SkFont | null {
  const font = fontOf(`${weight} ${size}`, () => createFont(weight, size));
  useEffect(() => void font.load(), [font]);
  return useStore(font.store);
}

export const useTableLabelFont = () => useCanvasFont('semibold', 11);
export const useInitialsFont = () => useCanvasFont('medium', 7);
