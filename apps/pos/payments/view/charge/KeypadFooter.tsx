/*
 * Lays the amount keypad beside one tall action button at the foot of the cash and tip steps. The
 * owner holds the amount and decides when the action is open.
 */
import { ActivityIndicator, View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { AmountKeypad } from '@/ui/keypads/AmountKeypad';
import { type AmountKey, KEY_GAP, KEY_HEIGHT } from '@/ui/keypads/keypadKey';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

interface KeypadFooterProps {
  actionLabel: string;
  disabled?: boolean;
  busy?: boolean;
  onAction(): void;
  onKey(key: AmountKey): void;
}

/**
 * The two flags differ. `disabled` blocks and dims only the action, so staff can go on keying
 * until the amount will do. `busy` locks the keypad as well and puts a spinner in place of the
 * label, while the aria-label keeps the button's name for screen readers.
 */
export function KeypadFooter({
  actionLabel,
  disabled = false,
  busy = false,
  onAction,
  onKey,
}: KeypadFooterProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  // The button is as tall as four rows of keys with the three gaps between them: keys of 60 with
  // gaps of 8 would make it 264.
  return (
    <View style={[layout.row, styles.footer]}>
      <AmountKeypad disabled={busy} onPress={onKey} style={styles.keypad} />
      <View style={disabled && styles.dimmed}>
        <GlassButton
          aria-label={actionLabel}
          aria-busy={busy}
          disabled={disabled || busy}
          onPress={onAction}
          width={170}
          height={4 * KEY_HEIGHT + 3 * KEY_GAP}
          borderRadius={14}
        >
          {busy ? (
            <ActivityIndicator color={colors.onPrimaryButton} />
          ) : (
            <Text size={20} weight="medium" color="onPrimaryButton">
              {actionLabel}
            </Text>
          )}
        </GlassButton>
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { justifyContent: 'center', gap: KEY_GAP, backgroundColor: colors.keypadBackground },
  keypad: { backgroundColor: 'transparent' },
  dimmed: { opacity: 0.35 },
}));
