import { GlobeIcon } from 'phosphor-react-native/src/icons/Globe';
import { SvgImage } from '@/platform/SvgImage';
import { flags } from './flags';

interface CountryFlagProps {
  code?: string;
  width?: number;
  height?: number;
  fallbackColor?: string;
}

/** A national flag, or a globe for a country that has none here. */
export function CountryFlag({
  code = '',
  width = 24,
  height = 18,
  fallbackColor = '#6B7280',
}: CountryFlagProps) {
  const flag = flags[code.toUpperCase()];
  if (!flag) return <GlobeIcon size={height} color={fallbackColor} />;
  return <SvgImage source={flag} width={width} height={height} />;
}
