import { useContext } from 'react';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { canBlurScreen } from '@/platform/blur';
import { OverlayBlurTargetContext } from '../glass/blurTargets';
import { OverlayBlur } from '../glass/OverlayBlur';
import { layout } from '../layout';
import { usePosModalAppearance } from './posModalAppearance';

/** Blurs and dims everything beneath its parent. Fade it with `opacity`: a fading parent loses the blur. */
export function PosModalBackdrop({ opacity }: { opacity?: SharedValue<number> }) {
  const { backdropColor } = usePosModalAppearance();
  const target = useContext(OverlayBlurTargetContext);
  const fade = useAnimatedStyle(() => ({ opacity: opacity?.get() ?? 1 }));
  return (
    <>
      {canBlurScreen && target && <OverlayBlur style={fade} />}
      <Animated.View style={[layout.decoration, { backgroundColor: backdropColor }, fade]} />
    </>
  );
}
