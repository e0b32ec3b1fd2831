/*
 * Checks the calendar from its week layout through camera movement to what a tap means. The layout
 * and tap tests share the tables, rooms and experiences below and build their rows with `weekOf`;
 * the camera tests work on plain numbers. Expected positions are worked out for an hour 110 wide
 * at zoom 1, so a day is 2640 wide.
 */
import { describe, expect, it } from 'vitest';
import { bookingOf, DAY, experienceOf, tableOf } from '../../testing/bookingFixtures';
import type { Booking } from '../booking';
import { openingMinute } from '../experience';
import { calendarCamera, calendarPinch, calendarVisibleDay } from './calendarCamera';
import { calendarHits, hitAt } from './calendarHits';
import { LEFT, TOP, WEEK_WIDTH } from './calendarMetrics';
import { calendarWeek } from './calendarWeek';
import { regionToMount } from './mountedRegion';

/**
 * Listed out of order on purpose of the layout test: P1 comes before the Hall tables and T10
 * before T2, so the expected order cannot come from the input.
 */
const tables = [tableOf('P1', 2, 'terrace'), tableOf('T10', 4), tableOf('T2', 1)];
const rooms = [
  { id: 'room', name: 'Hall' },
  { id: 'terrace', name: 'Terrace' },
];

/**
 * The time doubles as the booking's id, which is why the tap test expects '19:30'.
 */
const at = (time: string, duration_minutes: number, more: Partial<Booking> = {}) =>
  bookingOf(time, { time, duration_minutes, table_id: 'T2', experience_id: 'dinner', ...more });

/**
 * Under the dinner filter a brunch booking is hidden, but one whose experience is inactive or
 * missing still shows, so that it cannot drop out of sight.
 */
const experiences = [
  experienceOf(),
  experienceOf({ id: 'brunch' }),
  experienceOf({ id: 'switched off', active: false }),
];

const weekOf = (rows: Booking[], roomFilter = '') =>
  calendarWeek({ rows, tables, rooms, date: DAY, roomFilter, experienceFilter: 'dinner', experiences })
    .layoutRows;

describe('the layout', () => {
  it('lists tables by room and number, and stacks overlapping bookings in lanes', () => {
    const rows = weekOf([at('19:00', 90), at('18:30', 90), at('18:00', 60)]);
    expect(rows.map(({ table, top }) => [table.name, table.detail, top])).toEqual([
      ['Unassigned', 'No table assigned', 0],
      ['T2', 'Hall · 1 seats', 85],
      ['T10', 'Hall · 4 seats', 255],
      ['P1', 'Terrace · 2 seats', 340],
    ]);
    // 18:00–19:00 and 19:00–20:30 only touch and share lane 0, while 18:30–20:00 overlaps both and
    // needs lane 1. The second lane makes T2's row 170 high instead of 85, which puts T10 at 255.
    expect(rows[1]?.placed.map(({ lane }) => lane)).toEqual([0, 1, 0]);
  });

  // The week runs from 12 to 18 June, and cards are cut at its edges: 22:00 on the 11th plus 180
  // minutes leaves minutes 0 to 60. A null means that no card may appear.
  it.each<[string, Booking, object | null]>([
    [
      'from the night before',
      at('22:00', 180, { date: '2026-06-11' }),
      { start: 0, end: 60, left: 5, width: 99 },
    ],
    ['past the last midnight', at('23:00', 180, { date: '2026-06-18' }), { end: 7 * 1440 }],
    ['of no length', at('19:00', 0), { width: 8 }],
    ['completed', at('19:00', 60, { status: 'completed' }), { table: 'T2' }],
    ['at a table that is gone', at('19:00', 60, { table_id: 'gone' }), { table: 'Unassigned' }],
    ['at a table of a hidden room', at('19:00', 60, { table_id: 'P1' }), null],
    ['on the waitlist', at('19:00', 60, { status: 'waitlist' }), null],
    ['of another experience', at('19:00', 60, { experience_id: 'brunch' }), null],
    ['of one that is no longer offered', at('19:00', 60, { experience_id: 'switched off' }), { table: 'T2' }],
    ['of one that is gone', at('19:00', 60, { experience_id: null }), { table: 'T2' }],
    ['of the next week', at('00:00', 60, { date: '2026-06-19' }), null],
  ])('places a booking %s', (_, booking, expected) => {
    const cards = weekOf([booking], 'room').flatMap(({ table, placed }) =>
      placed.map((card) => ({ ...card, table: table.name })),
    );
    // `toMatchObject` also compares array lengths, so a surplus card fails the case.
    expect(cards).toMatchObject(expected ? [expected] : []);
  });
});

