// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TouchedView } from '@/platform/TouchGate';
import { repeatable, tapGuard } from './tapGuard';

const within = (parentNode: TouchedView | null): TouchedView => ({ parentNode });
const [button, keypad, stepper] = [within(null), within(null), within(null)];
const [one, two] = [within(keypad), within(keypad)];
repeatable(keypad);
repeatable(stepper);

type Tap = [view: TouchedView, afterMs: number, x?: number, liftX?: number];

/** Whether the tap is taken. */
function tap(...[view, afterMs, x = 0, liftX = x]: Tap): boolean {
  vi.advanceTimersByTime(afterMs);
  tapGuard.down({ x, y: 0, at: performance.now(), view, joins: false });
  tapGuard.up({ x: liftX, y: 0 });
  return !tapGuard.isStray();
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  // A drag, after which nothing is a repeat.
  tap(button, 0, 0, 300);
});
afterEach(() => vi.useRealTimers());

it.each<[string, TouchedView, Tap[], boolean[]]>([
  ['a slow repeat', button, [[button, 450, 20]], [false]],
  ['a second tap after a pause', button, [[button, 520]], [true]],
  ['a quick tap elsewhere', button, [[one, 50, 40]], [true]],
  [
    'a drumming finger',
    button,
    [
      [one, 400],
      [one, 400],
      [one, 520],
    ],
    [false, false, true],
  ],
  [
    'one keypad',
    one,
    [
      [one, 80],
      [two, 80, 10],
    ],
    [true, true],
  ],
  [
    'what replaces a keypad',
    one,
    [
      [stepper, 80],
      [button, 80],
    ],
    [false, false],
  ],
])('judges %s', (_, first, taps, taken) => {
  expect(tap(first, 0)).toBe(true);
  expect(taps.map((next) => tap(...next))).toEqual(taken);
});

it('counts the pause from the end of the work that a tap caused', () => {
  tap(button, 0);
  const busyUntil = performance.now() + 2_000;
  vi.spyOn(performance, 'now').mockReturnValue(busyUntil);
  expect(tap(button, 1)).toBe(false);
  vi.restoreAllMocks();
});

it('takes no tap from a touch that has had a second finger, even on a keypad', () => {
  for (const joins of [false, true]) tapGuard.down({ x: 0, y: 0, at: performance.now(), view: one, joins });
  tapGuard.up({ x: 0, y: 0 });
  expect(tapGuard.isStray()).toBe(true);
  expect(tap(one, 50)).toBe(true);
});
