/*
 * Follows bookings through the timeline: the slot each is listed under, the items built from them,
 * the layout of those items, and the markers and scroll offsets read from that layout. Most
 * expected offsets are sums of row heights, 60 for a day's row and 67 for a closed slot, so a
 * change to these sizes changes the numbers here.
 */
import { expect, test } from 'vitest';
import { bookingOf, DAY, experienceOf, tableOf } from '../../testing/bookingFixtures';
import type { Booking } from '../booking';
import { markerAt, quarterHourMarkers } from './quarterHourMarkers';
import { occupancyColumn, slotStatusCounts } from './slotFigures';
import { timelineBookingSlot } from './timelineBookingSlot';
import { type TimelineSources, timelineItems, timelineKey } from './timelineItems';
import { offsetShowing, timelineLayout } from './timelineLayout';

const service = (service_start: string, service_end: string) => experienceOf({ service_start, service_end });

const itemsOf = (sources: Partial<TimelineSources>) =>
  timelineItems({ rows: [], capacityRows: [], capacityTables: [], date: DAY, ...sources });

// The end of a service is exclusive: 15:00 already goes to the next day's opening, and 02:00 to
// that evening's. 01:45 still belongs to the evening before, and equal times take in the whole
// day.
test.each([
  ['12:00', '15:00', '11:00', DAY, '12:00'],
  ['12:00', '15:00', '14:59', DAY, '14:30'],
  ['12:00', '15:00', '15:00', '2026-06-13', '12:00'],
  ['18:00', '02:00', '01:45', '2026-06-11', '01:30'],
  ['18:00', '02:00', '02:00', DAY, '18:00'],
  ['18:00', '02:00', '23:50', DAY, '23:30'],
  ['09:00', '09:00', '03:10', DAY, '03:00'],
])('in a service from %s to %s, %s is listed under %s %s', (start, end, at, day, time) => {
  expect(timelineBookingSlot({ date: DAY, time: at }, service(start, end))).toEqual({ day, time });
});

test('a service past midnight runs on under its own day, for fifteen days', () => {
  // The first slot starts at 23:00, since 23:10 is rounded down. Slots after midnight carry the
  // next date in their key but still come before that date's own row.
  const items = itemsOf({ experience: service('23:10', '00:40') });
  expect(items.slice(0, 6).map(timelineKey)).toEqual([
    'day2026-06-12',
    'hour2026-06-1223:00',
    'hour2026-06-1223:30',
    'hour2026-06-1300:00',
    'hour2026-06-1300:30',
    'day2026-06-13',
  ]);
  // Each day has its own row and four slots.
  expect(items).toHaveLength(15 * 5);
});

test('a slot counts those present at its start, and each counted table once', () => {
  // The first booking runs from 18:10 to 19:00, so it is absent at 18:00 and gone at 19:00. The
  // second ends at 19:01 and still counts at 19:00. The cancelled one is listed but adds no guests
  // and takes no table.
  const rows = [
    bookingOf('a', { time: '18:10', duration_minutes: 50, party_size: 2, table_id: 'T1' }),
    bookingOf('b', { time: '18:30', duration_minutes: 31, party_size: 3, table_id: 'T1' }),
    bookingOf('c', { time: '18:00', party_size: 9, table_id: 'T2', status: 'cancelled' }),
  ];
  // Its table is not among `capacityTables`, so it must not raise the count of occupied ones.
  const capacityRows = [...rows, bookingOf('d', { time: '18:00', table_id: 'elsewhere' })];
  const capacityTables = [tableOf('T1', 4), tableOf('T2', 4)];
  expect(
    itemsOf({ rows, capacityRows, capacityTables, experience: experienceOf() }).slice(1, 5),
  ).toMatchObject([
    { time: '18:00', guests: 0, occupiedTables: 0, totalTables: 2, bookings: [{ id: 'c' }, { id: 'a' }] },
    { time: '18:30', guests: 5, occupiedTables: 1 },
    { time: '19:00', guests: 3, occupiedTables: 1, bookings: [] },
    { time: '19:30', guests: 0, occupiedTables: 0 },
  ]);
});

