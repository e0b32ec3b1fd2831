import Svg, { Path } from 'react-native-svg';
import { useTheme } from './theme/useTheme';
import { wordmark } from './wordmark';

export function KorvelLogo({ width = 114, height = 19 }: { width?: number; height?: number }) {
  const { colors } = useTheme();
  return (
    <Svg width={width} height={height} viewBox="0 0 114 19" role="img" accessibilityLabel="Korvel">
      <Path d={Object.values(wordmark).join('')} fill={colors.logoColor} fillRule="evenodd" />
    </Svg>
  );
}
