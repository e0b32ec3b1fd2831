import { BlurView as NativeBlurView } from 'expo-blur';
import type { RefObject } from 'react';
import { Platform, type View, type ViewProps } from 'react-native';

export type BlurTargetRef = RefObject<View | null>;

export interface Frosting {
  /** The view whose picture is blurred; without one only the tint is drawn. */
  target: BlurTargetRef | null;
  intensity: number;
  tint: 'light' | 'dark';
}

export interface BlurViewProps extends Frosting, ViewProps {}

const ANDROID_12 = 31;

/** Earlier versions of Android can only blur on the processor, which is too slow for a whole screen. */
export const canBlurScreen = Number(Platform.Version) >= ANDROID_12;

export function BlurView({ target, ...props }: BlurViewProps) {
  return (
    <NativeBlurView
      {...props}
      blurTarget={target ?? undefined}
      blurMethod={target ? 'dimezisBlurViewSdk31Plus' : 'none'}
    />
  );
}
