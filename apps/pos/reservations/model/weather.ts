import { z } from 'zod';
import { compareText } from '@/lib/collections';

const KEPT_DAYS = 180;

const reading = z.number().nullable();
const sky = { temperature: reading, icon: z.string(), conditions: z.string() };

const weatherHourSchema = z.object({
  ...sky,
  time: z.string().regex(/^\d\d:\d\d$/),
  precipitation: reading,
});

const weatherDaySchema = z.object({
  ...sky,
  date: z.iso.date(),
  minimum: reading,
  maximum: reading,
  // The day on which the clocks go back has one hour more.
  hours: z.array(weatherHourSchema).max(25),
});

/** Temperatures are degrees Celsius. */
export type WeatherHour = z.infer<typeof weatherHourSchema>;
export type WeatherDay = z.infer<typeof weatherDaySchema>;

const isWeatherDay = (value: unknown): value is WeatherDay => weatherDaySchema.safeParse(value).success;

/** One bad day spoils the list. */
export const isForecast = (value: unknown): value is WeatherDay[] =>
  Array.isArray(value) && value.every(isWeatherDay);

/** A fresh day replaces the known one of its date, and the oldest dates are forgotten. */
export function mergeForecast(known: readonly WeatherDay[], fresh: readonly WeatherDay[]): WeatherDay[] {
  const byDate = new Map([...known, ...fresh].map((day) => [day.date, day]));
  return [...byDate.values()].sort((a, b) => compareText(a.date, b.date)).slice(-KEPT_DAYS);
}

/** Looks up the hour that a slot lies in. */
export function weatherBySlot(days: readonly WeatherDay[]) {
  const keyOf = (date: string, time: string) => date + time.slice(0, 2);
  const byHour = new Map<string, WeatherHour>();
  for (const { date, hours } of days) {
    for (const hour of hours) byHour.set(keyOf(date, hour.time), hour);
  }
  return (date: string, time: string) => byHour.get(keyOf(date, time));
}
