import { useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import {
  cancelAnimation,
  Easing,
  useAnimatedReaction,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { clamp } from '@/lib/clamp';
import type { Step } from '@/platform/adjustable';
import { cancelPress } from '@/platform/touches';
import { useFingerPause } from '../useFingerPause';
import { useStableCallback } from '../useStableCallback';
import { indexAt, limitPosition } from './drumGeometry';

export interface DrumMotionProps {
  count: number;
  loop: boolean;
  /** The row it stands on whenever the user is not turning it. */
  index: number;
  rowSize: number;
  horizontal?: boolean;
  disabled: boolean;
  /** A fling carries as far as its release speed would in this long. */
  carrySeconds: number;
  /** The user has let go, and the wheel is heading for this row. */
  onRelease?(index: number): void;
  /** The user's turn has ended on this row. */
  onRest?(index: number): void;
  /** React hears where a turn has got to after more than this many rows. Without it, only of its start and end. */
  stride?: number;
}

/** Less than a list's slop, so that a wheel inside a list gets the drag. */
const DRAG_SLOP = 4;
const CROSS_SLOP = 12;
const easing = Easing.out(Easing.cubic);

/** Drag, fling and settle, all on the UI thread. React hears only of a turn's start, strides, release and end. */
export function useDrumMotion(props: DrumMotionProps) {
  const { count, loop, index, rowSize, horizontal = false, disabled, carrySeconds, stride = count } = props;
  const ring = useMemo(() => ({ count, loop }), [count, loop]);
  const position = useSharedValue(index);
  /** The row that a turn is heading for; null at rest. */
  const goal = useSharedValue<number | null>(null);
  const { noteMove, hasPaused } = useFingerPause();
  const [turning, setTurning] = useState(false);

  const [passedRow, setPassedRow] = useState(index);
  const reportedRow = useSharedValue(index);
  useAnimatedReaction(
    () => Math.round(position.value),
    (row) => {
      if (stride >= count || Math.abs(row - reportedRow.value) <= stride) return;
      reportedRow.value = row;
      scheduleOnRN(setPassedRow, row);
    },
  );

  useLayoutEffect(() => {
    if (turning) return;
    const current = position.value;
    // A list that has shrunk may have left it beyond the last row.
    const isInPlace = indexAt(current, ring) === index && limitPosition(current, ring) === current;
    if (!isInPlace) position.value = index;
  }, [turning, index, ring, position]);

  const release = useStableCallback((row: number) => props.onRelease?.(row));
  const rest = useStableCallback((row: number) => {
    props.onRest?.(row);
    setTurning(false);
  });

  const glideTo = useCallback(
    (wanted: number) => {
      'worklet';
      const target = Math.round(limitPosition(wanted, ring));
      const row = indexAt(target, ring);
      const duration = clamp(200 * Math.sqrt(Math.abs(target - position.value)), 160, 900);
      goal.value = target;
      scheduleOnRN(release, row);
      position.value = withTiming(target, { duration, easing }, (finished) => {
        if (!finished) return;
        goal.value = null;
        scheduleOnRN(rest, row);
      });
    },
    [ring, position, goal, release, rest],
  );

  const pan = useMemo(() => {
    const gesture = Gesture.Pan()
      .enabled(!disabled)
      .onBegin(() => cancelAnimation(position))
      .onStart(() => {
        goal.value = position.value;
        scheduleOnRN(setTurning, true);
        scheduleOnRN(cancelPress);
      })
      .onChange(({ changeX, changeY }) => {
        noteMove();
        position.value = limitPosition(position.value - (horizontal ? changeX : changeY) / rowSize, ring);
      })
      // Also runs for a touch that only caught a turning wheel.
      .onFinalize(({ velocityX, velocityY }, dragged) => {
        if (goal.value === null) return;
        const velocity = dragged && !hasPaused() ? (horizontal ? velocityX : velocityY) : 0;
        glideTo(position.value - (velocity * carrySeconds) / rowSize);
      });
    return horizontal
      ? gesture.activeOffsetX([-DRAG_SLOP, DRAG_SLOP]).failOffsetY([-CROSS_SLOP, CROSS_SLOP])
      : gesture.activeOffsetY([-DRAG_SLOP, DRAG_SLOP]).failOffsetX([-CROSS_SLOP, CROSS_SLOP]);
  }, [disabled, horizontal, rowSize, carrySeconds, ring, position, goal, glideTo, noteMove, hasPaused]);

  const turnBy = useStableCallback((step: Step) => {
    if (disabled) return;
    setTurning(true);
    glideTo((goal.value ?? position.value) + step);
  });

  return { ring, position, turning, passedRow, pan, turnBy };
}
