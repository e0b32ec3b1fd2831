/*
 * Turns arrow keys and wheel movement into single steps of 1 or -1. Keys need no memory, while
 * each wheel subscription gathers its own travel until it makes a notch.
 */
import type { View, ViewProps } from 'react-native';
import type { Unsubscribe } from '@/lib/listeners';
import type { Step } from './adjustable';

const KEY_STEPS: Record<string, Step> = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 };
/** A trackpad sends many small deltas; this much of them makes a notch. */
const NOTCH = 40;

export function adjustableProps(onStep: (step: Step) => void): ViewProps {
  const onKeyDown = (event: KeyboardEvent) => {
    const step = KEY_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    onStep(step);
  };
  const props = { role: 'slider', tabIndex: 0, onKeyDown } as const;
  return props;
}

export function onWheelStep(view: View, onStep: (step: Step) => void): Unsubscribe {
  const element = view as unknown as HTMLElement;
  let travelled = 0;
  const onWheel = (event: WheelEvent) => {
    event.preventDefault();
    // Deltas of 15, 15 and 15 add up to 45, which passes 40 and gives one step; opposite ones
    // cancel. A single delta of 120 also gives just one, as the rest is dropped.
    travelled += event.deltaX + event.deltaY;
    if (Math.abs(travelled) < NOTCH) return;
    onStep(travelled > 0 ? 1 : -1);
    travelled = 0;
  };
  // In a passive listener `preventDefault` has no effect, and the page would scroll too.
  element.addEventListener('wheel', onWheel, { passive: false });
  return () => element.removeEventListener('wheel', onWheel);
}
