/*
 * Checks the boundary between upcoming and past reservations, and how table rows are filtered and
 * sorted.
 */
import { expect, it } from 'vitest';
import type { BookingStatus } from '../booking';
import { customerReservationGroups } from './customerProfile';
import { tableRows } from './tableRows';

it("splits reservations at the current second of the restaurant's clock", () => {
  const at = (time: string, status: BookingStatus = 'confirmed') => ({
    id: time,
    reference: null,
    date: '2026-06-12',
    time,
    partySize: 2,
    status,
  });
  const groupsOf = (rows: ReturnType<typeof at>[]) =>
    customerReservationGroups(rows, 'Europe/London', new Date('2026-06-12T17:30:15Z')).map((group) => [
      group.title,
      ...group.rows.map(({ id }) => id),
    ]);
  // London is an hour ahead of UTC in June, so the clock reads 18:30:15. The booking at that
  // second is still upcoming, while the one at 18:30 is 15 seconds past.
  expect(groupsOf([at('20:00', 'waitlist'), at('18:30'), at('21:00', 'no-show'), at('18:30:15')])).toEqual([
    ['Upcoming reservations', '18:30:15', '20:00'],
    ['Past reservations', '21:00', '18:30'],
  ]);
  // With nothing to come, the upcoming group is absent, not empty.
  expect(groupsOf([at('12:00')])).toEqual([['Past reservations', '12:00']]);
});

it('filters without regard to case, sorts digits as numbers and keeps equal rows in order', () => {
  const rows = [
    { id: 'abc-10', amount: -1.5 },
    { id: 'xyz-1', amount: 3 },
    { id: 'ABC-2', amount: -2 },
    { id: 'xyz-0', amount: 3 },
  ];
  const idOf = ({ id }: { id: string }) => id;
  expect(tableRows(rows, ' Abc ', idOf, idOf).map(idOf)).toEqual(['ABC-2', 'abc-10']);
  // Both rows of amount 3 stay in input order: descending negates the comparison and does not
  // reverse the result.
  expect(tableRows(rows, '', idOf, (row) => row.amount, true).map(idOf)).toEqual([
    'xyz-1',
    'xyz-0',
    'abc-10',
    'ABC-2',
  ]);
});
