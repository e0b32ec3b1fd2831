import { withAlpha } from '../theme/withAlpha';

export const GLASS_BORDER_LOCATIONS = [0, 0.2869, 0.7246, 0.9041];

/** Keeps a direction of no length from dividing by zero. */
const MIN_REACH = 0.000001;

/**
 * The ends of a gradient through the centre of a box, as fractions of the box. The angle is the one seen on
 * screen (0 runs left to right, 90 bottom to top) whatever the box's proportions.
 */
export function pointsForAngle(angle: number, width: number, height: number, fitToEllipse = false) {
  'worklet';
  const radians = (angle * Math.PI) / 180;
  const dx = Math.cos(radians) / Math.max(width, 1);
  const dy = -Math.sin(radians) / Math.max(height, 1);
  const reach = fitToEllipse ? Math.hypot(dx, dy) : Math.max(Math.abs(dx), Math.abs(dy));
  const scale = 0.5 / Math.max(reach, MIN_REACH);
  return {
    start: { x: 0.5 - dx * scale, y: 0.5 - dy * scale },
    end: { x: 0.5 + dx * scale, y: 0.5 + dy * scale },
  };
}

/** A rim that is brightest at two opposite ends. */
export function glassBorderColors(highlight: string, lightMode: boolean, effect: number): string[] {
  'worklet';
  const strength = Math.min(1, Math.max(0, effect));
  const bright = withAlpha(highlight, strength);
  const faint = withAlpha(highlight, lightMode ? 0 : strength * 0.25);
  return [bright, faint, faint, bright];
}

const RGBA = /^rgba\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*\)$/i;

/** A vector gradient ignores the alpha of a stop's colour and wants it separately. */
export function splitColor(color: string): { color: string; opacity: number } {
  const [, red, green, blue, alpha] = RGBA.exec(color) ?? [];
  return alpha ? { color: `rgb(${red}, ${green}, ${blue})`, opacity: Number(alpha) } : { color, opacity: 1 };
}
