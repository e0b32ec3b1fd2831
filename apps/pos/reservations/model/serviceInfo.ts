/*
 * Holds what the workspace knows of a restaurant's service, finds entries in it by id, and turns
 * loosely shaped opening hours into uniform ones.
 */
import { objects } from '@/lib/looseValues';
import type { ReservationExperience } from './experience';
import type { ReservationTable } from './reservationTable';
import type { TimeFormat } from './reservationTime';
import { isClockTime, withoutSeconds } from './reservationTime';

/** Equal times mean the whole day; an end before the start lies on the next day. */
export interface OperatingHoursEntry {
  /** Monday is 1. */
  dayOfWeek: number;
  startTime: string;
  endTime: string;
}

export interface ReservationServiceInfo {
  operatingHours: OperatingHoursEntry[];
  timeFormat: TimeFormat;
  experiences: ReservationExperience[];
  tables: ReservationTable[];
  timezone: string;
}

/**
 * Gives undefined for a service that is not loaded, a null id and an unknown id alike, so callers
 * cannot tell these apart.
 */
export const findExperience = (
  service: { experiences: readonly ReservationExperience[] } | null,
  id: string | null,
) => service?.experiences.find((experience) => experience.id === id);

export const findServiceTable = (service: ReservationServiceInfo | null, id?: string | null) =>
  service?.tables.find((table) => table.id === id);

const isWeekday = (day: number) => Number.isInteger(day) && day >= 1 && day <= 7;

/**
 * Accepts both spellings of each key and drops an entry that fails a check instead of throwing. A
 * missing day becomes NaN and a missing time '', which the filter refuses; '09:00:00' is cut to
 * '09:00' before it is tested.
 */
export function normalizeOperatingHours(raw: unknown): OperatingHoursEntry[] {
  return objects(raw)
    .map((entry) => ({
      dayOfWeek: Number(entry.day_of_week ?? entry.dayOfWeek),
      startTime: withoutSeconds(String(entry.start_time ?? entry.startTime ?? '')),
      endTime: withoutSeconds(String(entry.end_time ?? entry.endTime ?? '')),
    }))
    .filter(
      (entry) => isWeekday(entry.dayOfWeek) && isClockTime(entry.startTime) && isClockTime(entry.endTime),
    );
}
