import { BackHandler } from 'react-native';
import type { Unsubscribe } from '@/lib/listeners';

const HASTE_MS = 500;

let handledAt = -Infinity;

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
    const isHandled = handler();
    if (isHandled) noteBackPress();
    return isHandled;
  });
  return () => subscription.remove();
}
