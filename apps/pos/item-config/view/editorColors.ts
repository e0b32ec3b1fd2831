/*
 * Gives the editor its own colours for each theme mode; both modes need the same keys, because
 * styles look them up through editorColors[mode].
 */
import { lightColors } from '@/ui/theme/colors';

export const editorColors = {
  light: {
    divider: lightColors.elevatedDivider,
    selection: 'rgba(0, 0, 0, 0.05)',
    pageSelection: lightColors.secondaryBackground,
    band: 'rgba(0, 0, 0, 0.07)',
    satisfied: '#358A26',
  },
  dark: {
    divider: 'rgba(255, 255, 255, 0.05)',
    selection: '#2A2B2E',
    pageSelection: 'rgba(255, 255, 255, 0.10)',
    band: 'rgba(255, 255, 255, 0.07)',
    satisfied: '#27B24C',
  },
};
