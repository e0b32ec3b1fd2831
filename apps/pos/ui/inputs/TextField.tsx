import type { Ref } from 'react';
import { TextInput, type TextInputProps } from 'react-native';
import { LARGEST_TEXT_SCALE } from '../textScale';

// With the u flag, a surrogate matches only where its other half is missing.
// biome-ignore lint/suspicious/noControlCharactersInRegex: it is what is being removed
const UNSTORABLE = /[\u0000\ud800-\udfff]/gu;

/** A bare text field without what no database takes: a pasted NUL, or the half of an emoji that some keyboards leave. */
export function TextField({ onChangeText, ...field }: TextInputProps & { ref?: Ref<TextInput> }) {
  return (
    <TextInput
      maxFontSizeMultiplier={LARGEST_TEXT_SCALE}
      {...field}
      onChangeText={(text) => onChangeText?.(text.replace(UNSTORABLE, ''))}
    />
  );
}
