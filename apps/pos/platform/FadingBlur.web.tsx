import Animated from 'react-native-reanimated';
import { frostingStyle } from './blur.web';
import type { FadingBlurProps } from './FadingBlur';

export const FADING_BLUR_SELECTOR = '[data-fading-blur]';
const MARK: object = { dataSet: { fadingBlur: '' } };

/**
 * One view both blurs and fades. Inside a fading parent the browser finds nothing to blur, and often still
 * nothing once the fade is over.
 */
export function FadingBlur({ style, ...frosting }: FadingBlurProps) {
  return <Animated.View {...MARK} style={[style, frostingStyle(frosting)]} />;
}
