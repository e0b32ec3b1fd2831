import { useEffect, useEffectEvent } from 'react';
import { useSharedValue, type WithTimingConfig, withTiming } from 'react-native-reanimated';

/** A shared value that glides to each new target, and to the first one from `start`. */
export function useGliding(target: number, timing: WithTimingConfig, start = target) {
  const value = useSharedValue(start);
  const glideTo = useEffectEvent((next: number) => value.set(withTiming(next, timing)));
  useEffect(() => glideTo(target), [target]);
  return value;
}
