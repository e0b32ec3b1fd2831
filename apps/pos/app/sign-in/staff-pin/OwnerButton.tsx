/*
 * A button whose caption depends on two flags: `busy` comes first and also blocks the press, then
 * `signsOut` picks between the two actions. It only names the action; the parent's `onPress` must
 * carry out the same one.
 */
import { StyleSheet } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text } from '@/ui/Text';

/** Stands in for the keypad where there is no PIN to enter. */
export function OwnerButton({
  signsOut,
  busy,
  onPress,
}: {
  signsOut: boolean;
  busy: boolean;
  onPress(): void;
}) {
  const label = signsOut ? 'Owner sign out' : 'Continue as Owner';
  return (
    <Touchable disabled={busy} onPress={onPress} style={styles.button}>
      <Text weight="medium" color="#FFFFFF">
        {busy ? 'Please wait…' : label}
      </Text>
    </Touchable>
  );
}

/**
 * The background is fixed like the white of the text, so their contrast doesn't vary with the
 * theme.
 */
const styles = StyleSheet.create({
  button: {
    height: 40,
    paddingHorizontal: 20,
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: '#0059FF',
  },
});
