import { type GestureResponderEvent, TextInput, type ViewProps } from 'react-native';

export type TouchListener = (event: GestureResponderEvent) => void;

export interface TouchListeners {
  onStart?: TouchListener;
  onMove?: TouchListener;
  onEnd?: TouchListener;
  onCancel?: TouchListener;
}

/** Props with which a view hears the touches inside it, without claiming them. */
export function touchProps({ onStart, onMove, onEnd, onCancel }: TouchListeners): ViewProps {
  return { onTouchStart: onStart, onTouchMove: onMove, onTouchEnd: onEnd, onTouchCancel: onCancel };
}

/** Call when a gesture takes over a touch, so that letting go presses nothing. Android sees to that itself. */
export function cancelPress(): void {}

export function focusedTextInput(): unknown {
  return TextInput.State.currentlyFocusedInput();
}

/** Props for a view whose touches leave the focus where it is. Android never moves it by itself. */
export const keepFocusProps: ViewProps = {};
