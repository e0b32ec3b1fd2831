import { PixelRatio } from 'react-native';

/** Beyond this, a small tablet has no room for a price beside its dish. */
export const LARGEST_TEXT_SCALE = 1.3;

/** How much larger the system's font size makes text, for room that is given in points. */
export const textScale = () => Math.min(PixelRatio.getFontScale(), LARGEST_TEXT_SCALE);
