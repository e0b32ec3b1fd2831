/*
 * Runs a drawer's life from entrance to `onBack` on one shared value, so that the slide itself
 * needs no render. Mounting opens it; afterwards the owner's props or `dismiss` start a close or
 * turn one back. The guard numbers each close, and `onBack` is called only if that number is still
 * current when the exit ends. Whatever reopens or removes the drawer must therefore invalidate the
 * guard.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useStableCallback } from '../useStableCallback';
import {
  POS_SIDE_DRAWER_ENTRANCE_DURATION,
  POS_SIDE_DRAWER_EXIT_DURATION,
  posSideDrawerEntranceEasing,
  posSideDrawerExitEasing,
} from './drawerMotion';
import { createDrawerTransitionGuard } from './drawerTransitionGuard';

export interface DrawerSlideProps {
  /** Called once, when a close has finished. */
  onBack(): void;
  onDismissStart?(): void;
  /** A new value reopens the drawer, also in the middle of its exit. */
  openRequest?: unknown;
  /** True asks for a close; false cancels one in progress. */
  closeRequested?: boolean;
  animated?: boolean;
  /** Read once, at mount. */
  animateEntrance?: boolean;
  /** Runs from 0 (outside) to 1 (in), so that the owner can move other things with the drawer. */
  animationProgress?: SharedValue<number>;
}

const ENTRANCE = { duration: POS_SIDE_DRAWER_ENTRANCE_DURATION, easing: posSideDrawerEntranceEasing };
const EXIT = { duration: POS_SIDE_DRAWER_EXIT_DURATION, easing: posSideDrawerExitEasing };

export function useDrawerSlide({
  onBack,
  onDismissStart,
  openRequest,
  closeRequested,
  animated = true,
  animateEntrance = true,
  animationProgress,
}: DrawerSlideProps) {
  // Kept from the first render: the mount effect depends on it, and a later change would run that
  // effect's cleanup and open the drawer again.
  const [entersSliding] = useState(animated && animateEntrance);
  const ownProgress = useSharedValue(entersSliding ? 0 : 1);
  const progress = animationProgress ?? ownProgress;
  const [guard] = useState(createDrawerTransitionGuard);
  // Starts as the first value, so mounting does not count as a new open request.
  const seenOpenRequest = useRef(openRequest);

  // Invalidating comes first, so that an exit whose end is already on its way to `finishClose` is
  // refused there. Setting `progress` then replaces a running exit from wherever it has got to.
  const open = useStableCallback((sliding: boolean) => {
    guard.invalidate();
    progress.value = sliding ? withTiming(1, ENTRANCE) : 1;
  });

  const finishClose = useStableCallback((request: number) => {
    if (guard.finishClose(request)) onBack();
  });

  const dismiss = useStableCallback(() => {
    const request = guard.beginClose();
    if (request === null) return;
    onDismissStart?.();
    if (!animated) return finishClose(request);
    // The callback runs on the UI thread, hence the hop back for `finishClose`. An exit that was
    // replaced ends with `finished` false and reports nothing.
    progress.value = withTiming(0, EXIT, (finished) => {
      if (finished) scheduleOnRN(finishClose, request);
    });
  });

  // A layout effect runs before the plain effect below, so a drawer mounted with `closeRequested`
  // opens first and closes after; the other way round, `open` would cancel the close. The cleanup
  // sets 0 so that an owner's `animationProgress` does not stay at open once the drawer is gone.
  useLayoutEffect(() => {
    open(entersSliding);
    return () => {
      guard.invalidate();
      progress.value = 0;
    };
  }, [open, entersSliding, guard, progress]);

  useEffect(() => {
    // Only an explicit false withdraws a close; undefined leaves one started by `dismiss` alone.
    // Reopening is tested first, so going from request 1 to 2 opens the drawer even while
    // `closeRequested` is true.
    const reopens = openRequest !== seenOpenRequest.current || (closeRequested === false && guard.closing);
    seenOpenRequest.current = openRequest;
    if (reopens) open(animated);
    else if (closeRequested) dismiss();
  }, [openRequest, closeRequested, animated, guard, open, dismiss]);

  return { progress, dismiss };
}
