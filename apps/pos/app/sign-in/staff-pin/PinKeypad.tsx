/*
 * Lays out ten digits and a delete key in three columns and reports each press as a string. It
 * stores no digits and sets no limit on them, so the parent has to build the PIN and turn the keys
 * off when needed.
 */
import { BackspaceIcon } from 'phosphor-react-native/src/icons/Backspace';
import { memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

/**
 * Larger than a key by 88 - 72 = 16, which is the gap between neighbouring keys.
 */
const SLOT_SIZE = 88;
/**
 * Four rows of 88 make 352. `PinHeading` keeps clear of the keypad by half of this, so it must
 * follow any change in the number of rows.
 */
export const KEYPAD_HEIGHT = SLOT_SIZE * 4;
const KEY_SIZE = 72;
/**
 * In the order of the pad, with zero last. `LETTERS` is in numeric order instead.
 */
const DIGITS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0'];
/** By digit. */
const LETTERS = ['XYZ', '', 'ABC', 'DEF', 'GHI', 'JKL', 'MNO', 'PQR', 'STU', 'VW'];

interface PinKeyProps {
  label: string;
  disabled: boolean;
  onPress(): void;
  children: ReactNode;
}

/**
 * `press` passes `disabled` and `onPress` on to the button untouched.
 */
function PinKey({ label, children, ...press }: PinKeyProps) {
  const { colors } = useTheme();
  return (
    <View style={styles.slot}>
      <GlassButton
        aria-label={label}
        width={KEY_SIZE}
        height={KEY_SIZE}
        borderRadius={KEY_SIZE / 2}
        backgroundColor={colors.glassBackground}
        angle={-45}
        blurIntensity={0}
        glassEffect={0.3}
        paintContainerBackground={false}
        {...press}
      >
        <View style={styles.face}>{children}</View>
      </GlassButton>
    </View>
  );
}

interface PinKeypadProps {
  disabled: boolean;
  /** Given a digit or "delete". */
  onPress(key: string): void;
}

/**
 * Memoised, so a parent that passes the same `onPress` each time spares all the keys a render when
 * only its digits change.
 */
export const PinKeypad = memo(function PinKeypad({ disabled, onPress }: PinKeypadProps) {
  const { colors } = useTheme();
  return (
    <View style={styles.pad}>
      {DIGITS.map((digit) => {
        // Looked up by the digit's value and not by its place on the pad, so the zero, drawn last,
        // takes the first entry. A blank entry draws no second line.
        const letters = LETTERS[Number(digit)];
        return (
          <PinKey key={digit} label={digit} disabled={disabled} onPress={() => onPress(digit)}>
            <Text size={24} lineHeight={28} weight="medium">
              {digit}
            </Text>
            {letters ? (
              <Text size={10} lineHeight={12} weight="medium" color="secondaryText">
                {letters}
              </Text>
            ) : null}
          </PinKey>
        );
      })}
      <PinKey label="Delete last digit" disabled={disabled} onPress={() => onPress('delete')}>
        <BackspaceIcon size={23} color={colors.iconColor} />
      </PinKey>
    </View>
  );
});

/**
 * At 3 × 88 = 264 wide, the eleven slots wrap into rows of three, three, three and two, the four
 * rows that `KEYPAD_HEIGHT` counts on.
 */
const styles = StyleSheet.create({
  // Aligned to the end, which leaves the slot before the zero empty.
  pad: { width: SLOT_SIZE * 3, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end' },
  slot: { width: SLOT_SIZE, height: SLOT_SIZE, alignItems: 'center', justifyContent: 'center' },
  face: { alignItems: 'center' },
});
