import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import { useSharedValue } from 'react-native-reanimated';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { loadSound } from '@/platform/audio';
import { createScrubClicks, type ScrubClicks } from '../../data/scrubClicks';
import { scrubSoundSources } from './scrubSoundSources';

export const TIMELINE_CLICK = 3;

/** `play` takes the ticks of a scrub, which the UI thread numbers with `sequence`. */
export function useScrubSound(sound: number, enabled: boolean) {
  const sequence = useSharedValue(0);
  const clicks = useRef<ScrubClicks | null>(null);
  const inForeground = useSyncExternalStore(onAppStateChange, isAppActive);

  useEffect(() => {
    const load = loadSound;
    const source = scrubSoundSources[sound];
    if (!load || !source || !enabled || !inForeground) return;
    clicks.current = createScrubClicks(() => load(source), sound === TIMELINE_CLICK ? 12 : 6);
    return clicks.current.dispose;
  }, [sound, enabled, inForeground]);

  const play = useCallback((eventTime: number, tick: number) => clicks.current?.play(eventTime, tick), []);
  return { play, sequence };
}
