import type { ViewProps } from 'react-native';
import { type TouchListener, type TouchListeners, touchProps } from '@/platform/touches';

const contained =
  (listener?: TouchListener): TouchListener =>
  (event) => {
    event.stopPropagation();
    listener?.(event);
  };

/** Props for a view whose touches must not count as touches on the modal around it. */
export function containTouches({ onStart, onEnd, ...others }: TouchListeners = {}): ViewProps {
  return touchProps({ ...others, onStart: contained(onStart), onEnd: contained(onEnd) });
}
