/*
 * Draws the moving background behind the chosen segment. React passes in a frame, an effect copies
 * it into shared values, and an animated style reads those, so a slide runs without drawing the
 * component again.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { GlassSurface } from '../glass/GlassSurface';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { FAINT_GLASS } from './faintGlass';

export interface SegmentFrame {
  x: number;
  width: number;
}

interface PillHighlightProps {
  /** While this has no width the highlight stays where it is. */
  frame: SegmentFrame;
  top: number;
  height: number;
}

const SLIDE = { duration: 180 };

/** Jumps to its first frame and slides to every later one. */
export function PillHighlight({ frame, top, height }: PillHighlightProps) {
  const { mode } = useTheme();
  const x = useSharedValue(0);
  const width = useSharedValue(0);
  // A ref, because noting the first placement must not cause another draw.
  const placed = useRef(false);
  const borderRadius = height / 2;

  useEffect(() => {
    // Returning before `placed` is set keeps the first measured frame a jump, even after several
    // unmeasured ones.
    if (frame.width === 0) return;
    // A first frame of x 3 and width 80 is set at once; a next one of x 83 and width 64 is reached
    // in 180 ms.
    x.value = placed.current ? withTiming(frame.x, SLIDE) : frame.x;
    width.value = placed.current ? withTiming(frame.width, SLIDE) : frame.width;
    placed.current = true;
  }, [frame.x, frame.width, x, width]);

  // The view is pinned to the left edge of its container, so `x` has to include any inset.
  const position = useAnimatedStyle(() => ({ width: width.value, transform: [{ translateX: x.value }] }));

  return (
    <Animated.View style={[styles.highlight, { top, height, borderRadius }, position]}>
      {mode === 'dark' ? (
        <GlassSurface
          {...FAINT_GLASS}
          backgroundColor="rgba(255,255,255,0.2)"
          animatedWidth={width}
          height={height}
          borderRadius={borderRadius}
        />
      ) : (
        <View style={[layout.fill, styles.frosted, { borderRadius }]} />
      )}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  highlight: { position: 'absolute', left: 0, overflow: 'hidden', pointerEvents: 'none' },
  frosted: { backgroundColor: 'rgba(255,255,255,0.5)', borderWidth: 1, borderColor: 'rgba(0,0,0,0.1)' },
});
