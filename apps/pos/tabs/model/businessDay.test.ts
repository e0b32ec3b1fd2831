import { expect, test } from 'vitest';
import { kitchenDayFilter } from './businessDay';

const friday = (start_time: string, end_time: string) => [{ day_of_week: 5, start_time, end_time }];
const LATE = friday('18:00', '02:00');
/** A time in London in the week of Friday, 12 June. */
const at = (dayAndTime: string) => `2026-06-${dayAndTime.replace(' ', 'T')}:00+01:00`;

test.each([
  ['Friday evening, while Friday runs on', LATE, '13 01:59', '12 19:00', true],
  ['after midnight, while Friday runs on', LATE, '13 01:59', '13 00:30', true],
  ['Thursday', LATE, '13 01:59', '11 23:00', false],
  ['after midnight, once Friday has ended', LATE, '13 02:00', '13 00:30', false],
  ['tomorrow', LATE, '12 12:00', '13 12:00', true],
  [
    'the other spelling',
    [{ dayOfWeek: '5', startTime: '18:00:30', endTime: '02:00:00' }],
    '13 01:00',
    '12 19:00',
    true,
  ],
  ['another weekday’s late hours', LATE, '12 01:00', '11 19:00', false],
  ['closing at midnight', friday('18:00', '00:00'), '13 00:00', '12 23:59', false],
  ['a malformed time', friday('18:00', '2:00'), '13 01:00', '12 19:00', false],
  ['no hours', null, '13 00:00', '12 23:59', false],
])('%s', (_, hours, now, ticket, shown) => {
  expect(kitchenDayFilter(hours, 'Europe/London', Date.parse(at(now)))(at(ticket))).toBe(shown);
});

test('an unknown time zone counts as UTC, and a ticket without a time is never shown', () => {
  const isOfToday = kitchenDayFilter([], 'Mars/Olympus', Date.parse(at('13 00:30')));
  expect([at('12 12:00'), ''].map(isOfToday)).toEqual([true, false]);
});
