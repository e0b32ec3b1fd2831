import { useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import { changedUnasked, isAfterTap } from './tapGuard';

/**
 * A `ref` for a view whose controls another device can move, or give another meaning. `form` says how they stand. Once
 * it has changed, the view takes no tap until staff can have seen it, unless the change followed a tap of theirs.
 * It is null while their own work is under way. Something that `appears` over other controls has changed at first, too.
 */
export function useShifting(form: string | null, appears = false) {
  const view = useRef<View>(null);
  const shown = useRef(appears ? '' : form);
  useLayoutEffect(() => {
    const before = shown.current;
    shown.current = form;
    if (before === null || form === null || before === form || isAfterTap()) return;
    if (view.current) changedUnasked(view.current);
  }, [form]);
  return view;
}
