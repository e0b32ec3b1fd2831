/*
 * Draws a round glass badge that holds an icon until its step is complete and a check mark from
 * then on. StepBadge sizes and fills the disc and decides whether there is a ring. The ring is an
 * open arc that turns during progress and glides shut on completion; it stays mounted across that
 * change, which is why the gap closes smoothly.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import Animated, { css, useAnimatedProps } from 'react-native-reanimated';
import Svg, { Circle, Path } from 'react-native-svg';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { useGliding } from '@/ui/useGliding';
import { useReducedMotion } from '@/ui/useReducedMotion';

const AnimatedCircle = Animated.createAnimatedComponent(Circle);

const SLATE = '#353A44';
const MISSING_WHILE_UNFINISHED = 0.72;

function Ring({ complete, size }: { complete: boolean; size: number }) {
  const stroke = useTheme().mode === 'dark' ? '#FFFFFF' : SLATE;
  // With reduced motion the arc stays open but stands still.
  const turns = !useReducedMotion() && !complete;
  const closed = useGliding(complete ? 1 : 0, { duration: 250 });
  // The stroke is 2 wide, so the open ring's radius is size / 2 − 1. At size 45 its length is π ×
  // 43 ≈ 135.
  const circumference = Math.PI * (size - 2);
  // At size 45 the open ring hides 72% of its length, about 97 of 135. As it closes, the offset
  // falls to 0 and the radius shrinks from 21.5 to 20; the dash is then longer than the circle and
  // still covers it.
  const arc = useAnimatedProps(() => ({
    r: size / 2 - 1 - 1.5 * closed.get(),
    strokeDashoffset: circumference * MISSING_WHILE_UNFINISHED * (1 - closed.get()),
  }));
  return (
    <Animated.View style={[layout.decoration, turns && styles.turning]}>
      <Svg width={size} height={size}>
        <AnimatedCircle
          animatedProps={arc}
          cx={size / 2}
          cy={size / 2}
          fill="none"
          stroke={stroke}
          strokeWidth={2}
          strokeLinecap="round"
          strokeDasharray={[circumference, circumference]}
        />
      </Svg>
    </Animated.View>
  );
}

const CHECK = (
  <Svg width={14} height={10}>
    <Path
      d="M1 5l4 4 8-8"
      fill="none"
      stroke="#FFFFFF"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </Svg>
);

interface StepBadgeProps {
  complete: boolean;
  inProgress: boolean;
  size?: number;
  /** The icon, until a check mark takes its place. */
  children: ReactNode;
}

export function StepBadge({ complete, inProgress, size = 45, children }: StepBadgeProps) {
  const completeFill = useTheme().mode === 'dark' ? 'rgba(255,255,255,0.1)' : SLATE;
  // Keeps 2 between the disc and the ring in both states. At size 45 the disc's radius is 18.5
  // inside an open ring whose inner edge is at 20.5, then 17 inside a closed one at 19.
  const disc = size - (complete ? 11 : 8);
  return (
    <View aria-hidden style={[layout.centered, { width: size, height: size }]}>
      <GlassSurface
        width={disc}
        height={disc}
        borderRadius={disc / 2}
        fitGradientToEllipse
        backgroundColor={complete ? completeFill : 'rgba(255,255,255,0.5)'}
      >
        <View style={[layout.fill, layout.centered]}>{complete ? CHECK : children}</View>
      </GlassSurface>
      {(complete || inProgress) && <Ring complete={complete} size={size} />}
    </View>
  );
}

/**
 * Only the end of the turn is named, as it starts from the unrotated view. Linear timing lets one
 * round run into the next without a hitch.
 */
const styles = css.create({
  turning: {
    animationName: css.keyframes({ to: { transform: [{ rotate: '360deg' }] } }),
    animationDuration: 1200,
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  },
});
