import { useContext } from 'react';
import { BlurView, type BlurViewProps } from '@/platform/blur';
import { useScreenVisible } from '../screens/screenVisibility';
import { GlassBlurTargetContext, OverlayBlurTargetContext } from './blurTargets';

interface PosBlurViewProps extends Omit<BlurViewProps, 'target'> {
  /** Blur the background layer rather than the screen under an overlay. */
  surface?: boolean;
}

export function PosBlurView({ surface = false, ...props }: PosBlurViewProps) {
  const background = useContext(GlassBlurTargetContext);
  const overlay = useContext(OverlayBlurTargetContext);
  // Blur is redrawn every frame, even at opacity 0.
  if (!useScreenVisible()) return null;
  return <BlurView {...props} target={surface ? background : (overlay ?? background)} />;
}
