import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { adjustableProps, onWheelStep, type Step } from '@/platform/adjustable';
import { layout } from '../layout';
import { distanceOf, indexAt, type Ring, slotsOf } from './drumGeometry';
import { type DrumMotionProps, useDrumMotion } from './useDrumMotion';

export interface DrumFace {
  /** Rows this far from the centre line have faded away. */
  reach: number;
  /** A worklet: the opacity and transforms of a row `distance` rows, or `offset` units, after the centre line. */
  rowStyle(distance: number, offset: number): ViewStyle;
}

interface DrumProps extends DrumMotionProps {
  face: DrumFace;
  width: number;
  height: number;
  label?: string;
  valueText: string;
  renderRow(index: number): ReactNode;
}

/** Drawn out of sight on either side during a turn: a stride, and these more for while React catches up. */
const SPARE_ROWS = 2;

interface DrumRowProps {
  slot: number;
  slots: Ring;
  position: SharedValue<number>;
  rowSize: number;
  face: DrumFace;
  children: ReactNode;
}

function DrumRow({ slot, slots, position, rowSize, face, children }: DrumRowProps) {
  const { reach, rowStyle } = face;
  const look = useAnimatedStyle(() => {
    const distance = distanceOf(slot, position.value, slots);
    // The same flat style every frame, so that rows out of sight cost no update.
    return Math.abs(distance) >= reach ? { opacity: 0 } : rowStyle(distance, distance * rowSize);
  });
  return (
    <Animated.View style={[layout.decoration, layout.centered, styles.row, look]}>{children}</Animated.View>
  );
}

/** What every wheel is made of. Its rows are placed round the drum; with a `stride`, a turn draws only a window. */
export function Drum({ face, width, height, label, valueText, renderRow, ...motion }: DrumProps) {
  const { index, count, rowSize, disabled, onRelease, onRest, stride = Infinity } = motion;
  const { ring, position, turning, passedRow, pan, turnBy } = useDrumMotion(motion);
  const slots = useMemo(() => slotsOf(ring, face.reach), [ring, face]);
  const box = useRef<View>(null);
  useEffect(() => (box.current ? onWheelStep(box.current, turnBy) : undefined), [turnBy]);

  function adjust(step: Step) {
    if (disabled) return;
    const next = indexAt(index + step, ring);
    onRelease?.(next);
    onRest?.(next);
  }

  const reach = turning ? face.reach + stride + SPARE_ROWS : face.reach;
  const drawn = Array.from({ length: slots.count }, (_, slot) => slot).filter(
    (slot) => slots.count > count || Math.abs(distanceOf(slot, turning ? passedRow : index, slots)) <= reach,
  );

  return (
    <View
      ref={box}
      {...adjustableProps(adjust)}
      aria-label={label}
      aria-valuetext={valueText}
      aria-disabled={disabled}
      style={{ width, height }}
    >
      <GestureDetector gesture={pan}>
        <View aria-hidden collapsable={false} style={styles.face}>
          {drawn.map((slot) => (
            <DrumRow key={slot} slot={slot} slots={slots} position={position} rowSize={rowSize} face={face}>
              {renderRow(slot % count)}
            </DrumRow>
          ))}
        </View>
      </GestureDetector>
    </View>
  );
}

const styles = StyleSheet.create({
  face: { flex: 1, overflow: 'hidden' },
  row: { backfaceVisibility: 'hidden' },
});
