// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import type { View } from 'react-native';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TouchedView } from '@/platform/TouchGate';
import { typesWith } from './keys';
import {
  changedUnasked,
  costly,
  hasChangedUnderFinger,
  holdsScreens,
  keyboardGone,
  repeatable,
  repeatableIf,
  tapGuard,
  typedBlindly,
} from './tapGuard';
import { useShifting } from './useShifting';

/**
 * A stand-alone view with just what the guard reads. Taps here land at y 0, 50 from top and
 * bottom, so only x decides between the narrow boxes.
 */
const within = (parentNode: TouchedView | null, left = 0, right = 1000): TouchedView => ({
  parentNode,
  children: [],
  getBoundingClientRect: () => ({ left, right, top: -50, bottom: 50 }),
});
const root = within(null);
/**
 * `screen` and `modal` overlap fully, so they count as layers, never as neighbours. `removed` has
 * no parent: its path starts at another root, which is how the guard knows that a view has gone.
 */
const [screen, modal, removed] = [within(root), within(root), within(null, 0, 20)];
const [button, keypad, stepper] = [within(screen, 0, 20), within(screen, 20, 60), within(screen, 60, 90)];
const [one, two] = [within(keypad), within(keypad)];
/**
 * The rows meet at x 15. A tap at 24 is 9 inside `nextRow`, past the `EDGE` of 8, but one at 20 is
 * only 5 inside and counts as a slip.
 */
const [row, nextRow] = [within(screen, -20, 15), within(screen, 15, 50)];
repeatable(keypad);
const voiding = within(screen, -20, 20);
costly(voiding);
repeatable(stepper);
const gonePad = within(null);
typedBlindly(gonePad);
holdsScreens(screen);

type Tap = [view: TouchedView, afterMs: number, x?: number, liftX?: number];

/** Whether the tap is taken. */
function tap(...[view, afterMs, x = 0, liftX = x]: Tap): boolean {
  // Also runs the timer that the previous lift has set, which replaces that tap's time of
  // `Infinity` with the real one.
  vi.advanceTimersByTime(afterMs);
  const isStrayOn = tapGuard.down({ x, y: 0, at: performance.now(), view, joins: false });
  tapGuard.up({ x: liftX, y: 0 });
  // The platform's press comes after the lift.
  return !isStrayOn(view);
}

// The guard's state lives in its module and outlasts each test. This lift is 300 from its landing,
// beyond `REPEAT_REACH`, so `up` clears both `lastTap` and `lastPress`.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  // A drag, after which nothing is a repeat.
  tap(button, 0, 0, 300);
});
afterEach(() => vi.useRealTimers());

