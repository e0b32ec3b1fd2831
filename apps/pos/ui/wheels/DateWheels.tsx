/*
 * Draws month, day and year wheels for one date that the caller holds. Each turn replaces one part
 * through `withDate` and passes the whole new date to `onChange`. Apart from the list of years
 * nothing is kept here, so the caller must hand the new date back for the wheels to agree with it.
 */
import { useState } from 'react';
import { daysOf, dayWithWeekday, MONTHS, withDate, yearsAround } from './pickerDates';
import { WheelPicker } from './WheelPicker';

interface DateWheelsProps {
  date: Date;
  onChange(date: Date): void;
  widths: { month: number; day: number; year: number };
  fontSize: number;
  /**
   * Changes only the labels of the day wheel; its values stay numbers as text, which `Number` can
   * read back.
   */
  showsWeekdays?: boolean;
}

/**
 * A month travels as its position in `MONTHS`, counted from 0 like `getMonth`, so the third entry
 * is month 2.
 */
export function DateWheels({ date, onChange, widths, fontSize, showsWeekdays = false }: DateWheelsProps) {
  // Fixed at the start, or the rows would shift under a wheel that turns away from a distant year.
  const [years] = useState(() => yearsAround(date));
  const wheel = { loop: false, fontSize };
  return (
    <>
      <WheelPicker
        {...wheel}
        accessibilityLabel="Month"
        width={widths.month}
        values={MONTHS}
        selectedValue={MONTHS[date.getMonth()]}
        onValueChange={(month) => onChange(withDate(date, { month: MONTHS.indexOf(month) }))}
      />
      <WheelPicker
        {...wheel}
        accessibilityLabel="Day"
        width={widths.day}
        values={daysOf(date)}
        selectedValue={String(date.getDate())}
        formatValue={showsWeekdays ? (day) => dayWithWeekday(date, day) : undefined}
        onValueChange={(day) => onChange(withDate(date, { day: Number(day) }))}
      />
      <WheelPicker
        {...wheel}
        accessibilityLabel="Year"
        width={widths.year}
        values={years}
        selectedValue={String(date.getFullYear())}
        onValueChange={(year) => onChange(withDate(date, { year: Number(year) }))}
      />
    </>
  );
}