describe('the camera', () => {
  const bounds = { width: 1000, height: 600, contentWidth: WEEK_WIDTH, contentHeight: 1000 };

  // The cursor's time counts only while it lies within the service; before or after it, the
  // calendar opens at the service's start. 00:30 is inside 22:00–02:00 and stays at hour 0.5.
  it.each([
    ['19:30', '18:00', '22:00', 19.5],
    ['12:30', '18:00', '22:00', 18],
    ['23:00', '18:00', '22:00', 18],
    ['00:30', '22:00', '02:00', 0.5],
  ])('opens for a cursor at %s and a service from %s to %s at hour %d', (time, start, end, hour) => {
    const experience = experienceOf({ service_start: start, service_end: end });
    expect(openingMinute(experience, time)).toBe(hour * 60);
  });

  it('shows the hour before it opens, and afterwards is only kept in bounds', () => {
    const target = { ...bounds, period: 'dinner', startMinute: 18 * 60, hourWidth: 110 };
    const far = { x: -99_999, y: -500 };
    // A changed period moves the camera to one hour before the start: 17 hours × 110 gives -1870.
    // A start at 00:30 would land left of the week, so x stops at 0.
    expect(calendarCamera({ ...far, period: '' }, target)).toMatchObject({ x: -1870, y: 0 });
    expect(calendarCamera({ ...far, period: '' }, { ...target, startMinute: 30 }).x).toBe(0);
    // With the period unchanged the position is only clamped: 600 of height less 1000 of content
    // gives -400.
    expect(calendarCamera({ ...far, period: 'dinner' }, target)).toMatchObject({
      x: 1000 - WEEK_WIDTH,
      y: -400,
    });
  });

  // Zoom stops at 2.5 and 0.5. The content under the fingers is at 500 + 1000 = 1500, so at 2.5 x
  // becomes 550 - 1500 × 2.5 = -3200. Rows grow less than hours: y = 200 - 300 × 1.2 = -160.
  it.each([
    [3, { zoom: 2.5, x: -3200, y: -160 }],
    [0.4, { zoom: 0.5, x: -200, y: -100 }],
  ])('keeps what is between the fingers there in a pinch of %d', (scale, expected) => {
    const start = { x: -1000, y: -100, zoom: 1, focalX: 500, focalY: 200 };
    expect(calendarPinch(start, { scale, focalX: 550, focalY: 200 }, bounds)).toEqual(expected);
  });

  it('names the day at the left edge', () => {
    // Day 1 begins exactly at -2640, and a position far past the end still names the last day, 6.
    expect([0, -2639, -2640, -99_999].map((x) => calendarVisibleDay(x, 2640, 7))).toEqual([0, 0, 1, 6]);
  });

  it.each([0.5, 1, 2.5])('has the cards in view mounted at zoom %d', (zoom) => {
    for (let x = 0; x > -5000; x -= 137) {
      // The region is in unzoomed units, hence the multiplication. Strict comparisons demand a
      // margin beyond both screen edges, even at x = 0.
      const { left, right } = regionToMount({ x, y: 0, zoom }, bounds);
      expect(left * zoom).toBeLessThan(-x);
      expect(right * zoom).toBeGreaterThan(bounds.width - x);
    }
  });
});

it.each<[string, number, number, string | undefined, boolean]>([
  ['a card', 20, 130, '19:30', false],
  ['the part of an hour that a booking leaves', 19.2, 130, undefined, false],
  ['the hour after a booking', 21.5, 130, undefined, true],
  ['the row without a table', 21.5, 40, undefined, false],
  ['the space below the rows', 21.5, 400, undefined, false],
])('finds what a tap on %s means, panned and zoomed', (_, hour, y, bookingId, isFree) => {
  const camera = { x: -4000, y: -20, zoom: 2 };
  // Converts an hour and a layout height to a screen point: at zoom 2 an hour is 220 wide and rows
  // are stretched by 1.2. Height 130 falls in T2's row, 40 in the unassigned one.
  const point = { x: LEFT + camera.x + hour * 220, y: TOP + camera.y + y * 1.2 };
  const hit = hitAt(calendarHits(weekOf([at('19:30', 90)])), point, camera);
  // The booking lasts until 21:00, so 21.5 hits a free hour, while 19.2 hits neither card nor cell
  // because 19:30 takes part of that hour.
  expect([hit?.bookingId, !!hit?.cell]).toEqual([bookingId, isFree]);
});
