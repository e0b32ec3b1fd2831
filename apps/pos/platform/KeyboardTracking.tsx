/*
 * Puts its one child inside the keyboard library's provider and, within that, the view that slides
 * up to clear a focused field.
 */
import type { ReactElement } from 'react';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { KeyboardLift } from './KeyboardLift';

/** Follows the on-screen keyboard for everything inside it. */
export function KeyboardTracking({ children }: { children: ReactElement }) {
  return (
    <KeyboardProvider statusBarTranslucent navigationBarTranslucent preload={false}>
      <KeyboardLift>{children}</KeyboardLift>
    </KeyboardProvider>
  );
}
