import Svg, { Circle, Path } from 'react-native-svg';

// Arcs of 36° at a radius of 10.15 around the table's centre: above, right of, below and left of it.
const CHAIR_BACKS = [
  'M8.646 2.134A10.15 10.15 0 0 1 14.92 2.134',
  'M21.436 8.65A10.15 10.15 0 0 1 21.436 14.924',
  'M14.92 21.44A10.15 10.15 0 0 1 8.646 21.44',
  'M2.13 14.924A10.15 10.15 0 0 1 2.13 8.65',
].join('');

/** A round table with four chairs, seen from above. */
export function RestaurantIcon({ color = 'currentColor', size = 24 }: { color?: string; size?: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Circle cx={11.783} cy={11.787} r={6.273} stroke={color} strokeWidth={1.5} />
      <Path d={CHAIR_BACKS} stroke={color} strokeWidth={1.7} strokeLinecap="round" />
    </Svg>
  );
}
