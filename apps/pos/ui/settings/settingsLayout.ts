/*
 * Holds the measures of a settings section for both its row and its stacked form.
 */
import { StyleSheet } from 'react-native';
import { fonts } from '../theme/fonts';

/** A window narrower than this shows a section's description above its controls. */
export const SETTINGS_STACK_BELOW = 768;

/**
 * The stacked styles must be applied after the base ones: `fullWidth` has to lift the 26% width
 * and the 320 limit. In a row of 1,000 the columns take 260 and 580, leaving 160 between.
 */
export const settingsLayout = StyleSheet.create({
  section: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    justifyContent: 'space-between',
    gap: 64,
    paddingVertical: 32,
  },
  stackedSection: { flexDirection: 'column', gap: 24 },
  description: { width: '26%', maxWidth: 320, paddingTop: 10 },
  controls: { width: '58%', alignSelf: 'stretch' },
  fullWidth: { width: '100%', maxWidth: '100%' },
  sectionTitle: { fontFamily: fonts.semibold, fontSize: 17 },
  descriptionText: { fontFamily: fonts.regular, fontSize: 15, lineHeight: 22, marginTop: 6 },
});
