import type { ReactNode } from 'react';
import { Modal } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardLift } from './KeyboardLift';

export interface ModalWindowProps {
  visible: boolean;
  /** Out of sight for now. The browser keeps the content's state; Android cannot hide a window but by closing it. */
  suspended: boolean;
  /** The back button, while this window is the top one. */
  onRequestClose?(): void;
  children: ReactNode;
}

/** A transparent window over the whole screen and every window shown before it, which fades in and out. */
export function ModalWindow({ visible, suspended, onRequestClose, children }: ModalWindowProps) {
  return (
    <Modal
      visible={visible && !suspended}
      onRequestClose={onRequestClose}
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      hardwareAccelerated
    >
      {/* A window has its own view tree, which the app's gesture root does not reach. */}
      <GestureHandlerRootView>
        <KeyboardLift>{children}</KeyboardLift>
      </GestureHandlerRootView>
    </Modal>
  );
}
