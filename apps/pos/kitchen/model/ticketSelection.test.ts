/*
 * Checks which tickets remain just after midnight, once the business day that ended at 00:00 is
 * over, and which of them still count as food to be made.
 */
import { expect, test } from 'vitest';
import { kitchenDayFilter } from '@/tabs/model/businessDay';
import { allDay } from './kitchenFilters';
import { kitchenOrders } from './kitchenOrders';
import { ticketsOnDisplay } from './ticketSelection';

test('the last orders stay past closing time until they are made, and any order until it is paid', () => {
  const at = (dayAndTime: string) => `2026-06-${dayAndTime.replace(' ', 'T')}:00+01:00`;
  const now = Date.parse(at('13 00:10'));
  // Open and placed twenty minutes before `now` unless `columns` says otherwise, so each case
  // names only what sets it apart.
  const order = (id: string, columns: object) => ({
    id,
    status: 'accepted',
    placed_at: at('12 23:50'),
    kds_completed_at: null,
    order_items: [{ id, title_snapshot: id, quantity: 1 }],
    ...columns,
  });
  const served = { kds_completed_at: at('12 23:55') };
  const owed = { payment_status: 'not_paid', fulfillment_snapshot: { pay_later: true } };
  const orders = [
    order('cooking', {}),
    order('forgotten', { placed_at: at('12 19:00') }),
    order('served', served),
    order('owed', { ...served, ...owed }),
    order('owed since lunch', { ...served, ...owed, placed_at: at('12 13:00') }),
    order('owed and never called ready', { ...owed, placed_at: at('12 19:00') }),
  ];
  const isOfToday = kitchenDayFilter(
    [{ day_of_week: 5, start_time: '18:00', end_time: '00:00' }],
    'Europe/London',
    now,
  );
  const tickets = ticketsOnDisplay(
    kitchenOrders({ orders, variations: [], groups: [] }, now),
    isOfToday,
    now,
  );
  // "served" is completed and paid, and "forgotten" is too old to be among the last orders, so
  // both are gone.
  expect(tickets.map(({ id }) => id).sort()).toEqual([
    'cooking',
    'owed',
    'owed and never called ready',
    'owed since lunch',
  ]);
  // Owed tickets from the past day come back marked completed, which keeps their dishes out of the
  // counts.
  expect(
    allDay(tickets).map(({ title }) => title),
    'still to be cooked',
  ).toEqual(['cooking']);
});
