import { type GestureResponderEvent, LayoutAnimation } from 'react-native';

/** Animates the change of layout that a press is about to cause: views move, and new ones fade in. */
export function animateNextLayout(_press: GestureResponderEvent, durationMs: number): void {
  LayoutAnimation.configureNext(LayoutAnimation.create(durationMs, 'easeInEaseOut', 'opacity'));
}
