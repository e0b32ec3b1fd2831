/*
 * Turns a touch along a track into a number in steps. While the finger moves, only the number
 * shown here changes, and the owner hears of the result once, on release. Accessibility steps
 * bypass the drag and start from `value`. `dragged` holds the number under the finger and is null
 * between drags, which is how the other parts know whether one is going on.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import { clamp } from '@/lib/clamp';
import { adjustableProps } from '@/platform/adjustable';
import { cancelPress } from '@/platform/touches';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useStableCallback } from '@/ui/useStableCallback';
import { DISABLED, printingThemes } from './printingTheme';
import { Hint } from './texts';

const THUMB = 24;
/**
 * The ends have no tick. With the default range of 0 to 8 each tick stands on a whole number, but
 * with another range they still mark eighths of the track.
 */
const TICKS = [1, 2, 3, 4, 5, 6, 7].map((eighth) => eighth / 8);

interface PaperFeedSliderProps {
  value: number;
  /** Once for a drag, when the finger lifts. */
  onChange(value: number): void;
  /** For a scroll area around it, which should stand still meanwhile. */
  onSlidingChange(sliding: boolean): void;
  disabled?: boolean;
  minimum?: number;
  maximum?: number;
  step?: number;
  label?: string;
  /** Without the texts above and below the track. */
  compact?: boolean;
}

const percent = (fraction: number) => `${fraction * 100}%` as const;

/**
 * Only draws, and lets touches through to the area around it. At a fraction of 0.5 the ticks up to
 * 4/8 lie on the fill and take the passed colour.
 */
function Track({ fraction }: { fraction: number }) {
  const styles = useStyles();
  return (
    <View style={styles.track}>
      <View style={[styles.fill, { width: percent(fraction) }]} />
      {TICKS.map((tick) => (
        <View
          key={tick}
          style={[styles.tick, tick <= fraction && styles.passedTick, { left: percent(tick) }]}
        />
      ))}
      <View style={[styles.thumb, { left: percent(fraction) }]} />
    </View>
  );
}

/** A slider in steps. Unless told otherwise, of a printer's extra feed lines. */
export function PaperFeedSlider({
  value,
  onChange,
  onSlidingChange,
  disabled = false,
  minimum = 0,
  maximum = 8,
  step = 1,
  label = 'Extra paper feed',
  compact = false,
}: PaperFeedSliderProps) {
  const styles = useStyles();
  const [{ width }, onLayout] = useMeasuredSize();
  const [shown, setShown] = useState(value);
  // A ref, because `release` needs the latest number at once, without waiting for a render.
  const dragged = useRef<number | null>(null);
  const range = maximum - minimum;
  // Rounding to hundredths removes floating-point remainders: three steps of 0.1 give
  // 0.30000000000000004, which becomes 0.3. A step finer than 0.01 would be lost.
  const bounded = (raw: number) => clamp(Math.round(raw * 100) / 100, minimum, maximum);

  // While its owner saves, the thumb stays where it was dropped.
  useEffect(() => {
    // A value that arrives during a drag must not pull the thumb from under the finger. `disabled`
    // is a dependency so that the thumb takes up `value` again when saving ends, even if the value
    // is still the old one.
    if (!disabled && dragged.current === null) setShown(value);
  }, [value, disabled]);

  function report(next: number) {
    // Letting go at the current value, or stepping past an end, reports nothing.
    if (!disabled && next !== value) onChange(next);
  }

  const follow = useStableCallback(({ x }: { x: number }) => {
    // Without a track longer than the thumb, the division below would give no usable fraction.
    // `dragged` then stays null, and `release` does nothing either.
    if (width <= THUMB) return;
    // Has to come before `dragged` is set, so that the owner is told once per drag.
    if (dragged.current === null) onSlidingChange(true);
    // The centre of the thumb travels from 12 to `width` − 12. In an area 224 wide, a touch at 130
    // gives 118 / 200 = 0.59, which on the default range is 4.72 and so step 5. Touches beyond the
    // ends are clamped by `bounded`.
    const fraction = (x - THUMB / 2) / (width - THUMB);
    dragged.current = bounded(minimum + Math.round((fraction * range) / step) * step);
    setShown(dragged.current);
  });

  const release = useStableCallback(() => {
    const dropped = dragged.current;
    // A gesture also finalizes when it is cancelled or never began, so only one that moved the
    // thumb is reported.
    if (dropped === null) return;
    dragged.current = null;
    onSlidingChange(false);
    report(dropped);
  });

  // The callbacks are stable, so the gesture is built anew only when `disabled` changes and not in
  // the middle of a drag. They set React state and therefore run on the JS thread. With no minimum
  // distance, a mere tap moves the thumb too.
  const drag = useMemo(
    () =>
      Gesture.Pan()
        .runOnJS(true)
        .enabled(!disabled)
        .minDistance(0)
        .onBegin(follow)
        .onStart(cancelPress)
        .onUpdate(follow)
        .onFinalize(release),
    [disabled, follow, release],
  );

  const lines = shown === 1 ? 'line' : 'lines';
  return (
    <View style={disabled && DISABLED}>
      {!compact && (
        <View style={[layout.row, styles.spread]}>
          <SmallText>Extra feed</SmallText>
          <Text size={14}>{`${shown} ${lines}`}</Text>
        </View>
      )}
      <GestureDetector gesture={drag}>
        <View
          {...adjustableProps((direction) => report(bounded(value + direction * step)))}
          aria-label={label}
          aria-disabled={disabled}
          aria-valuemin={minimum}
          aria-valuemax={maximum}
          aria-valuenow={shown}
          aria-valuetext={compact ? String(shown) : `${shown} extra ${lines}`}
          onLayout={onLayout}
          style={styles.touchArea}
        >
          <Track fraction={(shown - minimum) / range} />
        </View>
      </GestureDetector>
      {!compact && (
        <View style={[layout.row, styles.spread, styles.bounds]}>
          <Hint>{minimum}</Hint>
          <Hint>{maximum}</Hint>
        </View>
      )}
    </View>
  );
}

/**
 * The side padding of half a thumb keeps the thumb inside the area at both ends. `follow`
 * subtracts the same amount, so the two have to change together. The thumb's top of 2 − 12 centres
 * it on the track, which is 4 high.
 */
const useStyles = themedStyles(({ colors, mode, dark }) => ({
  spread: { justifyContent: 'space-between' },
  bounds: { paddingHorizontal: 8 },
  touchArea: { height: 44, justifyContent: 'center', paddingHorizontal: THUMB / 2 },
  track: {
    height: 4,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: printingThemes[mode].track,
    pointerEvents: 'none',
  },
  fill: { height: 4, borderRadius: FULLY_ROUNDED, backgroundColor: dark ? '#FFFFFF' : colors.primaryUI },
  tick: {
    position: 'absolute',
    width: 1,
    height: 4,
    backgroundColor: dark ? 'rgba(0, 0, 0, 0.5)' : 'rgba(0, 0, 0, 0.2)',
  },
  passedTick: dark ? {} : { backgroundColor: 'rgba(255, 255, 255, 0.5)' },
  thumb: {
    position: 'absolute',
    top: 2 - THUMB / 2,
    width: THUMB,
    height: THUMB,
    marginLeft: -THUMB / 2,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: '#FFFFFF',
    boxShadow: '0px 0px 0px 1px rgba(0, 0, 0, 0.1)',
  },
}));
