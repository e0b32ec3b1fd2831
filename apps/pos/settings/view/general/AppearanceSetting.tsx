/*
 * Offers light and dark mode as two radio buttons and saves the choice through the theme. The
 * state comes from useTheme, and this component keeps none of its own. A press passes the option's
 * value to setPreference, and a success notice follows only if that reports success. Both options
 * are disabled while a save is under way, and its error appears below them.
 */
import { CircleHalfIcon } from 'phosphor-react-native/src/icons/CircleHalf';
import { SunIcon } from 'phosphor-react-native/src/icons/Sun';
import { useWindowDimensions, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { lightWhiteControlStyle, lightWhiteControlTextStyle } from '@/ui/buttons/whiteControl';
import { ErrorText } from '@/ui/notices/ErrorText';
import { showNotices } from '@/ui/notices/showNotices';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

const SIDE_BY_SIDE_FROM = 600;

/**
 * The const assertion keeps each value a literal type, and choose takes its parameter type from
 * this list.
 */
const OPTIONS = [
  {
    value: 'light',
    label: 'Light mode',
    description: 'Optimal for stations in a daytime setting where visibility is key.',
    Icon: SunIcon,
  },
  {
    value: 'dark',
    label: 'Dark mode',
    description: 'Comfortable for stations in low-light settings and evening service.',
    Icon: CircleHalfIcon,
  },
] as const;

export function AppearanceSetting() {
  const styles = useStyles();
  // The mode decides which option is marked, the preference which one counts as chosen already.
  // Where the two differ, a press on the marked option still saves it.
  const { colors, mode, preference, setPreference, savingPreference, preferenceError } = useTheme();
  // Follows the window as it is resized or turned: at 600 the options share a row, at 599 they are
  // stacked.
  const isSideBySide = useWindowDimensions().width >= SIDE_BY_SIDE_FROM;

  async function choose({ value, label }: (typeof OPTIONS)[number]) {
    // A press on the current preference ends before anything is saved. An unsuccessful save ends
    // here as well, without a notice.
    if (value === preference || !(await setPreference(value))) return;
    showNotices([{ kind: 'success', title: 'Appearance saved', message: label }]);
  }

  return (
    <SettingsSection title="Appearance" description="Korvel is available in dark or light mode.">
      <View
        role="radiogroup"
        aria-label="Appearance"
        style={[styles.options, isSideBySide && styles.sideBySide]}
      >
        {OPTIONS.map((option) => (
          <Touchable
            key={option.value}
            role="radio"
            aria-label={`${option.label} appearance`}
            aria-checked={option.value === mode}
            disabled={savingPreference}
            onPress={() => choose(option)}
            style={[styles.option, isSideBySide && styles.half, option.value === mode && styles.selected]}
          >
            <option.Icon size={24} color={colors.iconColor} />
            <Text size={16} weight="medium" style={option.value === mode && styles.lifted}>
              {option.label}
            </Text>
            <SmallText lineHeight={20}>{option.description}</SmallText>
          </Touchable>
        ))}
      </View>
      <ErrorText size={15} message={preferenceError} />
    </SettingsSection>
  );
}

/**
 * An unselected option has a transparent border instead of none, so that its content does not
 * shift when it is selected. The shared white control style is spread last in the selected style,
 * so its values win over the background and border set before it.
 */
const useStyles = themedStyles(({ colors, mode }) => ({
  options: { gap: 12 },
  sideBySide: { flexDirection: 'row' },
  option: { gap: 8, padding: 18, borderRadius: 12, borderWidth: 1, borderColor: 'transparent' },
  half: { flex: 1, maxWidth: 300 },
  selected: {
    backgroundColor: colors.inputBackground,
    borderColor: colors.inputBorder,
    ...lightWhiteControlStyle(mode, colors.inputBackground),
  },
  lifted: { ...lightWhiteControlTextStyle(mode, colors.inputBackground) },
}));
