import { BackHandler } from 'react-native';
import { KeyboardEvents } from 'react-native-keyboard-controller';
import type { Unsubscribe } from '@/lib/listeners';

const HASTE_MS = 500;

let handledAt = -Infinity;
let keyboardLeftAt = -Infinity;

/** From the app's start, since this file is only read when the first handler is added. */
export function followKeyboard(): Unsubscribe {
  const subscription = KeyboardEvents.addListener('keyboardWillHide', () => {
    keyboardLeftAt = performance.now();
  });
  return () => subscription.remove();
}

/** Android hides the keyboard by a press that nobody here hears of. A hasty one after it does not close the form, too. */
export const repeatsKeyboardPress = (): boolean => performance.now() - keyboardLeftAt < HASTE_MS;

// It comes before every other handler, and so is asked last: a hasty press after one that closed something does not leave the app.
BackHandler.addEventListener('hardwareBackPress', () => {
  const isHasty = performance.now() - handledAt < HASTE_MS;
  if (isHasty) noteBackPress();
  return isHasty;
});

/** Notes that a press has had something to close. */
export function noteBackPress(): void {
  handledAt = performance.now();
}

/** The newest handler is asked first; answering true keeps the press from the older ones. */
export function onBackPress(handler: () => boolean): Unsubscribe {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
    const isHandled = repeatsKeyboardPress() || handler();
    if (isHandled) noteBackPress();
    return isHandled;
  });
  return () => subscription.remove();
}
