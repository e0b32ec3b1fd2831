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
function holdFocus(element: HTMLElement): () => void {
  const opener = document.activeElement;
  const reclaim = ({ target }: FocusEvent) => {
    const isCovered = element.compareDocumentPosition(target as Node) === Node.DOCUMENT_POSITION_PRECEDING;
    if (isCovered) element.focus();
  };
  element.focus();
  document.body.addEventListener('focusin', reclaim);
  return () => {
    document.body.removeEventListener('focusin', reclaim);
    if (opener instanceof HTMLElement && element.contains(document.activeElement)) {
      opener.focus({ preventScroll: true });
    }
  };
}

function OpenWindow({ onRequestClose, children }: ModalWindowProps) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const requestClose = useEffectEvent(() => {
    onRequestClose?.();
    return true;
  });

  // The content waits for the window, so a window inside it always opens later and lies on top.
  useLayoutEffect(() => {
    const opened = openWindow();
    const releaseFocus = holdFocus(opened);
    const releaseBack = onBackPress(requestClose);
    setElement(opened);
    return () => {
      releaseBack();
      releaseFocus();
      fadeOutPictureOf(opened);
      opened.remove();
    };
  }, []);

  useLayoutEffect(() => {
    if (element?.firstElementChild) fadeIn(element.firstElementChild.children);
  }, [element]);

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
