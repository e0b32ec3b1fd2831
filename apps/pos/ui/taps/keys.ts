import type { TouchedView } from '@/platform/TouchGate';
import { depthWithin, type Spot } from './repeatRule';

/** The keys on the screen, with what each one types. */
const keys = new Map<TouchedView, () => void>();

/** As a `ref` on a key: it counts although another finger is down, as when staff type with two thumbs. */
export function typesWith(press: (() => void) | false) {
  let key: TouchedView | null = null;
  return (view: object | null) => {
    if (key) keys.delete(key);
    key = view as TouchedView | null;
    if (key && press) keys.set(key, press);
  };
}

function isInside(view: TouchedView, outer: TouchedView): boolean {
  return view === outer || (view.parentNode !== null && isInside(view.parentNode, outer));
}

/**
 * Whether the keypad has a key there, which is then pressed. It is found by its place, since Android reports every
 * finger on the view that the first one touched.
 */
export function pressKeyAt(keypad: TouchedView, spot: Spot): boolean {
  for (const [key, press] of keys) {
    if (depthWithin(key.getBoundingClientRect(), spot) < 0 || !isInside(key, keypad)) continue;
    press();
    return true;
  }
  return false;
}
