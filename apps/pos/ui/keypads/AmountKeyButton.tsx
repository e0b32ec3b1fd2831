import { BackspaceIcon } from 'phosphor-react-native/src/icons/Backspace';
import { memo } from 'react';
import { View } from 'react-native';
import { Touchable } from '../buttons/Touchable';
import { GradientBorder } from '../glass/GradientBorder';
import { layout } from '../layout';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { withAlpha } from '../theme/withAlpha';
import { KEY_HEIGHT, KEY_WIDTH, type KeypadKey } from './keypadKey';

interface AmountKeyButtonProps<Key> {
  digit: Key;
  letters?: string;
  disabled?: boolean;
  onPress(key: Key): void;
  /** A key of the postcode keyboard. */
  compact?: boolean;
  keyWidth?: number;
  keyHeight?: number;
}

const RADIUS = 7;
const FACES: Record<string, string> = { decimal: '.,', space: '␣', search: '↵' };
const NAMES: Record<string, string> = {
  decimal: 'Enter decimals',
  delete: 'Delete last digit',
  space: 'Space',
  search: 'Search postcode',
};

function KeyButton<Key extends KeypadKey>({
  digit,
  letters,
  disabled,
  onPress,
  compact = false,
  keyWidth = KEY_WIDTH,
  keyHeight = KEY_HEIGHT,
}: AmountKeyButtonProps<Key>) {
  const { colors } = useTheme();
  const styles = useStyles();
  const size = { width: keyWidth, height: keyHeight };
  const isDelete = digit === 'delete';
  return (
    <Touchable
      aria-label={isDelete && compact ? 'Backspace' : (NAMES[digit] ?? digit)}
      activeOpacity={0.65}
      disabled={disabled}
      onPress={() => onPress(digit)}
      style={[styles.key, size]}
    >
      <GradientBorder
        {...size}
        colors={[colors.keypadKeyBorderStart, colors.keypadKeyBorderEnd]}
        angle={-90}
        borderRadius={RADIUS}
      >
        <View style={[layout.fill, layout.centered, styles.face]}>
          {isDelete ? (
            <BackspaceIcon size={24} color={colors.iconColor} />
          ) : (
            <Text size={32} lineHeight={34} weight="medium">
              {FACES[digit] ?? digit}
            </Text>
          )}
          {!!letters && (
            <Text size={12} lineHeight={13} weight="medium" color="secondaryText">
              {letters}
            </Text>
          )}
        </View>
      </GradientBorder>
    </Touchable>
  );
}

/** Memoised: given a handler that never changes, typing redraws no key. */
export const AmountKeyButton = memo(KeyButton) as typeof KeyButton;

const useStyles = themedStyles(({ colors }) => ({
  key: { borderRadius: RADIUS, boxShadow: `0px 1px 0px ${withAlpha(colors.shadowColor, 0.1)}` },
  face: { borderRadius: RADIUS, backgroundColor: colors.keypadKeyBackground },
}));
