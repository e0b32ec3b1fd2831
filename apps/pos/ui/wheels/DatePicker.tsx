import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '../buttons/GlassButton';
import { Text } from '../Text';
import { useMeasuredSize } from '../useMeasuredSize';
import { DateWheels } from './DateWheels';
import { DateHeader } from './PickerHeader';
import { WheelRow } from './WheelRow';

interface DatePickerProps {
  /** Read once; give the picker a new key for a fresh start. */
  value: Date;
  onSelectDate(date: Date): void;
  onCancel(): void;
  dateTitle?: string;
  actionLabel?: string;
}

const SIDE_PADDING = 22;
const USUAL_SIZE = { width: 558, height: 0 };

/** Month, day and year wheels with their header and button, to fill the width of a modal's panel. */
export function DatePicker({
  value,
  onSelectDate,
  onCancel,
  dateTitle,
  actionLabel = 'Select date',
}: DatePickerProps) {
  const [pending, setPending] = useState(value);
  const [size, onLayout] = useMeasuredSize(USUAL_SIZE);
  const third = (size.width - 2 * SIDE_PADDING) / 3;
  return (
    <View onLayout={onLayout} style={styles.frame}>
      <DateHeader large title={dateTitle || 'Select date'} link={{ label: 'Cancel', onPress: onCancel }} />
      <WheelRow height={200} bandHeight={40}>
        <DateWheels
          date={pending}
          onChange={setPending}
          widths={{ month: third, day: third, year: third }}
          fontSize={22}
          showsWeekdays
        />
      </WheelRow>
      <View style={styles.footer}>
        <GlassButton
          aria-label={actionLabel}
          onPress={() => onSelectDate(pending)}
          height={45}
          borderRadius={12}
          angle={-75}
          glassEffect={0.3}
        >
          <Text size={18} weight="medium" color="onPrimaryButton">
            {actionLabel}
          </Text>
        </GlassButton>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { width: '100%' },
  footer: { paddingHorizontal: SIDE_PADDING, paddingBottom: SIDE_PADDING },
});
