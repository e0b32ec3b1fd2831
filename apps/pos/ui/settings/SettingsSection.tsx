/*
 * Draws a titled settings section with its description beside its controls, or above them in a
 * narrow window, and a line beneath. Sizes come from `settingsLayout`; the theme supplies the
 * line's colour unless the caller gives one.
 */
import type { ReactNode } from 'react';
import { type StyleProp, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';
import { SETTINGS_STACK_BELOW, settingsLayout } from './settingsLayout';

interface SettingsSectionProps {
  title: string;
  description: ReactNode;
  /** The section's controls. */
  children: ReactNode;
  dividerColor?: string;
  /**
   * Applied last, so it can override the width of the controls, stacked or not.
   */
  controlsStyle?: StyleProp<ViewStyle>;
}

export function SettingsSection({
  title,
  description,
  children,
  dividerColor,
  controlsStyle,
}: SettingsSectionProps) {
  const { colors } = useTheme();
  // The hook draws the section again when the window is resized: at 767 it stacks, at 768 it stays
  // in a row.
  const stacked = useWindowDimensions().width < SETTINGS_STACK_BELOW;
  const divider = { borderBottomWidth: 1, borderBottomColor: dividerColor ?? colors.tabHeaderBorder };
  return (
    <View style={[settingsLayout.section, stacked && settingsLayout.stackedSection, divider]}>
      <View style={[settingsLayout.description, stacked && settingsLayout.fullWidth]}>
        <Text role="heading" style={settingsLayout.sectionTitle}>
          {title}
        </Text>
        {description ? (
          <Text color="secondaryText" style={settingsLayout.descriptionText}>
            {description}
          </Text>
        ) : null}
      </View>
      <View style={[settingsLayout.controls, stacked && settingsLayout.fullWidth, controlsStyle]}>
        {children}
      </View>
    </View>
  );
}
