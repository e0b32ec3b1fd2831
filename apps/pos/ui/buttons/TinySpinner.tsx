import Animated, { css } from 'react-native-reanimated';
import Svg, { Circle } from 'react-native-svg';

interface TinySpinnerProps {
  color: string;
  size?: number;
  strokeWidth?: number;
}

/** Turns even under reduced motion: at a standstill it would say that the app has hung. */
export function TinySpinner({ color, size = 20, strokeWidth = 1.5 }: TinySpinnerProps) {
  const ring = { cx: 8, cy: 8, r: 6, fill: 'none', stroke: color, strokeWidth };
  return (
    <Animated.View aria-hidden style={[styles.turning, { width: size, height: size }]}>
      <Svg width={size} height={size} viewBox="0 0 16 16">
        <Circle {...ring} strokeOpacity={0.18} />
        <Circle {...ring} strokeDasharray="10 28" strokeLinecap="round" transform="rotate(-90 8 8)" />
      </Svg>
    </Animated.View>
  );
}

const styles = css.create({
  turning: {
    animationName: css.keyframes({
      from: { transform: [{ rotate: '0deg' }] },
      to: { transform: [{ rotate: '360deg' }] },
    }),
    animationDuration: 750,
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  },
});
