import { useState } from 'react';
import { Text } from '../Text';
import { Drum } from './Drum';
import { PICKER_FACE } from './drumFaces';

interface WheelPickerProps<Value> {
  values: readonly Value[];
  /** Called as the user lets go, so a button pressed while the wheel still glides gets the final value. */
  onValueChange(value: Value): void;
  initialValue?: Value;
  /** When given, the wheel follows it. */
  selectedValue?: Value;
  formatValue?(value: Value): string;
  loop?: boolean;
  fontSize?: number;
  rowHeight?: number;
  height?: number;
  width?: number;
  disabled?: boolean;
  accessibilityLabel?: string;
}

/** A drum of choices. It draws no selection band: callers put one behind the centre row. */
export function WheelPicker<Value>({
  values,
  onValueChange,
  initialValue,
  selectedValue,
  formatValue = String,
  loop = true,
  fontSize = 22,
  rowHeight = 38,
  height = 228,
  width = 82,
  disabled = false,
  accessibilityLabel,
}: WheelPickerProps<Value>) {
  const [ownValue, setOwnValue] = useState(initialValue);
  const listed = [selectedValue, ownValue].map((value) => values.indexOf(value as Value));
  const index = listed.find((at) => at >= 0) ?? 0;
  const labelOf = (row: number) => formatValue(values[row] as Value);

  function choose(row: number) {
    const value = values[row];
    if (row === index || value === undefined) return;
    setOwnValue(value);
    onValueChange(value);
  }

  return (
    <Drum
      face={PICKER_FACE}
      count={values.length}
      index={index}
      loop={loop}
      rowSize={rowHeight}
      width={width}
      height={height}
      carrySeconds={0.2}
      disabled={disabled}
      label={accessibilityLabel}
      valueText={labelOf(index)}
      onRelease={choose}
      renderRow={(row) => (
        <Text size={fontSize} numberOfLines={1}>
          {labelOf(row)}
        </Text>
      )}
    />
  );
}
