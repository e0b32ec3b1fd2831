import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { Caption, type SectionProps, sectionStyles, useIsNarrow } from './sectionParts';

const FORMATS = [
  { value: '24h', label: '24-hour format', sample: '13:00' },
  { value: '12h', label: '12-hour format', sample: '1:00 PM' },
] as const;

export function TimeFormatSection({ settings, editor, disabled }: SectionProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const flexDirection = useIsNarrow() ? 'column' : 'row';
  return (
    <SettingsSection title="Time format" description="Choose how delivery and pickup times are displayed.">
      <View role="radiogroup" aria-label="Time format" style={[styles.cards, { flexDirection }]}>
        {FORMATS.map(({ value, label, sample }) => {
          const isChosen = value === settings.time_format;
          return (
            <Touchable
              key={value}
              role="radio"
              aria-label={label}
              aria-checked={isChosen}
              disabled={disabled}
              onPress={() => editor.edit({ time_format: value })}
              style={[
                sectionStyles.spread,
                styles.card,
                flexDirection === 'row' && styles.half,
                isChosen && styles.chosen,
              ]}
            >
              <Caption title={label} note={sample} />
              {isChosen && <CheckCircleIcon size={22} weight="fill" color={colors.primaryUI} />}
            </Touchable>
          );
        })}
      </View>
    </SettingsSection>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  cards: { gap: 16 },
  card: { padding: 16, borderRadius: 12, borderWidth: 1, borderColor: colors.tabHeaderBorder },
  half: { flex: 1 },
  chosen: { backgroundColor: colors.inputBackground },
}));
