/*
 * Checks availability settings that arrive as unknown data, and edits and words the weekly opening
 * times. Validation throws at the first problem with a message fit to show, and otherwise returns
 * a new object holding just the known fields, with days in order from Monday. The two editing
 * helpers work on lists that hold a day once at most, which is what validation guarantees. They
 * return new arrays and leave their input untouched, so a caller can compare the old and new
 * lists.
 */
import { isRecord } from '@/lib/json';
import { type LooseRecord, objects, text, wholeNumber } from '@/lib/looseValues';
import { isClockTime } from '@/reservations/model/reservationTime';

export type OrderMethod = 'delivery' | 'pickup';
export type TimeFormat = '12h' | '24h';
export type TimeField = 'start_time' | 'end_time';

/** An end before the start lies on the following day. */
export interface DeliveryScheduleEntry {
  /** Monday is 1. */
  day_of_week: number;
  start_time: string;
  end_time: string;
}

export interface DeliveryAvailability {
  time_format: TimeFormat;
  is_manually_closed: boolean;
  delivery_enabled: boolean;
  pickup_enabled: boolean;
  delivery_schedule: DeliveryScheduleEntry[];
  pickup_schedule: DeliveryScheduleEntry[];
}

const byDay = (a: DeliveryScheduleEntry, b: DeliveryScheduleEntry) => a.day_of_week - b.day_of_week;

function validSwitch(value: unknown): boolean {
  if (typeof value !== 'boolean') throw new Error('Invalid availability setting.');
  return value;
}

/**
 * An empty list passes only while the method is switched off. A list that is not empty is checked
 * in full even then, so a disabled method cannot store bad times. The switch itself has already
 * been checked, because validateDeliveryAvailability evaluates its fields in order.
 */
function validSchedule(record: LooseRecord, method: OrderMethod): DeliveryScheduleEntry[] {
  const listed = record[`${method}_schedule`];
  if (!Array.isArray(listed) || listed.length > 7 || (listed.length === 0 && record[`${method}_enabled`])) {
    throw new Error(`Select at least one day for ${method}.`);
  }
  const schedule = objects(listed).map((entry) => ({
    day_of_week: wholeNumber(entry.day_of_week) ?? 0,
    start_time: text(entry.start_time),
    end_time: text(entry.end_time),
  }));
  // Days outside 1 to 7 are filtered out and repeats collapse in the set, so one size comparison
  // catches both: days 1 and 1 give a set of one for two entries, and an unreadable day, read as
  // 0, gives none.
  const days = new Set(schedule.map((entry) => entry.day_of_week).filter((day) => day >= 1 && day <= 7));
  const hasTimes = schedule.every((entry) => isClockTime(entry.start_time) && isClockTime(entry.end_time));
  if (days.size < schedule.length || !hasTimes) throw new Error(`Enter valid ${method} times.`);
  // Sorting in place is harmless to the caller's record, since map has made a new array.
  return schedule.sort(byDay);
}

export function validateDeliveryAvailability(record: unknown): DeliveryAvailability {
  if (!isRecord(record)) throw new Error('Invalid delivery settings.');
  const { time_format } = record;
  if (time_format !== '12h' && time_format !== '24h') throw new Error('Select a valid time format.');
  return {
    time_format,
    is_manually_closed: validSwitch(record.is_manually_closed),
    delivery_enabled: validSwitch(record.delivery_enabled),
    pickup_enabled: validSwitch(record.pickup_enabled),
    delivery_schedule: validSchedule(record, 'delivery'),
    pickup_schedule: validSchedule(record, 'pickup'),
  };
}

/**
 * Removing a day discards its times, so toggling it off and on again brings back 09:00 to 17:00
 * and not what was there before.
 */
export function withDayToggled(schedule: DeliveryScheduleEntry[], day: number): DeliveryScheduleEntry[] {
  const others = schedule.filter((entry) => entry.day_of_week !== day);
  if (others.length < schedule.length) return others;
  return [...schedule, { day_of_week: day, start_time: '09:00', end_time: '17:00' }].sort(byDay);
}

export function withTime(schedule: DeliveryScheduleEntry[], day: number, field: TimeField, time: string) {
  return schedule.map((entry) => (entry.day_of_week === day ? { ...entry, [field]: time } : entry));
}

export function scheduleTimeLabel(time: string, format: TimeFormat): string {
  if (format === '24h') return time;
  const hour = Number(time.slice(0, 2));
  // Hours 0 and 12 both leave a remainder of 0 and are shown as 12: "00:30" becomes "12:30 AM",
  // "17:00" becomes "5:00 PM". The slice keeps the colon and minutes as they stand, so the time
  // needs a two-digit hour.
  return `${hour % 12 || 12}${time.slice(2)} ${hour < 12 ? 'AM' : 'PM'}`;
}
