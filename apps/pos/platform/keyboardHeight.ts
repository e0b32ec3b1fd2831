import { useKeyboardState } from 'react-native-keyboard-controller';

/** How much of the window the on-screen keyboard covers. */
export function useKeyboardHeight(): number {
  return useKeyboardState(({ isVisible, height }) => (isVisible ? height : 0));
}
