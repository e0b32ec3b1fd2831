import { fireEvent, screen } from '@testing-library/react';

// The browser's, which the gesture recognisers call.
Element.prototype.setPointerCapture ??= () => {};
Element.prototype.releasePointerCapture ??= () => {};

/** A finger's tap on a button, which `TouchGate` judges. A plain `fireEvent.click` is a screen reader's. */
export function touch(name: string, clientY = 0) {
  const button = screen.getByRole('button', { name });
  for (const type of ['pointerdown', 'pointerup', 'click']) {
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1, clientY });
    const timeStamp = { value: performance.now() };
    fireEvent(
      button,
      Object.defineProperties(event, { isPrimary: { value: true }, pointerId: { value: 1 }, timeStamp }),
    );
  }
}
