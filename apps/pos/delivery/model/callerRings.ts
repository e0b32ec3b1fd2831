const OUTER_RADIUS = 198;
const RADIUS_STEP = 90 / 17;
const STEPS = 24;

export interface Ring {
  id: number;
  radius: number;
  opacity: number;
  /** 0 for the innermost ring, 1 for the outermost. */
  reach: number;
}

const steps = Array.from({ length: STEPS }, (_, step) => step);

/** From the outside in. The outermost is drawn twice, which gives the pattern its edge. */
export const CALLER_RINGS: Ring[] = [0, ...steps].map((step, id) => ({
  id,
  radius: OUTER_RADIUS - step * RADIUS_STEP,
  opacity: Math.min(1, 0.05 * (STEPS - step)),
  reach: 1 - step / (STEPS - 1),
}));

/** A bright band travels outwards once as the phase goes from 0 to 1. */
export function ringOpacity({ opacity, reach }: Ring, phase: number): number {
  'worklet';
  const wave = 0.5 + 0.5 * Math.cos(2 * Math.PI * (phase - reach));
  return Math.min(1, 1.6 * opacity) * (0.02 + 0.98 * wave ** 0.75);
}
