import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PanelSubmitButton } from '../buttons/PanelSubmitButton';
import { SIDE_PADDING } from '../modals/formLook';
import { useMeasuredSize } from '../useMeasuredSize';
import { DateWheels } from './DateWheels';
import { DateHeader } from './PickerHeader';
import { WheelRow } from './WheelRow';

interface DatePickerProps {
  /** Read once; give the picker a new key for a fresh start. */
  value: Date;
  onSelectDate(date: Date): void;
  /** Each date that the wheels come to, before it is selected. */
  onTurn?(date: Date): void;
  onCancel(): void;
  dateTitle?: string;
  actionLabel?: string;
}

const USUAL_SIZE = { width: 558, height: 0 };

/** Month, day and year wheels with their header and button, to fill the width of a modal's panel. */
export function DatePicker({
  value,
  onSelectDate,
  onTurn,
  onCancel,
  dateTitle,
  actionLabel = 'Select date',
}: DatePickerProps) {
  const [pending, setPending] = useState(value);
  const [size, onLayout] = useMeasuredSize(USUAL_SIZE);
  function turn(date: Date) {
    setPending(date);
    onTurn?.(date);
  }

  const third = (size.width - 2 * SIDE_PADDING) / 3;
  return (
    <View onLayout={onLayout} style={styles.frame}>
      <DateHeader large title={dateTitle || 'Select date'} link={{ label: 'Cancel', onPress: onCancel }} />
      <WheelRow height={200} bandHeight={40}>
        <DateWheels
          date={pending}
          onChange={turn}
          widths={{ month: third, day: third, year: third }}
          fontSize={22}
          showsWeekdays
        />
      </WheelRow>
      <View style={styles.footer}>
        <PanelSubmitButton label={actionLabel} onPress={() => onSelectDate(pending)} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { width: '100%' },
  footer: { paddingHorizontal: SIDE_PADDING, paddingBottom: SIDE_PADDING },
});
