/*
 * Imitates the native blur with CSS: a translucent background makes the tint and a backdrop filter
 * the blur, both growing in proportion to the intensity.
 */
import { View } from 'react-native';
import type { BlurViewProps, Frosting } from './blur';

export const canBlurScreen = true;

const RADIUS_PER_INTENSITY = 0.4;
const TINTS = {
  light: { channels: '249, 249, 249', alphaPerIntensity: 0.002 },
  dark: { channels: '25, 25, 25', alphaPerIntensity: 0.0078 },
};

/** The browser blurs whatever lies behind the view, so the target only says whether to blur. */
export function frostingStyle({ target, intensity, tint }: Frosting) {
  // An intensity of 50 gives a blur of 20px, with an alpha of 0.100 for light and 0.390 for dark.
  const { channels, alphaPerIntensity } = TINTS[tint];
  return {
    backgroundColor: `rgba(${channels}, ${(intensity * alphaPerIntensity).toFixed(3)})`,
    backdropFilter: target ? `blur(${intensity * RADIUS_PER_INTENSITY}px)` : undefined,
  };
}

export function BlurView({ target, intensity, tint, style, ...props }: BlurViewProps) {
  // The frosting comes last, so its background colour wins over one in `style`.
  return <View {...props} style={[style, frostingStyle({ target, intensity, tint })]} />;
}
