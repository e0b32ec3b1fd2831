import { useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import type { TouchedView } from '@/platform/TouchGate';
import { changedUnasked, isAfterTap } from './tapGuard';

interface Shifting {
  /** It comes up over other controls, so all of it is new at first, unless staff have asked for it. */
  appears?: boolean;
  /**
   * It takes this long to its new place, and is found at the old one for the first half of that. Only then does it take no
   * tap, whoever has moved it: one that quickly follows another was aimed before the cards closed up.
   */
  glideMs?: number;
}

/**
 * A `ref` for a view whose children another device can move, or give another meaning. `forms` says how each of them
 * stands, and is null while staff's own work is under way. From the first that has changed, they take no tap until staff
 * can have seen it, unless the change followed a tap of theirs.
 */
export function useShifting(forms: readonly string[] | null, { appears = false, glideMs }: Shifting = {}) {
  const view = useRef<View>(null);
  // Among views that glide, one that has just come lies where another was.
  const shown = useRef(appears || glideMs !== undefined ? [] : forms);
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
