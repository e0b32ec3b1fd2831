import { useState } from 'react';

/** Whether one of a step's fields has the focus. Spread `focusProps` on each of them. */
export function useInputFocus() {
  const [inputFocused, setFocused] = useState(false);
  return { inputFocused, focusProps: { onFocus: () => setFocused(true), onBlur: () => setFocused(false) } };
}
