import type { TapGesture } from 'react-native-gesture-handler';
import { makeMutable } from 'react-native-reanimated';
import type { Finger, TouchedView, TouchJudge } from '@/platform/TouchGate';
import { focusedTextInput } from '@/platform/touches';
import { isWithinReach, repeats, type TimedSpot } from './repeatRule';

const repeatableViews = new WeakSet<object>();

/** As a `ref`: every tap on this view counts, as on a keypad or a stepper, for as long as nothing covers it. */
export function repeatable(view: object | null) {
  if (!view) return;
  repeatableViews.add(view);
  return () => void repeatableViews.delete(view);
}

function repeatableAround(touched: TouchedView): TouchedView | null {
  let view: TouchedView | null = touched;
  while (view && !repeatableViews.has(view)) view = view.parentNode;
  return view;
}

interface Touch extends Finger {
  stray: boolean;
  /** The repeatable view that it pressed. */
  counter: TouchedView | null;
}

let touch: Touch | null = null;
let lastTap: Touch | null = null;
const lastTapOnUI = makeMutable<TimedSpot | null>(null);

function isMeantTwice({ view, counter }: Omit<Touch, 'stray'>, first: Touch | null): boolean {
  if (!first || first.stray) return false;
  const selectsText = view === first.view && view === focusedTextInput();
  return selectsText || (counter !== null && counter === first.counter);
}

/**
 * A hasty finger does one thing. A tap that repeats the last one is stray, whatever has come under the finger
 * meanwhile, unless both fall on one `repeatable` view. So is a touch that has had a second finger.
 */
export const tapGuard: TouchJudge = {
  down(finger) {
    const next = { ...finger, counter: repeatableAround(finger.view) };
    touch = { ...next, stray: finger.joins || (repeats(finger, lastTap) && !isMeantTwice(next, lastTap)) };
  },

  up(point) {
    const wasTap = touch && !touch.joins && isWithinReach(touch, point);
    const tap = touch && wasTap ? { ...touch, ...point, at: 0 } : null;
    lastTap = tap;
    if (!tap) return;
    const countFromNow = () => {
      tap.at = performance.now();
      lastTapOnUI.set({ ...point, at: tap.at });
    };
    countFromNow();
    // And again once the tap's work is done: until then, nobody can have seen what it brought.
    setTimeout(countFromNow);
  },

  isStray: () => touch?.stray ?? false,
};

/**
 * A recogniser's taps bypass the gate. One that acts on the main thread asks `tapGuard.isStray()` there; this is
 * for one that acts on the UI thread, and cannot wait for the verdict.
 */
export function onFreshTap(gesture: TapGesture, act: () => void): TapGesture {
  const isRepeat = makeMutable(false);
  return gesture
    .onBegin(({ absoluteX: x, absoluteY: y }) => {
      'worklet';
      isRepeat.set(repeats({ x, y, at: performance.now() }, lastTapOnUI.get()));
    })
    .onEnd(({ absoluteX: x, absoluteY: y }, recognised) => {
      'worklet';
      if (!recognised) return;
      lastTapOnUI.set({ x, y, at: performance.now() });
      if (!isRepeat.get()) act();
    });
}
