import type { TapGesture } from 'react-native-gesture-handler';
import { makeMutable } from 'react-native-reanimated';
import type { Finger, TouchedView, TouchJudge } from '@/platform/TouchGate';
import { focusedTextInput } from '@/platform/touches';
import { pressKeyAt } from './keys';
import {
  type Box,
  DOUBT_MS,
  depthWithin,
  EDGE,
  EXPECTED_MS,
  isWithinReach,
  QUICK_MS,
  REPEAT_MS,
  REPEAT_REACH,
  repeats,
  type Spot,
  type TimedSpot,
  UNSEEN_MS,
  WIDE_REACH,
} from './repeatRule';

const LONGEST_TAP_MS = 500;
/** A layer that staff close may take this long to leave: the charge screen 700 ms, and more on a busy tablet. */
const LONGEST_EXIT_MS = 1_100;

const repeatableViews = new WeakSet<object>();

/** As a `ref`: every tap on this view counts, as on a keypad or a stepper, for as long as nothing covers it. */
export function repeatable(view: object | null) {
  if (view) repeatableViews.add(view);
}

// A ref of its own, since the browser's views never run a ref's clean-up.
function notRepeatable(view: object | null) {
  if (view) repeatableViews.delete(view);
}

/** For a view that is `repeatable` only at times. */
export const repeatableIf = (condition: boolean) => (condition ? repeatable : notRepeatable);

const costlyViews = new WeakSet<object>();

/** As a `ref`: nothing undoes a press here, so it takes none that may be a doubtful second one on what lay here before. */
export function costly(view: object | null) {
  if (view) costlyViews.add(view);
}

function notCostly(view: object | null) {
  if (view) costlyViews.delete(view);
}

/** For a view that is `costly` only at times. */
export const costlyIf = (condition: boolean) => (condition ? costly : notCostly);

const isCostly = (touched: TouchedView) => pathTo(touched).some((view) => costlyViews.has(view));

/** Each with where it lay when it was last typed on. */
const blindlyTypedOn = new WeakMap<object, Box | null>();

/** The same on a keypad that staff need not look at, so that their typing may outlast it. The rest then presses nothing. */
export function typedBlindly(view: object | null) {
  repeatable(view);
  if (view) blindlyTypedOn.set(view, null);
}

/** The view and those around it, from the root inwards. */
function pathTo(touched: TouchedView): TouchedView[] {
  const path: TouchedView[] = [];
  for (let view: TouchedView | null = touched; view; view = view.parentNode) path.unshift(view);
  return path;
}

/** Of two views on the screen, each path begins at the same root. */
const isGone = (view: TouchedView | undefined, shown: TouchedView) =>
  view !== undefined && pathTo(view)[0] !== pathTo(shown)[0];

const repeatableAround = (touched: TouchedView) =>
  pathTo(touched).findLast((view) => repeatableViews.has(view));

const isWellInside = (box: Box, spot: Spot) => depthWithin(box, spot) >= EDGE;

/**
 * Both are still on the screen, and neither lies in a layer over the other. Of two taps as near as a repeat, each
 * has to be well inside its own: a finger that slips over an edge is not.
 */
function areNeighbours(one: Finger, other: Finger): boolean {
  const [first, second] = [pathTo(one.view), pathTo(other.view)];
  const fork = first.findIndex((view, depth) => view !== second[depth]);
  if (fork < 1) return false;
  const [a, b] = [first[fork]?.getBoundingClientRect(), second[fork]?.getBoundingClientRect()];
  if (!a || !b) return false;
  const overlap = Math.min(
    Math.min(a.right, b.right) - Math.max(a.left, b.left),
    Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top),
  );
  if (overlap >= 1) return false;
  return !isWithinReach(one, other, REPEAT_REACH) || (isWellInside(a, one) && isWellInside(b, other));
}

let screens: object = {};

/** As a `ref`: the view that holds the screens and their bar. Notices lie beside it. */
export function holdsScreens(view: object | null) {
  if (view) screens = view;
}

const unaskedChanges = new WeakMap<object, number>();
let lastChangeAt = -Infinity;

