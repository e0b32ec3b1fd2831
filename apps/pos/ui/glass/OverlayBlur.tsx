import { useContext } from 'react';
import { FadingBlur, type FadingBlurProps } from '@/platform/FadingBlur';
import { layout } from '../layout';
import { useScreenVisible } from '../screens/screenVisibility';
import { useTheme } from '../theme/useTheme';
import { GlassBlurTargetContext, OverlayBlurTargetContext } from './blurTargets';

/** The strong blur behind an overlay. Fade it with its own `style`: inside a fading parent it would be lost. */
export function OverlayBlur({
  style,
  intensity = 60,
}: Pick<FadingBlurProps, 'style'> & { intensity?: number }) {
  const { mode } = useTheme();
  const background = useContext(GlassBlurTargetContext);
  const overlay = useContext(OverlayBlurTargetContext);
  if (!useScreenVisible()) return null;
  return (
    <FadingBlur
      target={overlay ?? background}
      intensity={intensity}
      tint={mode}
      style={[layout.decoration, style]}
    />
  );
}
