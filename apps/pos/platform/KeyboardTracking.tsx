import { type ReactElement, useEffect } from 'react';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { followKeyboard } from './backButton';
import { KeyboardLift } from './KeyboardLift';

/** Follows the on-screen keyboard for everything inside it. */
export function KeyboardTracking({ children }: { children: ReactElement }) {
  useEffect(followKeyboard, []);
  return (
    <KeyboardProvider statusBarTranslucent navigationBarTranslucent preload={false}>
      <KeyboardLift>{children}</KeyboardLift>
    </KeyboardProvider>
  );
}
