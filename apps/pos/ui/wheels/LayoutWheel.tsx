import type { ReactNode } from 'react';
import { View } from 'react-native';
import { layout } from '../layout';
import { themedStyles } from '../theme/themedStyles';
import { Drum } from './Drum';
import { SMALL_HORIZONTAL_FACE, SMALL_VERTICAL_FACE } from './drumFaces';

interface LayoutWheelProps<Value> {
  /** At least one. */
  values: readonly Value[];
  value: Value;
  /** Called once a turn has ended, also on the same value. The wheel returns to `value` unless it is adopted. */
  onChange(value: Value): void;
  renderValue(value: Value): ReactNode;
  horizontal?: boolean;
  /** Of a vertical wheel. */
  width?: number;
  disabled?: boolean;
  label: string;
  /** What a screen reader says for the value, when that is not the value itself. */
  valueText?: string;
}

const VERTICAL = { face: SMALL_VERTICAL_FACE, rowSize: 23, height: 69 };
const HORIZONTAL = { face: SMALL_HORIZONTAL_FACE, rowSize: 38, width: 114, height: 54 };

/** A small looping wheel of three slots, with the chosen value framed in the middle one. */
export function LayoutWheel<Value extends string>({
  values,
  value,
  onChange,
  renderValue,
  horizontal = false,
  width = 65,
  disabled = false,
  label,
  valueText = value,
}: LayoutWheelProps<Value>) {
  const styles = useStyles();
  const shape = horizontal ? HORIZONTAL : { ...VERTICAL, width };
  return (
    <View style={{ width: shape.width, height: shape.height }}>
      <View style={[layout.decoration, layout.centered]}>
        <View style={[styles.frame, horizontal ? styles.square : styles.band]} />
      </View>
      <Drum
        stride={3}
        {...shape}
        loop
        count={values.length}
        index={Math.max(0, values.indexOf(value))}
        horizontal={horizontal}
        carrySeconds={0.1}
        disabled={disabled}
        label={label}
        valueText={valueText}
        onRest={(row) => onChange(values[row] ?? value)}
        renderRow={(row) => renderValue(values[row] ?? value)}
      />
    </View>
  );
}

const useStyles = themedStyles(({ dark }) => ({
  frame: {
    borderWidth: 1,
    backgroundColor: dark ? 'rgba(255,255,255,0.05)' : 'rgba(255,255,255,0.5)',
    borderColor: dark ? 'rgba(255,255,255,0.05)' : 'rgba(255,255,255,0.8)',
  },
  band: { width: '100%', height: VERTICAL.rowSize, borderRadius: 8 },
  square: { width: 42, height: 42, borderRadius: 7 },
}));
