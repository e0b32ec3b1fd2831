/** A shadow that draws a solid ring outside a control's outline. */
export function ring(width: number, color: string): string {
  'worklet';
  // Fixed notation: an animation passes through widths that would print with an exponent.
  return `0px 0px 0px ${Number(width.toFixed(5))}px ${color}`;
}
