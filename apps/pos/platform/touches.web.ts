import type { ViewProps } from 'react-native';
import type { TouchListeners } from './touches';

/**
 * Pointer events cover the mouse too. A touch ends with its click, not on release: were something closed on
 * release, the click would land on whatever lay beneath it.
 */
export function touchProps({ onStart, onMove, onEnd, onCancel }: TouchListeners): ViewProps {
  const props: object = {
    onPointerDown: onStart,
    onPointerMove: onMove,
    onClick: onEnd,
    onPointerCancel: onCancel,
  };
  return props;
}

/** The browser sends a click after a mouse drag of any length. */
export function cancelPress(): void {
  const swallow = (click: Event) => click.stopPropagation();
  const relent = () => window.removeEventListener('click', swallow, true);
  window.addEventListener('click', swallow, { capture: true, once: true });
  for (const next of ['pointerdown', 'keydown'])
    window.addEventListener(next, relent, { capture: true, once: true });
}

export function focusedTextInput(): unknown {
  return document.activeElement?.matches('input, textarea') ? document.activeElement : null;
}

const keepFocus: object = { onMouseDown: (event: Event) => event.preventDefault() };
export const keepFocusProps: ViewProps = keepFocus;
