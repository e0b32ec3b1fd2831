/*
 * Draws a bundled SVG through the SVG library's local-asset component, at a fixed size in numbers,
 * not percentages.
 */
import type { ImageSourcePropType } from 'react-native';
import { LocalSvg } from 'react-native-svg/css';

export interface SvgImageProps {
  /** An imported `.svg` file. */
  source: ImageSourcePropType;
  width: number;
  height: number;
}

export function SvgImage({ source, width, height }: SvgImageProps) {
  return <LocalSvg asset={source} width={width} height={height} />;
}
