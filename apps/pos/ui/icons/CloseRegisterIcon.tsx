import Svg, { Circle, Path } from 'react-native-svg';

const STROKE_WIDTH = 1.08909;
const HATCHING = [
  'M10.502 4.27832H2.72273',
  'M10.502 7.39062H1.16688',
  'M10.502 10.502H0.777922',
  'M10.502 13.6133H1.16688',
  'M10.502 16.7256H2.72273',
].join('');

/** A circle whose left half is hatched. */
export function CloseRegisterIcon({ color }: { color?: string }) {
  return (
    <Svg width={21} height={21} viewBox="0 0 21 21" fill="none">
      <Circle cx={10.502} cy={10.502} r={9.95741} stroke={color} strokeWidth={STROKE_WIDTH} />
      <Path d={HATCHING} stroke={color} strokeWidth={STROKE_WIDTH} strokeLinecap="round" />
    </Svg>
  );
}