test('the top edge reads the quarter hour that it has reached, also in an open slot', () => {
  const rows = ['a', 'b', 'c'].map((id) => bookingOf(id, { time: '18:30' }));
  const items = itemsOf({ rows, experience: experienceOf() });
  // Only the 18:30 slot is open, which makes it longer and moves its quarter tick down.
  const markers = quarterHourMarkers(items, timelineLayout(items, new Set([`hour${DAY}18:30`])), '18:00');
  // The first tick lies at 60 + 67 × 0.50752, just past 94, so 94 still reads 18:00 and 95 reads
  // 18:15. An offset of -5 lies above every marker and falls back to the first.
  const times = [-5, 94, 95, 127, 262, 263, 394].map((offset) => markerAt(markers, offset)?.position.time);
  expect(times).toEqual(['18:00', '18:00', '18:15', '18:30', '18:30', '18:45', '19:00']);
  expect(markerAt([], 0)).toBeUndefined();
});

test.each<[Partial<Booking>, string | undefined]>([
  [{ status: 'seated' }, 'seated'],
  [{ status: 'seated', sync_state: 'blocked' }, 'expected'],
  [{ status: 'seated', source: 'walk-in' }, 'walkIns'],
  [{ status: 'seated', source: 'walk-in', table_id: null }, 'unassigned'],
  [{ status: 'pending' }, 'unassigned'],
  [{ time: '19:29' }, 'expected'],
  [{ status: 'no-show' }, 'noShow'],
  [{ status: 'waitlist' }, undefined],
  [{ time: '19:30' }, undefined],
])('at 19:15, %j counts as %s', (fields, key) => {
  const counts = slotStatusCounts([bookingOf('a', { table_id: 'T1', ...fields })], {
    date: DAY,
    time: '19:15',
  });
  // Undefined means that no status counted the booking: it is on the waitlist, or it starts in the
  // next half hour.
  expect(counts.find(({ count }) => count > 0)?.key).toBe(key);
});

// At exactly 0.8 the column is already red. With no tables there are no dashes, and the opacity
// stays at its lowest, 0.2.
test.each([
  [7, 10, 67, 7, '#0866FF', 0.9],
  [8, 10, 67, 8, '#FF1744', 0.4],
  [5, 10, 267, 22, '#0866FF', 0.7],
  [3, 0, 67, 0, '#0866FF', 0.2],
])('%i of %i tables in a slot %i high fill %i dashes', (occupied, total, height, dashes, color, opacity) => {
  expect(occupancyColumn(occupied, total, height)).toMatchObject({
    dashes,
    color,
    opacity: expect.closeTo(opacity),
  });
});

// Slots are counted from 18:00, so 23:00 is number 10 and midnight number 12, and the 12 taken off
// leaves a little space above the slot. A moment in the first slot scrolls to the top of the day's
// row. With a close at 01:00 there are 14 slots, after which the next day's row begins.
test.each<[string, string, string, number, string?]>([
  ['the last slot, after the service', DAY, '23:41', 60 + 10 * 67 - 12, '23:30'],
  ['its slot', DAY, '18:50', 60 + 67 - 12],
  ['the day, as the service opens', DAY, '18:10', 0],
  ['the evening before, after midnight', '2026-06-13', '00:15', 60 + 12 * 67 - 12],
  ['the day, before the service', '2026-06-13', '09:00', 60 + 14 * 67],
])('a moment is shown by scrolling to %s', (_, date, time, offset, closes = '01:00') => {
  const items = itemsOf({ experience: service('18:00', closes) });
  expect(offsetShowing({ date, time }, items, timelineLayout(items, new Set()))).toBe(offset);
});
