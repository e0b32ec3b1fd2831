import {
  ReducedMotionConfig,
  ReduceMotion,
  useReducedMotion as useSettingAtLaunch,
} from 'react-native-reanimated';
import { useReducedMotion } from './useReducedMotion';

/** Tells every animation in the app when the reduced-motion setting changes after launch. */
export function FollowReducedMotion() {
  const reduced = useReducedMotion();
  if (reduced === useSettingAtLaunch()) return null;
  return <ReducedMotionConfig mode={reduced ? ReduceMotion.Always : ReduceMotion.Never} />;
}
