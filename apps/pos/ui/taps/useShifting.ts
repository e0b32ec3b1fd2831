import { useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import type { TouchedView } from '@/platform/TouchGate';
import { changedUnasked, isAfterTap } from './tapGuard';

/**
 * A `ref` for a view whose children another device can move, or give another meaning. `forms` says how each of them
 * stands. From the first that has changed, they take no tap until staff can have seen it, unless the change followed a
 * tap of theirs. It is null while their own work is under way. A view that `appears` over other controls is new at first.
 * One that takes `glideMs` to its new place is still found at the old one for the first half of that, and then takes no
 * tap whoever has moved it: one that quickly follows another was aimed before the cards closed up. One that appears so
 * takes none from the start, unless staff have asked for it.
 */
export function useShifting(
  forms: readonly string[] | null,
  { appears = false, glideMs }: { appears?: boolean; glideMs?: number } = {},
) {
  const view = useRef<View>(null);
  const shown = useRef(appears ? [] : forms);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is a new one each time
  useLayoutEffect(() => {
    const before = shown.current;
    shown.current = forms;
    if (!before || !forms || ((appears || glideMs === undefined) && isAfterTap())) return;
    const first = forms.findIndex((form, index) => form !== before[index]);
    if (first < 0 || !view.current) return;
    const all = view.current as unknown as TouchedView;
    const moved = first > 0 ? [...all.children].slice(first) : [all];
    const tell = () => moved.forEach(changedUnasked);
    if (glideMs) setTimeout(tell, glideMs / 2);
    if (appears || !glideMs) tell();
  }, [forms?.join()]);
  return view;
}
