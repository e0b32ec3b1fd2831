/*
 * Hands the SVG to the ordinary image view, since browsers draw SVG as an image.
 */
import { Image } from 'react-native';
import type { SvgImageProps } from './SvgImage';

export function SvgImage({ source, width, height }: SvgImageProps) {
  return <Image source={source} style={{ width, height }} />;
}
