/*
 * Gives the floor drawing its colours in each theme mode. Text, accent and radius handle come from
 * the app theme, and so does the light background; the other values are fixed here. A caller picks
 * a palette by mode and may pass it through the function below to recolour the seats.
 */
import { colors, type ThemeMode } from '@/ui/theme/colors';

export interface FloorPalette {
  background: string;
  gridInk: string;
  table: string;
  border: string;
  seat: string;
  seatBorder: string;
  text: string;
  shape: string;
  shapeBorder: string;
  connector: string;
  /** The selection's halo, contour, chairs and handles. */
  accent: string;
  haloOpacity: number;
  radiusHandle: string;
}

const fromTheme = (mode: ThemeMode) => ({
  text: colors[mode].primaryText,
  accent: colors[mode].primaryUI,
  radiusHandle: colors[mode].iconColor,
});

export const floorPalettes: Record<ThemeMode, FloorPalette> = {
  light: {
    ...fromTheme('light'),
    background: colors.light.background,
    gridInk: '#9CA3AF99',
    table: '#F4F5F8',
    border: '#C6C8D2',
    seat: '#C6C8D2',
    seatBorder: '#B8BAC3',
    shape: '#CDCED9',
    shapeBorder: '#BFC0CA',
    connector: 'rgba(0,0,0,0.2)',
    haloOpacity: 0.5,
  },
  dark: {
    ...fromTheme('dark'),
    background: '#000000',
    gridInk: '#66708555',
    table: '#2B2B2B',
    border: '#404040',
    seat: '#2B2B2B',
    seatBorder: '#404040',
    shape: '#1A1A1A',
    shapeBorder: '#2A2A2A',
    connector: 'rgba(255,255,255,0.2)',
    haloOpacity: 1,
  },
};

/**
 * Works on a copy, so the shared palette for the mode keeps its own seat colours.
 */
export function withAccentChairs(palette: FloorPalette): FloorPalette {
  return { ...palette, seat: palette.accent, seatBorder: 'rgba(255,255,255,0.1)' };
}
