import { Image } from 'react-native';
import { SvgCssUri } from 'react-native-svg/css';

export interface PictureProps {
  /** Its address, or the picture itself as a data URL. */
  uri: string;
  width: `${number}%`;
  height: number | `${number}%`;
  onError?(): void;
}

const IS_SVG = /^data:image\/svg|\.svg([?#].*)?$/i;

/** A picture of any type, fitted into its place. Android's own image view cannot draw SVG. */
export function Picture({ uri, width, height, onError }: PictureProps) {
  // Drawing programs keep the colours in a style sheet, which the plain `SvgUri` leaves out.
  if (IS_SVG.test(uri)) return <SvgCssUri uri={uri} width={width} height={height} onError={onError} />;
  return <Image source={{ uri }} resizeMode="contain" style={{ width, height }} onError={onError} />;
}
