import type { GestureTouchEvent } from 'react-native-gesture-handler';

/**
 * The point between a pinch's fingers, within the view, and how far apart they are; null with fewer than two. The
 * recogniser's own focal point is relative to the view on Android but to the page in a browser.
 */
export function twoFingers({ allTouches: [first, second] }: GestureTouchEvent) {
  'worklet';
  if (!first || !second) return null;
  return {
    middle: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 },
    spread: Math.max(1, Math.hypot(second.x - first.x, second.y - first.y)),
  };
}
