/*
 * Turns keyboard events into an animated sheet height and decides when the sheet enters. The first
 * event with a height, or else a timeout, starts the slide; later events only resize the sheet.
 */
import { useEffect } from 'react';
import { useWindowDimensions } from 'react-native';
import { KeyboardEvents } from 'react-native-keyboard-controller';
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { settling } from '../motion';
import type { Slide } from '../useSlide';

/** With a hardware keyboard none ever appears. */
const KEYBOARD_WAIT_MS = 500;
const KEYBOARD_MOVE_MS = 250;
const KEYBOARD_GAP = 20;
const MIN_HEIGHT = 180;

/** Starts the sheet's entrance once the keyboard's height is known, and keeps the sheet just above it. */
export function useHeightAboveKeyboard(slide: Slide) {
  const windowHeight = useWindowDimensions().height;
  const covered = useSharedValue(0);

  useEffect(() => {
    function follow(height: number, duration: number) {
      // A keyboard of 300 covers 320 with the gap, so a window of 800 leaves a sheet of 480.
      const next = height > 0 ? height + KEYBOARD_GAP : 0;
      if (slide.hasEntered()) {
        // A reported duration of 0 falls back to 250 ms.
        covered.value = withTiming(next, settling(duration || KEYBOARD_MOVE_MS));
      } else if (height > 0) {
        // Set without animation before the entrance, so that the sheet drops in at its final
        // height.
        covered.value = next;
        slide.enter();
      }
    }
    const fallback = setTimeout(slide.enter, KEYBOARD_WAIT_MS);
    const listeners = [
      KeyboardEvents.addListener('keyboardWillShow', ({ height, duration }) => follow(height, duration)),
      KeyboardEvents.addListener('keyboardDidShow', ({ height, duration }) => follow(height, duration)),
      KeyboardEvents.addListener('keyboardWillHide', ({ duration }) => follow(0, duration)),
    ];
    return () => {
      clearTimeout(fallback);
      for (const listener of listeners) listener.remove();
    };
  }, [slide, covered]);

  // In a window of 400 the same keyboard would leave 80, so the minimum of 180 applies.
  return useAnimatedStyle(() => ({ height: Math.max(MIN_HEIGHT, windowHeight - covered.value) }));
}
