/**
 * The names must match those that `useAppFonts` loads the fonts under.
 */
export const fonts = {
  regular: 'Geist_400Regular',
  italic: 'Geist_400Regular_Italic',
  medium: 'Geist_500Medium',
  semibold: 'Geist_600SemiBold',
} as const;

export type FontWeight = keyof typeof fonts;
