import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { useState } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import {
  type DeliveryScheduleEntry,
  scheduleTimeLabel,
  type TimeField,
  type TimeFormat,
} from '../../model/settings/deliveryAvailability';
import { ScheduleTimePicker } from './ScheduleTimePicker';
import { sectionStyles } from './sectionParts';

const ENDS = {
  start_time: { word: 'start', title: 'Start time' },
  end_time: { word: 'end', title: 'End time' },
};

interface DayRowProps {
  methodLabel: string;
  dayName: string;
  /** Absent on a day that is closed. */
  hours?: DeliveryScheduleEntry;
  format: TimeFormat;
  disabled: boolean;
  onToggle(): void;
  onTime(field: TimeField, time: string): void;
}

function TimeButton({ field, time, ...day }: DayRowProps & { field: TimeField; time: string }) {
  const { colors } = useTheme();
  const styles = useStyles();
  const [isPicking, setPicking] = useState(false);
  const shown = scheduleTimeLabel(time, day.format);
  return (
    <>
      <Touchable
        aria-label={`${day.methodLabel} ${day.dayName} ${ENDS[field].word} ${shown}`}
        disabled={day.disabled}
        onPress={() => setPicking(true)}
        style={[layout.row, styles.time]}
      >
        <Text>{shown}</Text>
        <ClockIcon size={17} color={colors.secondaryText} />
      </Touchable>
      {isPicking && (
        <ScheduleTimePicker
          title={`${day.dayName} · ${ENDS[field].title}`}
          time={time}
          onSelect={(chosen) => {
            day.onTime(field, chosen);
            setPicking(false);
          }}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  );
}

export function DayRow(props: DayRowProps) {
  const { methodLabel, dayName, hours, disabled, onToggle } = props;
  const styles = useStyles();
  return (
    <View style={[sectionStyles.spread, styles.row]}>
      <Touchable
        role="checkbox"
        aria-label={`${methodLabel} ${dayName}`}
        aria-checked={hours !== undefined}
        disabled={disabled}
        onPress={onToggle}
        style={[layout.row, styles.parts, styles.day]}
      >
        <Checkbox selected={hours !== undefined} />
        <Text>{`${dayName}s`}</Text>
      </Touchable>
      {hours ? (
        <View style={[layout.row, layout.shrink, styles.parts]}>
          <TimeButton {...props} field="start_time" time={hours.start_time} />
          <Text color="secondaryText">to</Text>
          <TimeButton {...props} field="end_time" time={hours.end_time} />
        </View>
      ) : (
        <Text color="secondaryText">Closed</Text>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  row: { gap: 8 },
  parts: { minHeight: 44, gap: 12 },
  // As wide as the longest day, so that the times stay in line where they have to shrink.
  day: { minWidth: 124 },
  time: {
    width: 122,
    flexShrink: 1,
    height: 40,
    paddingHorizontal: 10,
    justifyContent: 'space-between',
    borderRadius: 10,
    borderWidth: 1,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
  },
}));
