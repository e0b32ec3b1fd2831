const BRIGHT_ABOVE = 165;

/** Whether a six-digit hex colour wants dark text, by its YIQ luma. Anything unreadable counts as dark. */
export function isBrightColor(color: string | null | undefined): boolean {
  const digits = /^#?([0-9a-f]{6})$/i.exec(color ?? '')?.[1];
  if (!digits) return false;
  const channel = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16);
  return (299 * channel(0) + 587 * channel(2) + 114 * channel(4)) / 1000 > BRIGHT_ABOVE;
}
