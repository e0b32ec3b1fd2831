/*
 * Shapes a loaded customer for display: reservations split into upcoming and past, a single
 * timeline of activity, and the transactions behind the payments. The functions are independent of
 * each other and leave the customer's own arrays untouched. Reservations are compared as local
 * date and time texts, whereas activity is compared as instants.
 */
import { backendNow } from '@/lib/backendTime';
import { compareText } from '@/lib/collections';
import { twoDigits } from '@/lib/dateText';
import { wallClock } from '@/lib/zonedTime';
import type { PosTransaction, PosTransactionPayment } from '@/transactions/model/transaction';
import { activeBooking, type BookingStatus, type CustomerGroup } from '../booking';

// Amounts are in minor units, and instants are ISO texts.

export interface CustomerReservation {
  id: string;
  reference: string | null;
  date: string;
  /** With or without seconds. */
  time: string;
  partySize: number;
  status: BookingStatus;
}

export interface CustomerOrder {
  id: string;
  orderNumber: string;
  status: string;
  totalAmount: number;
  currency: string;
  placedAt: string;
}

export interface CustomerPayment extends Omit<PosTransactionPayment, 'type' | 'isTest'> {
  currency: string;
  orderNumber: string;
  transaction?: PosTransaction | null;
}

export interface Customer {
  id: string;
  fullName: string | null;
  email: string;
  phone: string;
  address: string;
  deliveryInstructions: string;
  createdAt: string;
  locale: string;
  currency: string;
  totalSpent: number;
  orderCount: number;
  lastOrderAt: string | null;
  customerGroup: CustomerGroup;
  reservationTimezone: string;
  reservations: CustomerReservation[];
  orders: CustomerOrder[];
  payments: CustomerPayment[];
}

export interface CustomerProfile {
  customer: Customer;
  membership?: { tiers: { id: string; name: string; type: string; points: number }[]; visits: number };
  membershipError?: string;
}

/**
 * Both sides of a text comparison need the same length: "18:30" sorts before "18:30:00", so a
 * booking starting this very second would count as past.
 */
const withSeconds = (time: string) => (time.length === 5 ? `${time}:00` : time);
const startOf = ({ date, time }: CustomerReservation) => `${date}T${withSeconds(time)}`;

/** What is to come, soonest first, then the rest, latest first. An empty group is left out. */
export function customerReservationGroups(
  reservations: readonly CustomerReservation[],
  timeZone: string,
  now: Date | number = backendNow(),
) {
  // Reservations carry the restaurant's local date and time, so the current instant is converted
  // to that zone first.
  const { date, time, second } = wallClock(now, timeZone);
  const nowText = `${date}T${time}:${twoDigits(second)}`;
  // Time alone is not enough: a no-show later today is listed with the past ones.
  const isUpcoming = (row: CustomerReservation) =>
    startOf(row) >= nowText && (activeBooking(row) || row.status === 'waitlist');
  // One ascending sort of a copy serves both groups. `filter` makes new arrays, so reversing the
  // past one leaves this order alone.
  const inOrder = [...reservations].sort((a, b) => compareText(startOf(a), startOf(b)));
  return [
    { title: 'Upcoming reservations', rows: inOrder.filter(isUpcoming) },
    { title: 'Past reservations', rows: inOrder.filter((row) => !isUpcoming(row)).reverse() },
  ].filter(({ rows }) => rows.length > 0);
}

/** The orders and the customer's creation, which has no `order`; newest first. */
export function customerActivity({ id, createdAt, orders }: Customer) {
  // The creation entry carries the customer's own id, and the missing `order` is what tells it
  // apart.
  const entries: { id: string; at: string; order?: CustomerOrder }[] = [
    ...orders.map((order) => ({ id: order.id, at: order.placedAt, order })),
    { id, at: createdAt },
  ];
  // Parsed because ISO texts with different offsets or precision do not sort by instant as plain
  // text.
  return entries.sort((a, b) => Date.parse(b.at) - Date.parse(a.at));
}

/**
 * A payment whose transaction is null or absent adds nothing to the list.
 */
export const transactionsOf = ({ payments }: Customer): PosTransaction[] =>
  payments.flatMap(({ transaction }) => transaction ?? []);
