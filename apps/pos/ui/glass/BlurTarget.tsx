import { BlurTargetView } from 'expo-blur';
import type { ViewProps } from 'react-native';
import type { BlurTargetRef } from '@/platform/blur';

/** A view that blur views can sample: offer `targetRef` through one of the blur target contexts. */
export function BlurTarget({ targetRef, ...props }: ViewProps & { targetRef: BlurTargetRef }) {
  return <BlurTargetView {...props} ref={targetRef} />;
}
