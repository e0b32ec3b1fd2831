import { type ReactNode, useRef } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withDelay, withTiming } from 'react-native-reanimated';
import { posSideDrawerEntranceEasing } from '../drawer/drawerMotion';

export const PANEL_RESIZE = { duration: 300, easing: posSideDrawerEntranceEasing };

interface ResizingViewProps {
  maxHeight: number;
  /** Grows from this height at first. Without it, it starts at the height of its content. */
  fromHeight?: number;
  /** Leaves time for content to fade out. */
  shrinkDelayMs?: number;
  children: ReactNode;
}

/** Glides to the height of its content whenever that changes. Content taller than `maxHeight` has to shrink. */
export function ResizingView({ maxHeight, fromHeight = 0, shrinkDelayMs = 0, children }: ResizingViewProps) {
  const height = useSharedValue(fromHeight);
  const target = useRef(fromHeight);
  const sized = useAnimatedStyle(() => ({ height: height.get() }));

  function follow({ nativeEvent }: LayoutChangeEvent) {
    const previous = target.current;
    const next = nativeEvent.layout.height;
    target.current = next;
    const delay = next < previous ? shrinkDelayMs : 0;
    height.set(previous === 0 ? next : withDelay(delay, withTiming(next, PANEL_RESIZE)));
  }

  return (
    <Animated.View style={[styles.frame, sized]}>
      {/* Out of the flow, so that the frame's passing heights do not squeeze it. */}
      <View onLayout={follow} style={[styles.content, { maxHeight }]}>
        {children}
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden' },
  content: { position: 'absolute', top: 0, right: 0, left: 0 },
});
