import { expect, test } from 'vitest';
import { wallClock } from './zonedTime';

test.each([
  ['2026-03-29T00:59:58Z', 'Europe/London', '2026-03-29', '00:59', 58],
  ['2026-03-29T00:59:59Z', 'Europe/London', '2026-03-29', '00:59', 59],
  ['2026-03-29T01:00:00Z', 'Europe/London', '2026-03-29', '02:00', 0],
  ['2026-03-29T01:00:00Z', 'Asia/Kathmandu', '2026-03-29', '06:45', 0],
  ['2026-12-31T23:59:01Z', 'No/Such_Zone', '2026-12-31', '23:59', 1],
  ['2026-12-31T23:59:01Z', 'Pacific/Auckland', '2027-01-01', '12:59', 1],
])('at %s the clock in %s shows %s %s and %d seconds', (instant, zone, date, time, second) => {
  expect(wallClock(instant, zone)).toMatchObject({ date, time, second });
});
