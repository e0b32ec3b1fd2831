import { createContext } from 'react';
import type { FocusEvent, HostInstance } from 'react-native';

/** How far this window's content has slid up to clear the keyboard. What must stay in sight moves down by as much. */
export const LiftContext = createContext(0);

const forms = new WeakMap<object, HostInstance>();

/** The `onFocus` of a form: while one of its fields is typed in, its buttons clear the keyboard too, if there is room. */
export function keepFormInSight({ nativeEvent, currentTarget }: FocusEvent): void {
  forms.set(nativeEvent, currentTarget as HostInstance);
}

/** The form around the field that has just got the focus. */
export const formOf = ({ nativeEvent }: FocusEvent): HostInstance | undefined => forms.get(nativeEvent);
