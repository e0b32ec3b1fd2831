import { useEffect, useRef, useState } from 'react';
import { Keyboard, StyleSheet, type TextInput, View } from 'react-native';
import { TextField } from '@/ui/inputs/TextField';
import { OtpSlot } from './OtpSlot';

export const CODE_LENGTH = 6;
const SLOTS = Array.from({ length: CODE_LENGTH }, (_, index) => index);
const FOCUS_DELAY_MS = 300;

interface OtpInputProps {
  label: string;
  value: string;
  /** Each new text asks for the focus and the keyboard. */
  focusRequest: string;
  onChangeText(digits: string): void;
  onSubmitEditing(): void;
  onFocus(): void;
  onBlur(): void;
}

/** Six slots drawn beneath one invisible field, so that typing, pasting and autofill all work as usual. */
export function OtpInput({
  label,
  value,
  focusRequest,
  onChangeText,
  onSubmitEditing,
  onFocus,
  onBlur,
}: OtpInputProps) {
  const field = useRef<TextInput>(null);
  const [isLaidOut, setLaidOut] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const activeSlot = isFocused ? Math.min(value.length, CODE_LENGTH - 1) : -1;

  useEffect(() => {
    if (!isLaidOut || !focusRequest) return;
    const timer = setTimeout(() => {
      // Android opens the keyboard only for a field that gains the focus.
      if (field.current?.isFocused() && !Keyboard.isVisible()) field.current.blur();
      field.current?.focus();
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isLaidOut, focusRequest]);

  return (
    <View>
      <View aria-hidden style={styles.slots}>
        {SLOTS.map((slot) => (
          <OtpSlot key={slot} digit={value[slot] ?? ''} active={slot === activeSlot} />
        ))}
      </View>
      <TextField
        ref={field}
        aria-label={label}
        inputMode="numeric"
        autoComplete="one-time-code"
        autoCorrect={false}
        caretHidden
        maxLength={CODE_LENGTH}
        value={value}
        onChangeText={(text) => onChangeText(text.replace(/\D/g, '').slice(0, CODE_LENGTH))}
        onSubmitEditing={onSubmitEditing}
        onLayout={() => setLaidOut(true)}
        onFocus={() => {
          setFocused(true);
          onFocus();
        }}
        onBlur={() => {
          setFocused(false);
          onBlur();
        }}
        style={[StyleSheet.absoluteFill, styles.invisible]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  slots: { flexDirection: 'row', gap: 6 },
  // At zero opacity Android would offer no paste menu.
  invisible: { opacity: 0.01, color: 'transparent' },
});
