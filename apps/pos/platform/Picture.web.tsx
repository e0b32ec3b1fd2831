/*
 * Leaves SVG and bitmaps alike to one `img` element, fitted without distortion.
 */
import type { PictureProps } from './Picture';

export function Picture({ uri, width, height, onError }: PictureProps) {
  return <img alt="" src={uri} style={{ width, height, objectFit: 'contain' }} onError={onError} />;
}
