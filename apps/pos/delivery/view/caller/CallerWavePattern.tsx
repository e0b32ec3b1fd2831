/*
 * Draws concentric dotted rings and, when motion is wanted, runs a wave of opacity through them.
 * One shared `phase` goes from 0 to 1 over and over, and each ring works out its own opacity from
 * it on the UI thread, without a React render per frame. The still variant draws the same rings
 * with their fixed opacities. Nothing is drawn until the parent's size has been measured.
 */
import { memo, useEffect } from 'react';
import { View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  type SharedValue,
  useAnimatedProps,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';
import Svg, { Circle, G } from 'react-native-svg';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { layout } from '@/ui/layout';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { CALLER_RINGS, type Ring, ringOpacity } from '../../model/callerRings';

/**
 * In units of the 354 by 98 view box, where 177 is half the width. The rings and the rotation
 * share this point, so the quarter turn moves the start of the dashes from three o'clock to the
 * top without shifting the rings.
 */
const CENTRE = { cx: 177, cy: 48.6055 };
/**
 * Linear, so the speed does not dip where one pass ends and the next begins.
 */
const WAVE = { duration: 1250, easing: Easing.linear };

const AnimatedCircle = Animated.createAnimatedComponent(Circle);

function PulsingRing({ ring, phase }: { ring: Ring; phase: SharedValue<number> }) {
  const pulse = useAnimatedProps(() => ({ strokeOpacity: ringOpacity(ring, phase.get()) }));
  return <AnimatedCircle {...CENTRE} r={ring.radius} animatedProps={pulse} />;
}

function PulsingRings() {
  const phase = useSharedValue(0);
  useEffect(() => {
    // Restarts the wave in the foreground and stops it otherwise. The phase goes back to 0 first
    // because a repeat returns to the value it started from: begun at 0.6, each pass would cover
    // only 0.6 to 1. The count of -1 repeats without end.
    function follow(isActive: boolean) {
      cancelAnimation(phase);
      if (!isActive) return;
      phase.set(0);
      phase.set(withRepeat(withTiming(1, WAVE), -1));
    }
    follow(isAppActive());
    const stopFollowing = onAppStateChange(follow);
    // The repeat has no end of its own, so it must be cancelled here as well as unsubscribed.
    return () => {
      stopFollowing();
      cancelAnimation(phase);
    };
  }, [phase]);
  return CALLER_RINGS.map((ring) => <PulsingRing key={ring.id} ring={ring} phase={phase} />);
}

function StillRings() {
  return CALLER_RINGS.map(({ id, radius, opacity }) => (
    <Circle key={id} {...CENTRE} r={radius} strokeOpacity={opacity} />
  ));
}

/** Dotted rings that fill their parent, with a wave running outwards while `active`. */
export const CallerWavePattern = memo(function CallerWavePattern({
  color = '#07E585',
  active = true,
}: {
  color?: string;
  active?: boolean;
}) {
  const [size, onLayout] = useMeasuredSize();
  const isVisible = useScreenVisible();
  // `useReducedMotion` stands first so that short-circuiting cannot skip the hook on some renders.
  const isStill = useReducedMotion() || !active || !isVisible;
  return (
    <View aria-hidden onLayout={onLayout} style={layout.decoration}>
      {size.width > 0 && size.height > 0 && (
        <Svg {...size} viewBox="0 0 354 98" preserveAspectRatio="none">
          <G
            fill="none"
            stroke={color}
            strokeDasharray="1 3 1 3"
            strokeLinecap="round"
            transform={`rotate(-90 ${CENTRE.cx} ${CENTRE.cy})`}
          >
            {isStill ? <StillRings /> : <PulsingRings />}
          </G>
        </Svg>
      )}
    </View>
  );
});
