/*
 * Shows hour and minute wheels for a moment that the caller holds, or date wheels in their place
 * once the date link is pressed. A change of time goes straight to `onChange`, while a date is
 * held here and handed over when its view closes. Whichever of the two is on view is compared with
 * the backend's time, and a future one disables the way on and shows an error.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { backendNow } from '@/lib/backendTime';
import { formatInstant } from '@/lib/zonedTime';
import { PrimaryButton } from '../buttons/PrimaryButton';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { DateWheels } from './DateWheels';
import { DateHeader, PickerHeader, PickerLink } from './PickerHeader';
import { HOURS, MINUTES, withTime } from './pickerDates';
import { WheelPicker } from './WheelPicker';
import { WheelRow } from './WheelRow';

interface ClockInTimePickerProps {
  value: Date;
  onChange(value: Date): void;
  onContinue(): void;
  /**
   * Also begins the error text, as in 'Clock in time cannot be in the future.'
   */
  actionLabel?: string;
  disabled?: boolean;
  dateTitle?: string;
}

/**
 * Together 264, which fits within the frame's width of 320.
 */
const DATE_WIDTHS = { month: 112, day: 66, year: 86 };

/**
 * Compares calendar days, not instants, so 00:05 and 23:50 of the current day both read 'Today'.
 * The current moment comes from the backend's clock.
 */
function dateLinkText(date: Date): string {
  const isToday = date.toDateString() === new Date(backendNow()).toDateString();
  return isToday ? 'Today' : formatInstant(date, { day: 'numeric', month: 'short', year: 'numeric' });
}

/**
 * Hour 9 selects the entry at index 9 of `HOURS`, and a turn reads the hour back from the entry's
 * text, so position and text must agree. The same holds for `MINUTES`.
 */
function TimeView({
  value,
  onChange,
  onOpenDate,
}: Pick<ClockInTimePickerProps, 'value' | 'onChange'> & { onOpenDate(): void }) {
  const dateText = dateLinkText(value);
  return (
    <>
      <PickerHeader>
        <Text weight="medium">Set time</Text>
        <PickerLink aria-label={`Select date, currently ${dateText}`} onPress={onOpenDate}>
          {dateText}
        </PickerLink>
      </PickerHeader>
      <WheelRow>
        <WheelPicker
          accessibilityLabel="Hour"
          width={92}
          values={HOURS}
          initialValue={HOURS[value.getHours()]}
          onValueChange={(hour) => onChange(withTime(value, { hour: Number(hour) }))}
        />
        <WheelPicker
          accessibilityLabel="Minute"
          width={92}
          values={MINUTES}
          initialValue={MINUTES[value.getMinutes()]}
          onValueChange={(minute) => onChange(withTime(value, { minute: Number(minute) }))}
        />
      </WheelRow>
    </>
  );
}

/** Picks the moment of a clock-in or clock-out, which may not lie in the future. */
export function ClockInTimePicker({
  value,
  onChange,
  onContinue,
  actionLabel = 'Clock in',
  disabled = false,
  dateTitle,
}: ClockInTimePickerProps) {
  const styles = useStyles();
  /** Held only while the date view is open. */
  const [pendingDate, setPendingDate] = useState<Date | null>(null);
  // The pending date goes first because `value` stays as it was until the date view closes. A
  // moment equal to the backend's time still passes.
  const isFuture = (pendingDate ?? value).getTime() > backendNow();

  // Runs from the Back link, which is disabled while the pending date lies in the future.
  function closeDateView() {
    if (pendingDate) onChange(pendingDate);
    setPendingDate(null);
  }

  return (
    <View style={styles.frame}>
      <View style={styles.panel}>
        {pendingDate ? (
          <>
            <DateHeader
              title={dateTitle || 'Select date'}
              link={{ label: 'Back', onPress: closeDateView, disabled: isFuture }}
            />
            <WheelRow>
              <DateWheels date={pendingDate} onChange={setPendingDate} widths={DATE_WIDTHS} fontSize={17} />
            </WheelRow>
          </>
        ) : (
          <TimeView value={value} onChange={onChange} onOpenDate={() => setPendingDate(value)} />
        )}
      </View>
      {!pendingDate && (
        <PrimaryButton label={actionLabel} disabled={disabled || isFuture} onPress={onContinue} />
      )}
      {isFuture && (
        <Text role="alert" size={12} color="negativeColor" align="center" style={styles.error}>
          {`${actionLabel} time cannot be in the future.`}
        </Text>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  frame: { width: 320, gap: 10 },
  panel: {
    borderRadius: 11,
    borderWidth: 1,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
    overflow: 'hidden',
  },
  error: { marginTop: 8 },
}));
