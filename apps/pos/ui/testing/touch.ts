import { setTimeout as pause } from 'node:timers/promises';
import { fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, vi } from 'vitest';

// The browser's, which the gesture recognisers call.
Element.prototype.setPointerCapture ??= () => {};
Element.prototype.releasePointerCapture ??= () => {};

// A test is one moment, however busy the machine: the gate judges a tap by what has just changed.
let moment = performance.now();
beforeEach(() => {
  moment += 10_000;
  vi.spyOn(performance, 'now').mockReturnValue(moment);
});
afterEach(async () => {
  // The gate ends a tap only once its work is done.
  await pause(5);
  vi.restoreAllMocks();
});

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
