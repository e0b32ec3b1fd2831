/*
 * Measures the screen and the field and keeps the resulting box in state, null until the first
 * measurement. Layout, focus and keyboard events all end in `measure`, which passes both
 * rectangles and the last known keyboard top to `dropdownBox`.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { Keyboard, type View } from 'react-native';
import { type DropdownBox, dropdownBox, type WindowRect } from './model/dropdownBox';

const rectOf = (view: View) =>
  new Promise<WindowRect>((resolve) =>
    view.measureInWindow((x, y, width, height) => resolve({ x, y, width, height })),
  );

/** Keeps a dropdown beside its field and clear of the keyboard. Call `measure` when either view may have moved. */
export function useDropdownBox() {
  const screenRef = useRef<View>(null);
  const fieldRef = useRef<View>(null);
  // A ref and not state, so `measure` keeps one identity and still reads the latest value after
  // its await.
  const keyboardTop = useRef<number | null>(null);
  const [box, setBox] = useState<DropdownBox | null>(null);

  const measure = useCallback(() => {
    // Waits for the next frame so that pending layout can land. The views may be gone by then,
    // hence the check inside.
    requestAnimationFrame(async () => {
      if (!screenRef.current || !fieldRef.current) return;
      const [screen, field] = await Promise.all([rectOf(screenRef.current), rectOf(fieldRef.current)]);
      setBox(dropdownBox(screen, field, keyboardTop.current));
    });
  }, []);

  useEffect(() => {
    function keyboardMoved(top: number | null) {
      // Has to be stored before `measure`, which reads it from the ref.
      keyboardTop.current = top;
      measure();
    }
    const shown = Keyboard.addListener('keyboardDidShow', (event) =>
      keyboardMoved(event.endCoordinates.screenY),
    );
    const hidden = Keyboard.addListener('keyboardDidHide', () => keyboardMoved(null));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, [measure]);

  return { screenRef, fieldRef, box, measure };
}