// Each row gives the view tapped first, the taps that follow, each timed from the one before, and
// which of those are taken. In "doubtful presses on and on" the costly control is pressed 350, 950
// and 1550 ms after the first tap. The second is past `REPEAT_MS` but still within `DOUBT_MS` of
// `lastPress`, which stray taps leave alone; the third is past both. On an uncovered card, a tap
// 220 ms after a repeat is quick enough to be measured from the first tap, at 520 ms, and is
// taken.
it.each<[string, TouchedView, Tap[], boolean[]]>([
  ['a slow repeat', button, [[button, 450, 20]], [false]],
  ['a second tap after a pause', button, [[button, 520]], [true]],
  ['a doubtful second press where a costly control has come up', removed, [[voiding, 1_100, 4]], [false]],
  ['a press on a costly control beside the first', removed, [[voiding, 700, 40]], [true]],
  ['a press on a costly control once staff can have read it', removed, [[voiding, 1_300, 4]], [true]],
  [
    'doubtful presses on and on',
    removed,
    [
      [voiding, 350],
      [voiding, 600],
      [voiding, 600],
    ],
    [false, false, true],
  ],
  ['a quick tap on a neighbour', button, [[one, 50, 40]], [true]],
  ['a quick tap on the next row', row, [[nextRow, 150, 24]], [true]],
  ['a repeat that slips over the edge of a row', row, [[nextRow, 150, 20]], [false]],
  ['a wide repeat on the same control', button, [[button, 250, 40]], [false]],
  ['a wide repeat on what has opened', button, [[within(modal, 30, 50), 250, 40]], [false]],
  ['a wide repeat on what has been uncovered', removed, [[one, 250, 40]], [false]],
  ['a quick tap elsewhere in what has opened', button, [[modal, 50, 50]], [true]],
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
    'quick taps on a card that a dialog has uncovered',
    removed,
    [
      [one, 300],
      [one, 220],
      [one, 150],
    ],
    [false, true, true],
  ],
  [
    'a drumming finger on a card that a dialog has uncovered',
    removed,
    [
      [one, 400],
      [one, 400],
      [one, 300],
      [one, 520],
    ],
    [false, false, false, true],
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
    'typing that outlasts its keypad',
    within(gonePad),
    [
      [button, 300, 300],
      [keypad, 300, 500],
      [one, 520, 300],
    ],
    [false, false, true],
  ],
  [
    'dishes beside where a keypad has been',
    within(gonePad),
    [
      [button, 100, 1100],
      [one, 300, 30],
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
  // The timer after the lift reads this time, so the next tap comes 0 ms after the work's end.
  // Measured from the lift it would be 2000 ms late, and taken.
  const busyUntil = performance.now() + 2_000;
  vi.spyOn(performance, 'now').mockReturnValue(busyUntil);
  expect(tap(button, 1)).toBe(false);
  vi.restoreAllMocks();
});

it('judges a repeat by the view that it comes to press, as that view is then', () => {
  const lever = within(screen);
  repeatableIf(true)(lever);
  tap(lever, 0);
  // No timer has run since the tap, so its time is still `Infinity` and any touch near it falls
  // within the pause. Only `repeatable` lets the lever through.
  const isStrayOn = tapGuard.down({ x: 0, y: 0, at: performance.now(), view: lever, joins: false });
  expect([lever, modal].map(isStrayOn)).toEqual([false, true]);
  repeatableIf(false)(lever);
  expect(isStrayOn(lever)).toBe(true);
});

it.each([
  [400, false],
  [1_100, true],
])('judges a third tap %i ms after a repeat whose lift went unheard', (afterMs, taken) => {
  tap(button, 0);
  vi.advanceTimersByTime(300);
  // With no `up`, the guard assumes a lift 500 ms after this landing, at 800 ms. The third tap
  // comes at 700 or 1400 ms, so just the second case is past the pause.
  tapGuard.down({ x: 0, y: 0, at: performance.now(), view: button, joins: false });
  expect(tap(one, afterMs)).toBe(taken);
});

it.each([
  ['a press that slid within its control', false, false],
  ['a drag', true, true],
])('judges a tap that follows on %s', (_, takenOver, taken) => {
  tapGuard.down({ x: 0, y: 0, at: performance.now(), view: row, joins: false });
  // The slide of 40 exceeds `REPEAT_REACH`. It still counts as a tap, ending at x 40, if nothing
  // took the touch over; otherwise it clears the last tap.
  tapGuard.up({ x: 40, y: 0 }, takenOver);
  expect(tap(modal, 300, 40)).toBe(taken);
});

it('takes no tap from a touch that has had a second finger, even on a stepper', () => {
  for (const joins of [false, true])
    tapGuard.down({ x: 0, y: 0, at: performance.now(), view: stepper, joins });
  // No key is registered on the stepper, so the joined touch types nothing and leaves no last tap.
  // The next one, 50 ms later, is therefore no repeat.
  tapGuard.up({ x: 0, y: 0 });
  expect(tapGuard.isStray()).toBe(true);
  expect(tap(stepper, 50)).toBe(true);
});

it('types every key that thumbs press together, in the order in which they came down', () => {
  const typed: number[] = [];
  const spots = [10, 50, 90];
  for (const x of spots) typesWith(() => typed.push(x))(within(keypad, x - 10, x + 10));
  // Android reports every finger on the view that the first one touched.
  for (const x of spots) tapGuard.down({ x, y: 0, at: performance.now(), view: one, joins: x !== 10 });
  // The first two keys were typed as the next finger landed. The first lift types the third, and
  // `typed` keeps the later lifts from typing it again.
  for (const x of [50, 10, 90]) tapGuard.up({ x, y: 0 });
  expect(typed).toEqual(spots);
  expect(tap(modal, 100, 90)).toBe(false);
});

// The card is marked as changed halfway through its glide, at 150 ms, and takes no tap until 400
// ms later, at 550. A tap of staff's own does not exempt a view that glides without `appears`.
it.each([
  [100, 'another device', true],
  [200, 'another device', false],
  [500, 'another device', false],
  [600, 'another device', true],
  [200, 'their last tap', false],
])('judges a tap on a card %i ms after it has begun to glide by %s', (afterMs, mover, taken) => {
  const card = within(screen);
  const { result, rerender } = renderHook(({ place }) => useShifting([place], { glideMs: 300 }), {
    initialProps: { place: 'first' },
  });
  // Set after mounting, so the first run of the effect finds no view and marks nothing.
  result.current.current = card as unknown as View;
  vi.advanceTimersByTime(1_000);
  if (mover === 'their last tap') tap(modal, 0, 500);
  rerender({ place: 'second' });
  expect(tap(card, afterMs)).toBe(taken);
});

it.each([
  [200, false],
  [600, true],
])('judges a tap on a card %i ms after it has come among others that glide', (afterMs, taken) => {
  const card = within(screen);
  // The ref is set before the effects run.
  renderHook(() => {
    // With `glideMs` the hook compares its first forms with an empty list, so even mounting counts
    // as a change, again blocking taps from 150 to 550 ms.
    const ref = useShifting(['first'], { glideMs: 300 });
    ref.current = card as unknown as View;
  });
  expect(tap(card, afterMs)).toBe(taken);
});

it.each([
  [100, false],
  [500, false],
  [750, true],
])('judges a tap on a card %i ms after it has begun to come up', (afterMs, taken) => {
  const card = within(screen);
  // With `appears` the card is marked at once and again at 300 ms, half its glide. The two spells
  // of 400 ms overlap, so it is blocked until 700.
  const { result, rerender } = renderHook(({ rows }) => useShifting(rows, { appears: true, glideMs: 600 }), {
    initialProps: { rows: [] as string[] },
  });
  result.current.current = card as unknown as View;
  rerender({ rows: ['shown'] });
  expect(tap(card, afterMs)).toBe(taken);
});

// Last, since the clock begins anew with each test.
it.each<[string, TouchedView | undefined, TouchedView, number, boolean]>([
  ['a row just after its list has changed', screen, row, 350, false],
  ['the list once staff can have seen it', screen, row, 450, true],
  ['what lies outside the list', screen, modal, 50, true],
  ['a key just after the screens have changed', undefined, one, 350, false],
  ['a notice beside them', undefined, modal, 50, true],
])('judges a tap on %s', (_, changed, view, afterMs, taken) => {
  // Without a view this marks `screen`, which `holdsScreens` was given. `modal` is its sibling, so
  // no path from there meets the mark.
  changedUnasked(changed);
  expect(tap(view, afterMs)).toBe(taken);
});

it.each([
  ['where the keyboard was, after a touch that has sent it away', -10, 300, 250, true],
  ['on what the keyboard covered', -10, 700, 300, false],
  ['beside it', 10, 700, 300, true],
  ['there, once staff can have seen it', -10, 700, 450, true],
])('judges a tap %s', (_, keyboardTop, goneAfterMs, afterMs, taken) => {
  tap(modal, 0, 500);
  vi.advanceTimersByTime(goneAfterMs);
  // A tap at y 0 lies on the keyboard if its top is -10, but above it if that is 10. Gone 300 ms
  // after the app's last tap, the keyboard is not recorded at all; after 700 ms it is, and blocks
  // taps for 400.
  keyboardGone(keyboardTop);
  expect(tap(button, afterMs)).toBe(taken);
});

it('knows what has changed under a finger that is still down', () => {
  const list = within(root);
  // The finger is on a child, and the change is reported for the list around it: the whole path to
  // the root is searched.
  tapGuard.down({ x: 0, y: 0, at: performance.now(), view: within(list), joins: false });
  expect(hasChangedUnderFinger()).toBe(false);
  vi.advanceTimersByTime(100);
  changedUnasked(list);
  expect(hasChangedUnderFinger()).toBe(true);
  tapGuard.up({ x: 0, y: 0 });
  expect(hasChangedUnderFinger()).toBe(false);
});
