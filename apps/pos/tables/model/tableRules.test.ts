import { describe, expect, it } from 'vitest';
import { bookingOf, DAY } from '@/reservations/testing/bookingFixtures';
import { qrGuestInitials } from './sessionBadge';
import {
  mergeTickets,
  runningTabTotal,
  type SessionTicket,
  ticketAction,
  ticketStatus,
} from './sessionTicket';
import { sessionTicketDocument } from './sessionTicketDocument';
import { tableAvailability } from './tableAvailability';
import { elapsedText } from './tableSession';

const item = (kds_status: string) => ({
  id: 'soup',
  title_snapshot: 'Soup',
  quantity: 2,
  line_total_amount: 1250,
  position: 0,
  kds_status,
  configuration_snapshot: null,
});

const ticketOf = (fields: Partial<SessionTicket> = {}): SessionTicket => ({
  id: 'order',
  order_number: '1001',
  daily_order_number: 7,
  session_ticket_number: 3,
  status: 'accepted',
  payment_status: 'not_paid',
  currency: 'GBP',
  customer_total_amount: 1250,
  placed_at: `${DAY}T12:00:00Z`,
  pos_tab_id: 'tab',
  table_session_id: 'session',
  kds_completed_at: null,
  fulfillment_snapshot: {},
  order_items: [item('pending')],
  ...fields,
});

describe('a ticket', () => {
  it.each<[Partial<SessionTicket>, string, string | null]>([
    [{}, 'Fired', 'unfire'],
    [{ order_items: [] }, 'Fired', 'unfire'],
    [{ kds_completed_at: `${DAY}T12:31:00Z` }, 'Fired', 'unfire'],
    [{ kds_completed_at: `${DAY}T12:30:00Z` }, 'Ready', 'pay'],
    [{ order_items: [item('ready')] }, 'Ready', 'pay'],
    [{ kds_revision: 1 }, 'In progress', 'pay'],
    [{ pos_tab_id: null }, 'Fired', 'pay'],
    [{ payment_status: 'payment_confirmed' }, 'Fired', null],
    [{ status: 'declined' }, 'Declined', null],
    [{ status: 'cancelled' }, 'In progress', null],
    [{ status: 'voided' }, 'In progress', null],
  ])('with %j is %s and offers %s', (fields, status, action) => {
    const ticket = ticketOf(fields);
    const shown = ticketStatus(ticket, Date.parse(`${DAY}T12:30:00Z`));
    expect([shown, ticketAction(ticket, shown)]).toEqual([status, action]);
  });

  it('is listed once: as its order, or as a draft again once unfired', () => {
    const drafts = [ticketOf({ id: 'draft:tab' })];
    const unfired = ticketOf({ fulfillment_snapshot: { unfired_at: DAY } });
    expect(mergeTickets([ticketOf()], drafts)).toMatchObject([{ id: 'order' }]);
    expect(mergeTickets([unfired], drafts)).toMatchObject([{ id: 'draft:tab' }]);
  });

  it('is outside the bill only on a running tab without a tab of its own', () => {
    const running = { fulfillment_snapshot: { running_tab: true }, pos_tab_id: null };
    const others = [{ pos_tab_id: 'tab' }, { status: 'pending' }, { payment_status: 'payment_confirmed' }];
    expect(runningTabTotal([{}, ...others].map((fields) => ticketOf({ ...running, ...fields })))).toBe(1250);
  });
});

it('prints a tab without its voided tickets in the total', () => {
  const table = {
    restaurantId: 'r',
    restaurantName: 'Fig',
    sessionId: 's',
    tableName: 'T4',
    note: 'Birthday',
  };
  const print = (...tickets: SessionTicket[]) =>
    sessionTicketDocument({ ...table, tickets, singleTicket: false });
  const paid = ticketOf({ payment_status: 'payment_confirmed', fulfillment_snapshot: { course: 'Mains' } });
  const voided = ticketOf({
    status: 'voided',
    session_ticket_number: null,
    customer_total_amount: 500,
    order_items: [],
  });
  expect(print(paid, voided).lines.slice(1)).toEqual([
    'T4 · TAB SUMMARY',
    ...['T4 Mains #3', 'accepted · Paid', '2 × Soup  £12.50', 'Ticket total  £12.50'],
    ...['T4 #7', 'voided · not paid', 'No items yet', 'Excluded from total  £5.00'],
    ...['NOTE: Birthday', 'Tab total  £12.50', '{{printJob}}'],
  ]);
  expect(print(paid, ticketOf({ customer_total_amount: 800 })).lines.slice(-4, -1)).toEqual([
    'NOTE: Birthday',
    'Tab total  £20.50',
    'Left to pay  £8.00',
  ]);
  expect(() => print()).toThrow('no tickets');
  expect(() => print(paid, ticketOf({ currency: 'EUR' }))).toThrow('different currencies');
});

it.each([
  [`${DAY}T17:45:00`, false, 75, false, '19:00'],
  [`${DAY}T18:44:59`, false, 16, true, '19:00'],
  [`${DAY}T18:45:00`, true, 15, true, '19:00'],
  [`${DAY}T19:30:00`, true, null, false, 'tomorrow'],
  [`${DAY}T20:45:00`, false, null, false, 'tomorrow'],
  ['2026-06-11T23:00:00', false, 1200, false, 'tomorrow'],
])(
  'knows a table booked for 19:00 at %s local time',
  (local, reservedNow, minutesUntilNext, shortSeating, until) => {
    const stay = { table_id: 'T1', duration_minutes: 90, buffer_before: 15, buffer_after: 15 };
    const bookings = [
      bookingOf('held', { ...stay, status: 'confirmed' }),
      bookingOf('given up', { ...stay, status: 'cancelled', time: '18:00' }),
    ];
    expect(tableAvailability('T1', bookings, Date.parse(`${local}+09:00`), 'Asia/Tokyo')).toEqual({
      reservedNow,
      minutesUntilNext,
      shortSeating,
      description: `This table is unoccupied and will be unoccupied until ${until}.`,
    });
  },
);

it('writes elapsed times and the initials of QR guests', () => {
  expect([3_725_900, -5000, 360_000_000].map(elapsedText)).toEqual(['01:02:05', '00:00:00', '100:00:00']);
  expect(['noah j bennett', 'Isla', ''].map(qrGuestInitials)).toEqual(['N.B', 'IS', '?']);
});
