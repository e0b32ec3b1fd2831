/*
 * Prepares the clicks for the chosen sound slot and returns a function to play them, with the
 * counter that numbers the ticks. Clicks are created anew when the slot changes or the app returns
 * to the foreground, and the previous ones are disposed of.
 */
import { useCallback, useRef, useSyncExternalStore } from 'react';
import { useSharedValue } from 'react-native-reanimated';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { loadSound } from '@/platform/audio';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createScrubClicks, type ScrubClicks } from '../../data/scrubClicks';
import { scrubSoundSources } from './scrubSoundSources';

export const TIMELINE_CLICK = 3;

/** `play` takes the ticks of a scrub, which the UI thread numbers with `sequence`. */
export function useScrubSound(sound: number) {
  const sequence = useSharedValue(0);
  const clicks = useRef<ScrubClicks | null>(null);
  const inForeground = useSyncExternalStore(onAppStateChange, isAppActive);

  useRefreshEffect(() => {
    const load = loadSound;
    const source = scrubSoundSources[sound];
    // A slot without a file stops here, before any clicks are created.
    if (!load || !source || !inForeground) return;
    clicks.current = createScrubClicks(() => load(source), sound === TIMELINE_CLICK ? 12 : 6);
    return clicks.current.dispose;
  }, [sound, inForeground]);

  // Reads the ref at call time, so its identity never changes even when the clicks do. useScrub
  // requires that of its tick callback.
  const play = useCallback((eventTime: number, tick: number) => clicks.current?.play(eventTime, tick), []);
  return { play, sequence };
}
