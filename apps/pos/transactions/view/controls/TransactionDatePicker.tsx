/*
 * Lets the user filter by one day or by a range, picking both ends of a range one after the other
 * with the same wheel. The chosen mode and the first day of a range are held together in one
 * state, from which the current step is derived. Nothing reaches the caller until the last step is
 * done or the filter is cleared.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { RadioButton } from '@/ui/inputs/RadioButton';
import { layout } from '@/ui/layout';
import { showFailure } from '@/ui/notices/showNotices';
import { SmallText, Text } from '@/ui/Text';
import { DatePicker } from '@/ui/wheels/DatePicker';
import { type DateRange, filterDateString, NO_DATES, parseFilterDate } from '../../model/list/filterDates';

const MODES = [
  { label: 'Specific date', isRange: false },
  { label: 'Between dates', isRange: true },
];

/**
 * Spread into DatePicker by step. The end step speaks of dates because its press applies the whole
 * range.
 */
const STEPS = {
  single: { dateTitle: 'Select date', actionLabel: 'Select date' },
  start: { dateTitle: 'Select start date', actionLabel: 'Select start date' },
  end: { dateTitle: 'Select end date', actionLabel: 'Select dates' },
};

interface TransactionDatePickerProps extends DateRange {
  onApply(dates: DateRange): void;
  onCancel(): void;
}

export function TransactionDatePicker({ from, to, onApply, onCancel }: TransactionDatePickerProps) {
  // Opens in range mode only if both ends are set and differ, since a single day is stored as two
  // equal ends. The start stays unset until the first day of a range is picked, and changing the
  // mode drops it.
  const [{ isRange, start }, setChoice] = useState({ isRange: !!from && !!to && from !== to, start: '' });
  const rangeStep = start ? 'end' : 'start';
  const step = isRange ? rangeStep : 'single';

  function select(date: Date) {
    const day = filterDateString(date);
    // The first day is only remembered, which moves the picker on to the end step.
    if (step === 'start') return setChoice({ isRange, start: day });
    // Days are compared as text, so filterDateString must give strings that sort in date order.
    // Without a start the one day becomes both ends. An end before the start applies nothing and
    // keeps the start, so another end can be picked.
    if (day >= start) return onApply({ from: start || day, to: day });
    showFailure('Invalid date range', 'End date must be on or after start date.');
  }

  // The step as key mounts a new DatePicker for each step, so nothing it holds carries over from
  // start to end. Its value is the applied end once a start is picked, otherwise the applied
  // start; failing that, the picked start, then today.
  return (
    <View>
      <View role="radiogroup" style={styles.modes}>
        {MODES.map((mode) => (
          <Touchable
            key={mode.label}
            role="radio"
            aria-checked={mode.isRange === isRange}
            onPress={() => setChoice({ isRange: mode.isRange, start: '' })}
            style={[layout.row, styles.mode]}
          >
            <RadioButton selected={mode.isRange === isRange} />
            <Text
              size={17}
              weight="medium"
              color={mode.isRange === isRange ? 'primaryText' : 'secondaryText'}
            >
              {mode.label}
            </Text>
          </Touchable>
        ))}
      </View>
      {!!start && <SmallText style={styles.hint}>{`From ${start} — select the end date`}</SmallText>}
      <DatePicker
        key={step}
        {...STEPS[step]}
        value={parseFilterDate(start ? to : from) ?? parseFilterDate(start) ?? new Date()}
        onSelectDate={select}
        onCancel={onCancel}
      />
      {!!(from || to) && (
        <Touchable onPress={() => onApply(NO_DATES)} style={[layout.centered, styles.clear]}>
          <Text weight="medium" color="textLink">
            Clear date filter
          </Text>
        </Touchable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  modes: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 28, paddingHorizontal: 22, paddingTop: 16 },
  mode: { minHeight: 44, gap: 10 },
  hint: { paddingHorizontal: 22 },
  clear: { minHeight: 44, marginTop: -10, marginBottom: 12 },
});
