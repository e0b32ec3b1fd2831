import { type SyntheticEvent, useEffectEvent, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { onBackPress } from './backButton.web';
import type { ModalWindowProps } from './ModalWindow';
import { fadeIn, fadeOutPictureOf } from './windowFade.web';

const WINDOW_STYLE =
  'position: fixed; inset: 0; z-index: 9999; display: flex; flex-direction: column; outline: none';
const CONTENT_STYLE = { display: 'contents' };

/** React bubbles events through a portal to the views that opened it. */
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

function openWindow(): HTMLElement {
  const element = document.createElement('div');
  element.style.cssText = WINDOW_STYLE;
  element.tabIndex = -1;
  element.setAttribute('role', 'dialog');
  element.setAttribute('aria-modal', 'true');
  document.body.append(element);
  return element;
}

/** Keeps the keyboard from reaching what the window covers, and gives the focus back afterwards. */
function holdFocus(element: HTMLElement, opener: Element | null): () => void {
  const reclaim = ({ target }: FocusEvent) => {
    const isCovered = element.compareDocumentPosition(target as Node) === Node.DOCUMENT_POSITION_PRECEDING;
    if (isCovered) element.focus();
  };
  // A field of the content may have taken the focus already.
  if (!element.contains(document.activeElement)) element.focus();
  document.body.addEventListener('focusin', reclaim);
  return () => {
    document.body.removeEventListener('focusin', reclaim);
    if (opener instanceof HTMLElement && element.contains(document.activeElement)) {
      opener.focus({ preventScroll: true });
    }
  };
}

function OpenWindow({ suspended, onRequestClose, children }: ModalWindowProps) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const [opener] = useState(() => document.activeElement);
  const requestClose = useEffectEvent(() => {
    if (!suspended) onRequestClose?.();
    return !suspended;
  });

  // Declared first, so that a closing window gives the focus back before it is removed.
  useLayoutEffect(() => {
    if (!element) return;
    element.inert = suspended;
    element.style.visibility = suspended ? 'hidden' : '';
    if (suspended) return;
    fadeIn(element);
    return holdFocus(element, opener);
  }, [element, suspended, opener]);

  // The content waits for the window, so a window inside it always opens later and lies on top.
  useLayoutEffect(() => {
    const opened = openWindow();
    const releaseBack = onBackPress(requestClose, 'window');
    setElement(opened);
    return () => {
      releaseBack();
      fadeOutPictureOf(opened);
      opened.remove();
    };
  }, []);

  if (!element) return null;
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: not a control; it only ends the click's journey
    <div style={CONTENT_STYLE} onClick={keepInside} onPointerDown={keepInside}>
      {children}
    </div>,
    element,
  );
}

/** The toolkit's own modal stacks by mount order and ignores Escape while it fades in. */
export function ModalWindow(props: ModalWindowProps) {
  return props.visible ? <OpenWindow {...props} /> : null;
}
