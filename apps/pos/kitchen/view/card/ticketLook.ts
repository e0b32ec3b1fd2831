import { cubicBezier } from 'react-native-reanimated';
import type { ThemeColors, ThemeMode } from '@/ui/theme/colors';
import type { PrepStatus } from '../../model/prepStatus';
import type { TicketFace } from '../../model/ticketFace';

export const WORKING_YELLOW = '#FFCC00';

const EASE_IN_OUT_CUBIC = cubicBezier(0.65, 0, 0.35, 1);

/** How a card changes colour or place. */
export const ticketTransition = (reducedMotion: boolean) => ({
  transitionDuration: reducedMotion ? 0 : 300,
  transitionTimingFunction: EASE_IN_OUT_CUBIC,
});

export const BODY_COLORS: Record<ThemeMode, string> = {
  light: 'rgba(255,255,255,0.5)',
  dark: 'rgba(255,255,255,0.045)',
};

const IN_GRID = {
  radius: 13,
  padding: 12,
  icon: 18,
  title: 20,
  clock: 14,
  type: 16,
  item: 15,
  itemLine: 21,
  note: 14,
  noteLine: 19,
  indent: 10,
  footer: 46,
};

const IN_FOCUS: typeof IN_GRID = {
  radius: 20,
  padding: 18,
  icon: 24,
  title: 25,
  clock: 19,
  type: 21,
  item: 20,
  itemLine: 28,
  note: 18,
  noteLine: 28,
  indent: 13,
  footer: 61,
};

export const ticketSizes = (focused: boolean) => (focused ? IN_FOCUS : IN_GRID);

type Theme = { colors: ThemeColors; mode: ThemeMode };

export function headerColors(face: TicketFace, isDraft: boolean, { colors, mode }: Theme) {
  if (face.isQuickTab) return { background: 'transparent', ink: colors.primaryText };
  if (isDraft) {
    return {
      background: mode === 'dark' ? 'rgba(255,255,255,0.10)' : 'rgba(0,0,0,0.05)',
      ink: colors.primaryText,
    };
  }
  return face.inProgress
    ? { background: WORKING_YELLOW, ink: '#000000' }
    : { background: '#373737', ink: '#FFFFFF' };
}

export function prepColor(status: PrepStatus, { colors, mode }: Theme): string {
  if (status === 'pending') return colors.primaryText;
  if (status === 'working') return mode === 'dark' ? WORKING_YELLOW : '#805600';
  return mode === 'dark' ? '#1DAB48' : colors.positiveColor;
}

export const detailColor = ({ colors, mode }: Theme) =>
  mode === 'dark' ? 'rgba(255,255,255,0.7)' : colors.secondaryText;
