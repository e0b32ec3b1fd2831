import { Image } from 'react-native';
import { SvgUri } from 'react-native-svg';

export interface EmbeddedImageProps {
  dataUrl: string;
  height: number;
}

/** A picture of any type, fitted into its parent's width. Android's own image view cannot draw SVG. */
export function EmbeddedImage({ dataUrl, height }: EmbeddedImageProps) {
  if (dataUrl.startsWith('data:image/svg+xml')) return <SvgUri uri={dataUrl} width="100%" height={height} />;
  return <Image source={{ uri: dataUrl }} resizeMode="contain" style={{ height }} />;
}
