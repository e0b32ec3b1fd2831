import { expect, test } from 'vitest';
import { bookingOf, DAY, draftOf, experienceOf, tableOf } from '../../testing/bookingFixtures';
import { assignmentSolutions } from './assignmentSolutions';
import { availableTimesFor, localAvailability } from './localAvailability';
import { bestNowTable, nowTableOptions, shortSeatingLabel, timesOfSessions } from './nowSeating';
import { slotsFor, upcomingSlots } from './serviceHours';

const BUFFERED = { buffer_before: 15, buffer_after: 15 };
const OVERNIGHT = { service_start: '22:00', service_end: '02:00', duration_minutes: 60 };
const SITTINGS = [
  { date: DAY, time: '20:30:00' },
  { date: '2026-06-13', time: '19:00' },
  { date: DAY, time: '18:00' },
];

test.each([
  [BUFFERED, '18:15', '20:15', 9],
  [{ ...BUFFERED, type: 'request-based' }, '18:00', '20:30', 11],
  [OVERNIGHT, '22:00', '01:00', 13],
  [{ type: 'preloaded', preloaded_slots: SITTINGS }, '20:30', '18:00', 2],
  [{ service_end: '18:00:00' }, undefined, undefined, 0],
])('%j starts from %s to %s', (fields, first, last, count) => {
  const slots = slotsFor(experienceOf(fields), DAY);
  expect([slots[0], slots.at(-1), slots.length]).toEqual([first, last, count]);
});

test.each([
  { date: DAY, time: '19:00' },
  { date: '2026-06-13', time: '00:30' },
])('the small hours are those of the night of $date $time, and only active bookings count', (moment) => {
  const bookings = [
    bookingOf('night before', { time: '01:00', table_id: 'T' }),
    bookingOf('own', { time: '22:00', table_id: 'T' }),
    bookingOf('gone', { time: '22:00', table_id: 'T', status: 'cancelled' }),
    bookingOf('late', { time: '23:15', buffer_after: 15, table_id: 'T', status: 'seated' }),
  ];
  const draft = draftOf({ ...moment, duration_minutes: 60 });
  const times = availableTimesFor(draft, [tableOf('T', 2)], bookings, experienceOf(OVERNIGHT), 'own');
  expect(times).toEqual(['22:00', '22:15', '01:00']);
});

test.each([
  [DAY, '23:40', ['23:45', '00:00', '00:15', '00:30', '00:45', '01:00']],
  ['2026-06-13', '00:30', ['00:45', '01:00']],
])('a walk-in on %s at %s is offered what is left of the night', (date, time, expected) => {
  const experience = experienceOf(OVERNIGHT);
  expect(upcomingSlots(slotsFor(experience, DAY), { date, time }, experience)).toEqual(expected);
});

test('a walk-in is offered each table for as long as it stays free', () => {
  const experience = experienceOf({ buffer_after: 5 });
  const draft = draftOf({ time: '12:00' });
  const tables = ['short', 'soon', 'joined', 'own'].map((id) => tableOf(id, 4));
  const rows = localAvailability(draft, [tableOf('large', 6), ...tables], []);
  const bookings = [
    bookingOf('a', { table_id: 'short', time: '12:40', buffer_before: 10 }),
    bookingOf('b', { table_id: 'soon', time: '12:10' }),
  ];
  const sessions = [
    { table_id: 'other', joined_table_ids: ['joined'], reservation_id: null },
    { table_id: 'own', joined_table_ids: [], reservation_id: 'mine' },
  ];
  const options = nowTableOptions(rows, bookings, sessions, draft, experience, 'mine');
  const offered = options.filter(({ available }) => available).map(({ id, duration }) => [id, duration]);
  expect(Object.fromEntries(offered)).toEqual({ large: 90, short: 25, own: 90 });
  expect(bestNowTable(options)?.id).toBe('own');
  expect(bestNowTable(options.slice(0, 2))?.id).toBe('large');
  expect(shortSeatingLabel('23:30', 45)).toBe('Short seating until 00:15 (45 mins)');
});

test('the three proposals share out the room’s tables each in their own way', () => {
  const bookings = [6, 2, 4, 1].map((party_size) => bookingOf(`of${party_size}`, { party_size }));
  const held = bookingOf('held', { table_id: 'T8', time: '20:15' });
  const tables = [...[2, 4, 6, 8].map((seats) => tableOf(`T${seats}`, seats)), tableOf('P', 8, 'terrace')];
  const summaries = assignmentSolutions([...bookings, held], tables, DAY, undefined, 'room').map(
    (solution) => [
      solution.assignments.map((each) => `${each.reservationId}:${each.tableId}${each.oversized ? '!' : ''}`),
      solution.unassigned,
      solution.wastedSeats,
    ],
  );
  expect(summaries).toEqual([
    [['of6:T6', 'of4:T4', 'of2:T2'], ['of1'], 0],
    [['of6:T6', 'of2:T2', 'of4:T4'], ['of1'], 0],
    [['of6:T6', 'of2:T4', 'of4:T2!'], ['of1'], 2],
  ]);
});

test.each([
  { state: 'whose party has sat down', reservation_id: 'party', free: 'late:T6' },
  { state: 'whose party is still to come', reservation_id: null, free: 'late:T8' },
])('the proposals leave out tables where guests sit, and joined ones $state', ({ reservation_id, free }) => {
  const bookings = [
    bookingOf('party', { table_id: 'T4' }),
    bookingOf('next', { table_id: 'T4', time: '21:30' }),
    bookingOf('later', { table_id: 'T8', time: '23:00' }),
    bookingOf('soon'),
    bookingOf('late', { time: '21:30' }),
  ];
  const sessions = [
    { table_id: 'T4', joined_table_ids: ['T6'], reservation_id },
    { table_id: 'T8', joined_table_ids: [], reservation_id: null },
  ];
  const taken = timesOfSessions(sessions, bookings, { date: DAY, time: '18:00' });
  const tables = [4, 6, 8].map((seats) => tableOf(`T${seats}`, seats));
  const [first] = assignmentSolutions(bookings, tables, DAY, undefined, 'room', taken);
  expect(first?.assignments.map((each) => `${each.reservationId}:${each.tableId}`)).toEqual([free]);
});

test('the proposals for a night take in its small hours, not those of the night before, and no room without that service', () => {
  const supper = experienceOf({ service_start: '22:00', service_end: '02:00' });
  const starts = { next: ['2026-06-13', '00:30'], late: [DAY, '23:30'], past: [DAY, '00:30'] };
  const bookings = Object.entries(starts).map(([id, [date, time]]) =>
    bookingOf(id, { date, time, experience_id: supper.id }),
  );
  const [, inOrder] = assignmentSolutions(bookings, [tableOf('T2', 2)], DAY, supper, 'room');
  expect(inOrder).toMatchObject({ assignments: [{ reservationId: 'late' }], unassigned: ['next'] });
  const onTerrace = { ...supper, room_ids: ['terrace'] };
  const [, indoors] = assignmentSolutions(bookings, [tableOf('T2', 2)], DAY, onTerrace, 'room');
  expect(indoors?.assignments).toEqual([]);
});
