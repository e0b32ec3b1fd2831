import { ArrowsClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowsClockwise';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

const HIGHLIGHTS = {
  dark: { backgroundColor: 'rgba(255, 255, 255, 0.1)' },
  light: { backgroundColor: '#FFFFFF', borderColors: ['#FFFFFF', '#FFFFFF', '#FFFFFF', '#FFFFFF'] },
};

interface OptionTrackProps<Value> {
  options: readonly { value: Value; label: string }[];
  selected: Value | null;
  onSelect(value: Value): void;
  describe?(label: string): string;
  /** Pressing the selected option again gives another result. */
  rerolls?: boolean;
  disabled?: boolean;
}

/** A bar of options, one of them highlighted. */
export function OptionTrack<Value>({
  options,
  selected,
  onSelect,
  describe,
  rerolls,
  disabled,
}: OptionTrackProps<Value>) {
  const styles = useStyles();
  const { colors, mode } = useTheme();
  return (
    <View style={styles.track}>
      {options.map(({ value, label }) => (
        <Touchable
          key={label}
          aria-label={describe?.(label) ?? label}
          aria-selected={value === selected}
          disabled={disabled}
          onPress={() => onSelect(value)}
          style={styles.option}
        >
          {value === selected && (
            <GlassSurface {...HIGHLIGHTS[mode]} glassEffect={0.15} angle={-45} style={layout.decoration} />
          )}
          {value === selected && rerolls && (
            <View>
              <ArrowsClockwiseIcon size={16} color={colors.iconColor} />
            </View>
          )}
          <Text
            weight="medium"
            color={value === selected ? 'primaryText' : 'secondaryText'}
            numberOfLines={1}
            style={layout.shrink}
          >
            {label}
          </Text>
        </Touchable>
      ))}
    </View>
  );
}

export function ArrangeSection({ title, children }: { title: string; children: ReactNode }) {
  const styles = useStyles();
  return (
    <View role="group" aria-label={title} style={styles.section}>
      <Text weight="medium">{title}</Text>
      {children}
    </View>
  );
}

const useStyles = themedStyles(({ dark }) => ({
  section: { gap: 10 },
  track: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: 12,
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.06)' : 'rgba(255, 255, 255, 0.4)',
  },
  option: {
    flex: 1,
    height: 42,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 6,
  },
}));
