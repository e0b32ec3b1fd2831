import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, Keyboard, View, type ViewProps } from 'react-native';
import { ModalWindow } from '@/platform/ModalWindow';
import { focusedTextInput, keepFocusProps } from '@/platform/touches';
import { layout } from '../layout';
import { useScreenVisible } from '../screens/screenVisibility';

/** Host views answer `contains` on both platforms. */
interface HostView {
  contains(other: unknown): boolean;
}

const preservingViews = new Set<unknown>();

/** Never claims the touch, so one tap both hides the keyboard and presses the button. */
function dismissKeyboardOutsideInput({ target }: GestureResponderEvent): false {
  const input = focusedTextInput();
  const holdsTarget = (view: unknown) => (view as HostView).contains(target);
  if (input && ![input, ...preservingViews].some(holdsTarget)) Keyboard.dismiss();
  return false;
}

/** Hides the keyboard when a touch starts outside the focused text input. Fills its parent. */
export function KeyboardDismissBoundary({ style, ...props }: ViewProps) {
  return (
    <View
      {...props}
      style={[layout.fill, style]}
      onStartShouldSetResponderCapture={dismissKeyboardOutsideInput}
    />
  );
}

/** Touches in here keep the keyboard up, as search results under their field should. */
export function KeyboardPreservingView(props: ViewProps) {
  const ref = useRef<View>(null);
  useEffect(() => {
    const view = ref.current;
    preservingViews.add(view);
    return () => void preservingViews.delete(view);
  }, []);
  return <View {...props} {...keepFocusProps} ref={ref} collapsable={false} />;
}

interface KeyboardDismissModalProps {
  visible?: boolean;
  onRequestClose?(): void;
  backdrop?: ReactNode;
  children: ReactNode;
}

/** A bare modal window, shown only while its screen is. It lies outside the root's boundary, so has its own. */
export function KeyboardDismissModal({
  visible = true,
  onRequestClose,
  backdrop,
  children,
}: KeyboardDismissModalProps) {
  const screenVisible = useScreenVisible();
  return (
    <ModalWindow visible={visible} suspended={!screenVisible} onRequestClose={onRequestClose}>
      {backdrop}
      <KeyboardDismissBoundary>{children}</KeyboardDismissBoundary>
    </ModalWindow>
  );
}
