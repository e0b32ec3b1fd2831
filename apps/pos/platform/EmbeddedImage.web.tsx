/*
 * Leaves any image type, SVG included, to the browser.
 */
import type { EmbeddedImageProps } from './EmbeddedImage';

export function EmbeddedImage({ dataUrl, height }: EmbeddedImageProps) {
  return <img alt="" src={dataUrl} style={{ width: '100%', height, objectFit: 'contain' }} />;
}
