/*
 * Defines how wheel rows look as they move away from the centre line. Each face pairs a reach with
 * a worklet that turns a row's signed, often fractional distance into opacity and transforms.
 * Opacity tables end in 0 exactly at the reach, where the drum switches to a fixed hidden style,
 * so rows vanish without a jump.
 */
import { interpolate } from 'react-native-reanimated';
import type { DrumFace } from './Drum';

/** Reads a table of values for rows 0, 1, 2… away from the centre line, in either direction. */
function atDistance(distance: number, values: number[]): number {
  'worklet';
  const rows = values.map((_, row) => row);
  // Distances between whole rows are blended: 0.5 in [1, 0.72, 0.32, 0] gives 0.86. Clamping holds
  // the last value beyond the table.
  return interpolate(Math.abs(distance), rows, values, 'clamp');
}

/** The same for a value whose sign follows the side of the centre line. */
function mirrored(distance: number, values: number[]): number {
  'worklet';
  return Math.sign(distance) * atDistance(distance, values);
}

export const PICKER_FACE: DrumFace = {
  reach: 3,
  rowStyle: (distance, offset) => {
    'worklet';
    // The outer rows are drawn inwards: with rows of 38, distance 2 gives 76 - 8 = 68, and
    // distance -2 gives -68.
    return {
      opacity: atDistance(distance, [1, 0.72, 0.32, 0]),
      transform: [
        { translateY: offset + mirrored(distance, [0, 0, -8, -23]) },
        { perspective: 240 },
        { rotateX: `${(-18 * distance).toFixed(2)}deg` },
        { scale: atDistance(distance, [1, 0.945, 0.89, 0.84]) },
      ],
    };
  },
};

export const SMALL_VERTICAL_FACE: DrumFace = {
  reach: 2,
  rowStyle: (distance, offset) => {
    'worklet';
    return {
      opacity: atDistance(distance, [1, 0.4, 0]),
      transform: [
        { translateY: offset - 4 * distance },
        { perspective: 160 },
        { rotateX: `${mirrored(distance, [0, -35, -65]).toFixed(2)}deg` },
      ],
    };
  },
};

export const SMALL_HORIZONTAL_FACE: DrumFace = {
  reach: 2,
  rowStyle: (distance, offset) => {
    'worklet';
    return {
      opacity: atDistance(distance, [1, 0.4, 0]),
      transform: [
        { translateX: offset },
        { perspective: 240 },
        { rotateY: `${(18 * distance).toFixed(2)}deg` },
      ],
    };
  },
};
