/*
 * Decides from a released drag whether a toast leaves, and in which direction. A fast flick counts
 * even over a short distance, and then its velocity sets the direction.
 */
import type { Point, Size } from '@/lib/geometry';

interface Release {
  translationX: number;
  translationY: number;
  velocityX: number;
  velocityY: number;
}

const DISMISS_DISTANCE = 48;
const DISMISS_SPEED = 700;

/** Where a released toast flies to, or null when it springs back. */
export function swipeFlight(release: Release, window: Size): Point | null {
  'worklet';
  const { translationX, translationY, velocityX, velocityY } = release;
  const flicked = Math.hypot(velocityX, velocityY) >= DISMISS_SPEED;
  if (!flicked && Math.hypot(translationX, translationY) < DISMISS_DISTANCE) return null;
  const across = flicked ? velocityX : translationX;
  const down = flicked ? velocityY : translationY;
  // Velocity (-900, 100) after moving (-20, 5) in a window 1,200 wide gives (-1200, 5).
  return Math.abs(across) >= Math.abs(down)
    ? { x: Math.sign(across) * window.width, y: translationY }
    : { x: translationX, y: Math.sign(down) * window.height };
}
