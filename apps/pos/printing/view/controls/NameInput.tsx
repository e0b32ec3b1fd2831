import { type ComponentProps, useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { Input } from '@/ui/inputs/Input';

/** A field that opens focused, with its proposal selected for typing over. */
export function NameInput(props: ComponentProps<typeof Input>) {
  const field = useRef<TextInput>(null);
  // A frame later, since Android shows no keyboard for a field whose window is not up yet.
  useEffect(() => {
    const frame = requestAnimationFrame(() => field.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, []);
  return <Input ref={field} selectTextOnFocus autoCorrect={false} returnKeyType="done" {...props} />;
}
