import { AccessibilityInfo } from 'react-native';
import { useReducedMotion as useSettingAtLaunch } from 'react-native-reanimated';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';

const changedSetting = createStore<boolean | null>(null);
AccessibilityInfo.addEventListener('reduceMotionChanged', changedSetting.set);

/** The device's reduced-motion setting, followed live: the animation library reads it only at launch. */
export function useReducedMotion(): boolean {
  const atLaunch = useSettingAtLaunch();
  return useStore(changedSetting) ?? atLaunch;
}
