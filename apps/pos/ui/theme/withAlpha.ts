/** A three- or six-digit hex colour at the given opacity. Any other notation is returned as it is. */
export function withAlpha(color: string, alpha: number): string {
  'worklet';
  const digits = color.replace(/^#/, '');
  const hex = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  if (!/^[0-9a-f]{6}$/i.test(hex)) return color;
  const channels = [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  return `rgba(${channels.join(', ')}, ${Math.min(1, Math.max(0, alpha))})`;
}
