import type { ThemeMode } from '@/ui/theme/colors';

type ByMode = Record<ThemeMode, string>;

export const VIP_COLOR: ByMode = { light: '#9F8250', dark: '#F3C400' };
export const NEUTRAL_TILE: ByMode = { light: '#CFD2DB', dark: '#333333' };
/** Under the rows, chips and buttons of a drawer. */
export const TRANSLUCENT_GROUND: ByMode = { light: 'rgba(255,255,255,0.5)', dark: 'rgba(255,255,255,0.06)' };
