/*
 * Plays bundled sounds through the browser's audio element, a new one for each player, and records
 * what was played for the simulator.
 */
import { Asset } from 'expo-asset';
import type { LoadSound } from './audio';
import { soundsPlayed } from './simulator/speaker';

export const loadSound: LoadSound | null = async (module) => {
  const { uri } = Asset.fromModule(module);
  return (onFinish) => {
    const element = new Audio(uri);
    element.onended = onFinish;
    return {
      isLoaded: () => element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA,
      // Not a number until the browser has read the sound's metadata.
      durationMs: () => element.duration * 1000,
      play() {
        // Recorded before the attempt, so a play that the browser refuses is listed too.
        soundsPlayed.push(uri);
        // A browser stays silent until its page has been touched.
        element.play().catch(() => undefined);
      },
      async rewind() {
        element.pause();
        element.currentTime = 0;
      },
      release() {
        element.onended = null;
        element.pause();
      },
    };
  };
};
