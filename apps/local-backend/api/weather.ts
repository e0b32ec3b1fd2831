// Made-up weather, worked out from the date alone so that every device and every test sees the same.
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { apiRoutes, assertAccess, readQuery } from './frame';

const DAYS = 14;
const DAY_MS = 86_400_000;
/**
 * Six spells make up a day, and the sky changes only between them.
 */
const HOURS_A_SPELL = 4;

/** The wettest last. */
const SKIES = [
  { below: 0.35, day: 'clear-day', night: 'clear-night', conditions: 'Clear', precipitation: 0 },
  {
    below: 0.65,
    day: 'partly-cloudy-day',
    night: 'partly-cloudy-night',
    conditions: 'Partly cloudy',
    precipitation: 0,
  },
  { below: 0.82, day: 'cloudy', night: 'cloudy', conditions: 'Overcast', precipitation: 0 },
  { below: 0.96, day: 'rain', night: 'rain', conditions: 'Rain', precipitation: 1.2 },
];
/**
 * Used when no entry of SKIES matches, that is from 0.96 up. As chance gives steps of 1/256, these
 * are the bytes 246 to 255, or 10 in 256.
 */
const STORM = {
  day: 'thunder-showers-day',
  night: 'thunder-showers-night',
  conditions: 'Thundery showers',
  precipitation: 4,
};

/** From 0 up to 1, and always the same for one key. */
const chance = (key: string) => createHash('sha256').update(key).digest().readUInt8() / 256;

/** From -1 to 1, highest at `peak`. */
const wave = (at: number, peak: number, period: number) => Math.cos((2 * Math.PI * (at - peak)) / period);

/**
 * The month, the hour and a daily extra add up. July at 15:00 gives 10 + 7 + 4, so 21 and up to 4
 * more; January at 03:00 gives 10 - 7 - 4, so -1 and up to 4 more.
 */
function hourOf(date: string, hour: number) {
  const season = wave(Number(date.slice(5, 7)), 7, 12);
  const degrees = 10 + 7 * season + 4 * wave(hour, 15, 24) + 4 * chance(date);
  // Hours 12 to 15 share spell 3 and so one sky. The date is part of the key, so each day draws
  // its own.
  const wetness = chance(`${date} ${Math.floor(hour / HOURS_A_SPELL)}`);
  const { day, night, conditions, precipitation } = SKIES.find(({ below }) => wetness < below) ?? STORM;
  // In July this holds from hour 5 to 20, in January from 9 to 16.
  const isDaylight = Math.abs(hour - 12.5) < 6 + 2 * season;
  return {
    time: `${String(hour).padStart(2, '0')}:00`,
    temperature: Math.round(degrees * 10) / 10,
    icon: isDaylight ? day : night,
    conditions,
    precipitation,
  };
}

function dayOf(date: string) {
  const hours = Array.from({ length: 24 }, (_, hour) => hourOf(date, hour));
  const temperatures = hours.map((hour) => hour.temperature);
  // Noon stands for the whole day. It is daylight in every month, so the day gets a daytime icon.
  const { temperature, icon, conditions } = hourOf(date, 12);
  const [minimum, maximum] = [Math.min(...temperatures), Math.max(...temperatures)];
  return { date, temperature, minimum, maximum, icon, conditions, hours };
}

export const weatherApi = apiRoutes().get('/api/pos/weather', async (c) => {
  const { restaurant, from } = readQuery(c, z.object({ restaurant: z.guid(), from: z.iso.date() }));
  await assertAccess(c, restaurant);
  // Parsing and formatting both use UTC, so steps of 24 hours cannot skip or repeat a date when
  // clocks change. The first day is from itself: 25 December runs to 7 January.
  const days = Array.from({ length: DAYS }, (_, day) =>
    dayOf(new Date(Date.parse(from) + day * DAY_MS).toISOString().slice(0, 10)),
  );
  return c.json({ days, configured: true, stale: false });
});
