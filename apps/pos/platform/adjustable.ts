import type { View, ViewProps } from 'react-native';
import type { Unsubscribe } from '@/lib/listeners';

export type Step = 1 | -1;

const ACTIONS = [
  { name: 'increment', label: 'Increase' },
  { name: 'decrement', label: 'Decrease' },
];

/** Props that let assistive tools step a control's value up and down. */
export function adjustableProps(onStep: (step: Step) => void): ViewProps {
  return {
    accessible: true,
    accessibilityRole: 'adjustable',
    accessibilityActions: ACTIONS,
    onAccessibilityAction: ({ nativeEvent }) => onStep(nativeEvent.actionName === 'increment' ? 1 : -1),
  };
}

/** Hears each notch of a mouse wheel over a view. A tablet has none. */
export function onWheelStep(_view: View, _onStep: (step: Step) => void): Unsubscribe {
  return () => {};
}
