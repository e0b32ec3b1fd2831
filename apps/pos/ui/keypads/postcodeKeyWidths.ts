import { KEY_GAP, KEY_WIDTH, type PostcodeKey } from './keypadKey';

const TOP_ROW_KEYS = 11;

/** The width of a digit key: eleven of them fill the group. */
export function unitKeyWidth(groupWidth: number): number {
  return Math.min(KEY_WIDTH, Math.max(1, (groupWidth - (TOP_ROW_KEYS - 1) * KEY_GAP) / TOP_ROW_KEYS));
}

/** Every letter row is as wide as ten digit keys; the space bar takes a share and a half. */
export function letterKeyWidths(keys: readonly PostcodeKey[], unit: number): number[] {
  const shares = keys.map((key) => (key === 'space' ? 1.5 : 1));
  const free = 10 * unit + 9 * KEY_GAP - (keys.length - 1) * KEY_GAP;
  const total = shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share) => (share * free) / total);
}
