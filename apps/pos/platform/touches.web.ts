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

let isDragging = false;

function whileDragging(type: string, handle: (event: Event) => void) {
  globalThis.window?.addEventListener(type, (event) => isDragging && handle(event), {
    capture: true,
    passive: false,
  });
}

// The browser sends a click after a mouse drag of any length.
whileDragging('click', (click) => {
  isDragging = false;
  click.stopPropagation();
});
// It would also start a fling of its own, which moves nothing but takes the next tap to stop.
whileDragging('touchmove', (move) => move.cancelable && move.preventDefault());
for (const fresh of ['pointerdown', 'keydown']) {
  whileDragging(fresh, () => {
    isDragging = false;
  });
}

export function cancelPress(): void {
  isDragging = true;
}

const TEXT_FIELDS = 'input, textarea';

export function focusedTextInput(): unknown {
  return document.activeElement?.matches(TEXT_FIELDS) ? document.activeElement : null;
}

const keepFocus: object = {
  onMouseDown: (event: Event) => (event.target as Element).matches(TEXT_FIELDS) || event.preventDefault(),
};
export const keepFocusProps: ViewProps = keepFocus;