/** Say that something other than a tap has moved or replaced what the view holds, or what the screens show. */
export function changedUnasked(view: object = screens) {
  lastChangeAt = performance.now();
  unaskedChanges.set(view, lastChangeAt);
}

// Most taps are spared the walk to the root.
const isUnseen = ({ view, at }: Finger) =>
  at < lastChangeAt + UNSEEN_MS &&
  pathTo(view).some((each) => at < (unaskedChanges.get(each) ?? -Infinity) + UNSEEN_MS);

let lastKeyboard = { top: Infinity, goneAt: -Infinity };

/**
 * Say that the on-screen keyboard has gone, which reached up to `top`. It hears its own touches, so a second one on its
 * last key lands on what it covered. One that a touch of the app's has sent away leaves no such finger behind.
 */
export function keyboardGone(top: number) {
  const goneAt = performance.now();
  if (!lastTap || goneAt - lastTap.at > REPEAT_MS) lastKeyboard = { top, goneAt };
}

const isMeantForKeyboard = ({ y, at }: Finger) =>
  y >= lastKeyboard.top && at < lastKeyboard.goneAt + UNSEEN_MS;

interface Touch extends Finger {
  stray: boolean;
  /** What the last tap pressed has gone, and has uncovered a repeatable view. */
  uncovers: boolean;
  /** When the last such repeat of it came down. */
  repeatedAt?: number;
  /** The repeatable view that it pressed, or was meant for. */
  counter: TouchedView | undefined;
  /** Whether it pressed a key beside another finger, once that is decided. */
  typed?: boolean;
}

let touch: Touch | null = null;
let isDown = false;
let lastTap: Touch | null = null;
/** The same, but for the stray ones after it: staff who press on and on get their answer in the end. */
let lastPress: Touch | null = null;
const lastTapOnUI = makeMutable<TimedSpot | null>(null);
/** Whether the touch has had a second finger. */
const isJoinedOnUI = makeMutable(false);

/** Whether what changes now may be the doing of staff's last tap. */
export const isAfterTap = () =>
  lastTap !== null && !lastTap.stray && performance.now() - lastTap.at < EXPECTED_MS;

/** Say that a layer over the screens has closed. If it had to wait for an answer, staff may still be tapping on it. */
export function uncovered() {
  if (!lastTap || isAfterTap()) return;
  // They may be on their way to another of its controls, too.
  if (performance.now() - lastTap.at > LONGEST_EXIT_MS) changedUnasked();
  lastTap.at = Math.max(lastTap.at, performance.now());
  lastTapOnUI.set({ x: lastTap.x, y: lastTap.y, at: lastTap.at });
}

function isMeantTwice(view: TouchedView, first: Touch): boolean {
  if (first.stray) return false;
  const selectsText = view === first.view && view === focusedTextInput();
  return selectsText || (first.counter !== undefined && first.counter === repeatableAround(view));
}

/** Staff who go on to tap a card beneath a dialog tap it quickly. A finger that keeps its slow beat means the dialog. */
function lastOfItsBeat(first: Touch | null, { at }: Finger): Touch | null {
  const repeatedAt = first?.repeatedAt;
  return first && repeatedAt && at - repeatedAt > QUICK_MS
    ? { ...first, at: Math.max(first.at, repeatedAt) }
    : first;
}

// Most taps are spared the walks to the root.
const isSlip = (finger: Finger, first: Touch | null, reach: number, pauseMs: number): boolean =>
  first !== null &&
  repeats(finger, first, reach, pauseMs) &&
  !isMeantTwice(finger.view, first) &&
  !areNeighbours(first, finger);

/** While an unlock is slow, staff type their PIN again, and go on for a key or two when the keypad has gone. */
function keypadGoneUnder(finger: Finger, first: Touch | null): TouchedView | undefined {
  const keypad = first?.counter;
  const typedIn = keypad && blindlyTypedOn.get(keypad);
  if (!typedIn || depthWithin(typedIn, finger) < 0 || !repeats(finger, first, Infinity)) return undefined;
  return isGone(keypad, finger.view) ? keypad : undefined;
}

