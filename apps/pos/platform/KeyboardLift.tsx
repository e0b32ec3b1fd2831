import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type FocusEvent, type HostInstance, StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { clamp } from '@/lib/clamp';
import { useKeyboardHeight } from './keyboardHeight';
import { formOf, LiftContext } from './liftContext';

const GAP = 16;
const SLIDE = { duration: 200 };
/** By then a panel that makes room for the keyboard by itself has done so. */
const SETTLED_MS = 350;

interface Focus {
  field: HostInstance;
  /** The field itself where it stands alone. */
  form: HostInstance;
}

/** React carries a modal window's focus events on to the window that opened it, which must stay put. */
const followed = new WeakSet<object>();

const measure = (view: HostInstance | null, tell: (top: number, bottom: number) => void) =>
  view?.measureInWindow((_x, top, _width, height) => tell(top, top + height));

/**
 * Slides a window's content up as far as its focused text field needs to clear the keyboard, and further for the rest
 * of its form while the field stays on view. A window that is drawn edge to edge is neither resized nor panned by
 * Android.
 */
export function KeyboardLift({ children }: { children: ReactNode }) {
  const content = useRef<View>(null);
  const [focus, setFocus] = useState<Focus | null>(null);
  const keyboardHeight = useKeyboardHeight();
  const [lift, setLift] = useState(0);
  const lifted = useAnimatedStyle(() => ({ transform: [{ translateY: withTiming(-lift, SLIDE) }] }));

  useEffect(() => {
    if (!focus || keyboardHeight === 0) return setLift(0);
    // Measured from the content's own edges, so that the lift so far does not count.
    const fit = () =>
      measure(content.current, (top, bottom) =>
        measure(focus.field, (fieldTop, fieldBottom) =>
          measure(focus.form, (_formTop, formBottom) => {
            const keyboardTop = bottom - keyboardHeight - GAP;
            const forForm = Math.min(formBottom - keyboardTop, fieldTop - top - GAP);
            const needed = Math.max(fieldBottom - keyboardTop, forForm);
            setLift(clamp(Math.round(needed), 0, keyboardHeight));
          }),
        ),
      );
    fit();
    const timer = setTimeout(fit, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [focus, keyboardHeight]);

  function follow(event: FocusEvent) {
    const field = event.target as HostInstance;
    if (!followed.has(event.nativeEvent)) setFocus({ field, form: formOf(event) ?? field });
    followed.add(event.nativeEvent);
  }

  return (
    <Animated.View style={[styles.fill, lifted]}>
      <View
        ref={content}
        collapsable={false}
        onFocus={follow}
        onBlur={() => setFocus(null)}
        style={styles.fill}
      >
        <LiftContext value={lift}>{children}</LiftContext>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
