import {
  Easing,
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { useTheme } from '../theme/useTheme';
import { ring } from './ring';

export type InputVariant = 'default' | 'storefront' | 'inline';

const RING_WIDTH = 4;
const STOREFRONT_TIMING = { duration: 150, easing: Easing.bezier(0.4, 0, 0.2, 1) };
const TIMINGS = {
  default: {
    focus: { duration: 180, easing: Easing.out(Easing.cubic) },
    blur: { duration: 140, easing: Easing.out(Easing.cubic) },
  },
  storefront: { focus: STOREFRONT_TIMING, blur: STOREFRONT_TIMING },
};

/** A field's border and halo, which follow its focus. */
export function useFocusRing(variant: InputVariant, storefrontBorderColor?: string) {
  const { inputBorder, inputFocusBorder, inputFocusRing } = useTheme().colors;
  const progress = useSharedValue(0);
  const ownBorder = variant === 'storefront' ? storefrontBorderColor : undefined;

  const style = useAnimatedStyle(() => {
    if (variant === 'inline') return {};
    const borderColor = interpolateColor(
      progress.value,
      [0, 1],
      [ownBorder ?? inputBorder, inputFocusBorder],
    );
    const halo = ring(RING_WIDTH * progress.value, inputFocusRing);
    if (variant === 'default') return { borderColor, boxShadow: halo };
    if (!ownBorder) return { boxShadow: `${halo}, ${ring(1, borderColor)}` };
    const dropAlpha = (0.05 * (1 - progress.value)).toFixed(4);
    return { borderColor, boxShadow: `${halo}, 0px 2px 4px rgba(27,33,88,${dropAlpha})` };
  });

  const animate = (event: 'focus' | 'blur') => {
    if (variant !== 'inline') progress.value = withTiming(event === 'focus' ? 1 : 0, TIMINGS[variant][event]);
  };
  return { style, animate };
}
