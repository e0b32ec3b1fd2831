import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { HOURS, MINUTES } from '@/ui/wheels/pickerDates';
import { WheelPicker } from '@/ui/wheels/WheelPicker';
import { WheelRow } from '@/ui/wheels/WheelRow';

interface ScheduleTimePickerProps {
  title: string;
  /** HH:MM */
  time: string;
  onSelect(time: string): void;
  onClose(): void;
}

export function ScheduleTimePicker({ title, time, onSelect, onClose }: ScheduleTimePickerProps) {
  const [hour, setHour] = useState(time.slice(0, 2));
  const [minute, setMinute] = useState(time.slice(3, 5));
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={styles.panel}>
        <Text role="heading" size={17} weight="medium" align="center">
          {title}
        </Text>
        <WheelRow>
          <WheelPicker accessibilityLabel="Hour" values={HOURS} initialValue={hour} onValueChange={setHour} />
          <WheelPicker
            accessibilityLabel="Minute"
            values={MINUTES}
            initialValue={minute}
            onValueChange={setMinute}
          />
        </WheelRow>
        <PrimaryButton
          label="Select time"
          centered
          showArrow={false}
          onPress={() => onSelect(`${hour}:${minute}`)}
        />
      </PosModalPanel>
    </PosModal>
  );
}

const styles = StyleSheet.create({
  panel: { width: 320, padding: 20, gap: 12 },
});
