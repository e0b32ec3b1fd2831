import { useMemo } from 'react';
import { useSharedValue } from 'react-native-reanimated';

const PAUSE_MS = 120;

/**
 * Tells a pan whether the finger stood still before it lifted. In the browser a release keeps the velocity
 * of the last move, however long ago that was, and a careful drag would end in a fling.
 */
export function useFingerPause() {
  const movedAt = useSharedValue(0);
  return useMemo(
    () => ({
      noteMove: () => {
        'worklet';
        movedAt.value = Date.now();
      },
      hasPaused: () => {
        'worklet';
        return Date.now() - movedAt.value > PAUSE_MS;
      },
    }),
    [movedAt],
  );
}