/** Of fingers that are down together, none gets a press from the platform. Each types its key here, in their order. */
function types(finger: Touch): boolean {
  const mayPress = finger.joins || !finger.stray;
  finger.typed ??= mayPress && finger.counter !== undefined && pressKeyAt(finger.counter, finger);
  return finger.typed;
}

/**
 * A hasty finger does one thing. A tap that repeats the last one is stray, whatever has come under the finger
 * meanwhile, unless both fall on one `repeatable` view. So is a touch that has had a second finger, but for keys, and
 * one on what has just changed of itself.
 */
export const tapGuard: TouchJudge = {
  down(finger) {
    const [first, press] = [lastOfItsBeat(lastTap, finger), lastPress];
    const goneKeypad = keypadGoneUnder(finger, first);
    function isStrayOn(view: TouchedView) {
      if (finger.joins || goneKeypad || isMeantForKeyboard(finger)) return true;
      const touched = { ...finger, view };
      const isRepeat = isSlip(touched, first, WIDE_REACH, REPEAT_MS);
      return (
        isRepeat || (isSlip(touched, press, REPEAT_REACH, DOUBT_MS) && isCostly(view)) || isUnseen(touched)
      );
    }
    if (finger.joins || touch?.joins) isJoinedOnUI.set(finger.joins);
    if (finger.joins && touch) types(touch);
    const counter = goneKeypad ?? repeatableAround(finger.view);
    if (counter && !goneKeypad && blindlyTypedOn.has(counter))
      blindlyTypedOn.set(counter, counter.getBoundingClientRect());
    const stray = isStrayOn(finger.view);
    const uncovers = stray && !finger.joins && !goneKeypad && !!counter && isGone(first?.view, finger.view);
    touch = { ...finger, counter, stray, uncovers };
    isDown = true;
    if (uncovers && lastTap) lastTap.repeatedAt = finger.at;
    // On Android the lift goes unheard if the view leaves the screen under the finger.
    if (stray && !finger.joins && !uncovers) lastTap = { ...touch, at: touch.at + LONGEST_TAP_MS };
    return isStrayOn;
  },

  up(point, takenOver = true) {
    isDown = false;
    // Staff who go on to tap a card beneath a dialog lose only what may have been meant for the dialog.
    if (touch?.uncovers) return;
    const mayPress = touch && (!takenOver || isWithinReach(touch, point, REPEAT_REACH));
    const wasTap = mayPress && (!touch?.joins || types(touch));
    // The pause begins once the tap's work is done: until then, nobody can have seen what it brought.
    const tap = touch && wasTap ? { ...touch, ...point, at: Infinity } : null;
    lastTap = tap;
    if (!tap?.stray) lastPress = tap;
    if (!tap) return;
    lastTapOnUI.set({ ...point, at: performance.now() });
    setTimeout(() => {
      tap.at = performance.now();
      lastTapOnUI.set({ ...point, at: tap.at });
    });
  },

  isStray: () => touch?.stray ?? false,
};

/**
 * Whether something other than a tap has changed what the finger is on since it landed. The browser judges a tap again as
 * it clicks. Android does not, and its press comes before the lift.
 */
export const hasChangedUnderFinger = (): boolean => isDown && touch !== null && isUnseen(touch);

/**
 * Whether the finger that is down may hold what it is on. Android takes the press off it when a second one joins; the
 * browser does not.
 */
export const mayHold = (): boolean => !touch?.joins;

/**
 * A recogniser's taps bypass the gate. One that acts on the main thread asks `tapGuard.isStray()` there; this is
 * for one that acts on the UI thread, and cannot wait for the verdict.
 */
export function onFreshTap(gesture: TapGesture, act: () => void): TapGesture {
  const isRepeat = makeMutable(false);
  return gesture
    .onBegin(({ absoluteX: x, absoluteY: y }) => {
      'worklet';
      isRepeat.set(repeats({ x, y, at: performance.now() }, lastTapOnUI.get(), REPEAT_REACH));
    })
    .onEnd(({ absoluteX: x, absoluteY: y }, recognised) => {
      'worklet';
      if (!recognised) return;
      lastTapOnUI.set({ x, y, at: performance.now() });
      if (!isRepeat.get() && !isJoinedOnUI.get()) act();
    });
}
