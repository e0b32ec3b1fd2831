import { PixelRatio, processColor } from 'react-native';
import type { ThemeMode } from '../theme/colors';

const PIXEL = 1 / PixelRatio.get();

const WHITE_CONTROL = {
  borderColor: 'transparent',
  boxShadow: `0px -${PIXEL}px 0px rgba(255, 255, 255, 1), 0px 0px 0px ${PIXEL}px rgba(0, 0, 0, 0.05)`,
};

const LIFTED = { transform: [{ translateY: -1 }] };

function isWhiteControl(mode: ThemeMode, color: string): boolean {
  if (mode !== 'light') return false;
  const argb = processColor(color);
  return typeof argb === 'number' && (argb & 0xffffff) === 0xffffff && argb >>> 24 > 0;
}

/** The lifted look of a white or translucent-white control in light mode; nothing for any other. */
export function lightWhiteControlStyle(mode: ThemeMode, color: string) {
  return isWhiteControl(mode, color) ? WHITE_CONTROL : undefined;
}

/** The highlight above a white control moves its optical centre up, and its label follows. */
export function lightWhiteControlTextStyle(mode: ThemeMode, color: string) {
  return isWhiteControl(mode, color) ? LIFTED : undefined;
}
