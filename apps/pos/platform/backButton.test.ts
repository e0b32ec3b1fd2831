/*
 * Presses a simulated back button at chosen moments of a faked `performance` clock, and checks
 * whether a handler takes the press or the app is left.
 */
import { BackHandler } from 'react-native';
import { expect, it, vi } from 'vitest';

// Android's own order: the newest handler first, and the app is left if none takes the press.
const handlers: (() => boolean)[] = [];
vi.spyOn(BackHandler, 'addEventListener').mockImplementation((_, handler) => {
  handlers.unshift(handler as () => boolean);
  return { remove: () => void handlers.splice(handlers.indexOf(handler as () => boolean), 1) };
});
/**
 * `some` stops at the first handler that answers true. With no handlers it is false, which means
 * leaving.
 */
const leavesApp = () => !handlers.some((handle) => handle());

/**
 * Hoisted because the mock's factory runs before ordinary constants exist. The mock stores the
 * listener here, so a test can hide the keyboard by calling it.
 */
const keyboard = vi.hoisted(() => ({ hide: () => {} }));
vi.mock('react-native-keyboard-controller', () => ({
  KeyboardEvents: {
    addListener(_: string, listener: () => void) {
      keyboard.hide = listener;
      return { remove() {} };
    },
  },
}));

it('leaves the app by a press of its own, but not by any repeat of one that closed something', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  // The browser's twin would answer to the bare name.
  const { onBackPress } = await import('./backButton.ts');
  expect(leavesApp()).toBe(true);

  const close = onBackPress(() => {
    close();
    return true;
  });
  // The presses come at 0, 300, 600 and 900 ms, each 300 ms after the last, though the handler is
  // gone since the first. The final press follows at 1800 ms, after a gap of 900.
  for (let press = 0; press < 4; press++) {
    expect(leavesApp()).toBe(false);
    vi.advanceTimersByTime(300);
  }
  vi.advanceTimersByTime(600);
  expect(leavesApp()).toBe(true);
  vi.useRealTimers();
});

it('closes nothing by the repeat of a press that has hidden the keyboard', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { followKeyboard, onBackPress } = await import('./backButton.ts');
  followKeyboard();
  const close = vi.fn(() => true);
  onBackPress(close);
  keyboard.hide();
  // The first press comes 250 ms after the hiding and must be taken without calling `close`; the
  // second, 600 ms later, must call it.
  for (const [afterMs, presses] of [
    [250, 0],
    [600, 1],
  ] as const) {
    vi.advanceTimersByTime(afterMs);
    expect(leavesApp()).toBe(false);
    expect(close).toHaveBeenCalledTimes(presses);
  }
  vi.useRealTimers();
});
