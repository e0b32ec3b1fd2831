import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type FocusEvent, type HostInstance, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { clamp } from '@/lib/clamp';
import { useKeyboardHeight } from './keyboardHeight';
import { LiftContext } from './liftContext';

const GAP = 16;
const SLIDE = { duration: 200 };
/** By then a panel that makes room for the keyboard by itself has done so. */
const SETTLED_MS = 350;

/** React carries a modal window's focus events on to the window that opened it, which must stay put. */
const followed = new WeakSet<object>();

/**
 * Slides a window's content up as far as its focused text field needs to clear the keyboard. A window that is
 * drawn edge to edge is neither resized nor panned by Android.
 */
export function KeyboardLift({ children }: { children: ReactNode }) {
  const content = useRef<View>(null);
  const [field, setField] = useState<HostInstance | null>(null);
  const keyboardHeight = useKeyboardHeight();
  const [lift, setLift] = useState(0);
  const lifted = useAnimatedStyle(() => ({ transform: [{ translateY: withTiming(-lift, SLIDE) }] }));

  useEffect(() => {
    if (!field || keyboardHeight === 0) return setLift(0);
    // Measured from the content's own edge, so that the lift so far does not count.
    const fit = () =>
      content.current?.measureInWindow((_x, top, _width, height) =>
        field.measureInWindow((_fieldX, fieldTop, _fieldWidth, fieldHeight) => {
          const roomBelow = top + height - (fieldTop + fieldHeight);
          setLift(clamp(Math.round(keyboardHeight + GAP - roomBelow), 0, keyboardHeight));
        }),
      );
    fit();
    const timer = setTimeout(fit, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [field, keyboardHeight]);

  function follow({ nativeEvent, target }: FocusEvent) {
    if (!followed.has(nativeEvent)) setField(target as HostInstance);
    followed.add(nativeEvent);
  }

  return (
    <Animated.View style={[styles.fill, lifted]}>
      <View
        ref={content}
        collapsable={false}
        onFocus={follow}
        onBlur={() => setField(null)}
        style={styles.fill}
      >
        <LiftContext value={lift}>{children}</LiftContext>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
