import { z } from 'zod';

export const statuses = [
  'pending',
  'confirmed',
  'seated',
  'completed',
  'cancelled',
  'voided',
  'no-show',
  'waitlist',
  'declined',
] as const;

export type BookingStatus = (typeof statuses)[number];
export type CustomerGroup = 'vip' | 'regular';

const textOrNull = z.string().nullable();
const nullAsEmpty = textOrNull.transform((text) => text ?? '');

const bookingFields = z.object({
  /** Only on rows built on this device, while their change waits in the journal. */
  sync_state: z.enum(['pending', 'blocked']).optional(),
  pos_request_id: textOrNull.default(null),
  id: z.string(),
  restaurant_id: z.string(),
  guest_name: z.string(),
  guest_phone: nullAsEmpty,
  guest_email: nullAsEmpty,
  /** Absent from realtime rows, which carry no relations. */
  customer: z.object({ customer_group: z.string() }).nullish(),
  customer_id: textOrNull,
  experience_id: textOrNull,
  room_id: textOrNull,
  table_id: textOrNull,
  party_size: z.number(),
  date: z.string(),
  /** The backend adds seconds. */
  time: z.string(),
  duration_minutes: z.number(),
  buffer_before: z.number().default(0),
  buffer_after: z.number().default(0),
  status: z.enum(statuses),
  running_late: z.boolean().default(false),
  source: z.string(),
  seating: nullAsEmpty,
  occasion: nullAsEmpty,
  notes: nullAsEmpty,
  capacity_override: z.boolean().default(false),
  allergies: z.string().default(''),
  occasion_type: z.string().default(''),
  /** The shortened stay in minutes, when the table is free for less than the usual one. */
  short_seating: z.number().nullable().default(null),
  pos_tab_id: textOrNull.default(null),
  table_name: z.string().default(''),
  room_name: z.string().default(''),
  reference: z.string().nullish(),
  /** The row's revision. */
  updated_at: z.string(),
  created_at: z.string(),
});

export type Booking = z.infer<typeof bookingFields>;

export const bookingSchema = bookingFields.transform(
  (row): Booking => ({
    ...row,
    running_late: row.running_late && row.status === 'confirmed',
    ...(row.status === 'no-show' && { table_id: null, table_name: '', short_seating: null }),
  }),
);

const bookingList = z.array(bookingSchema);

export const parseBookings = (rows: unknown): Booking[] => bookingList.parse(rows);

/** Whether the guests are still to come. */
export const isAwaited = ({ status }: Pick<Booking, 'status'>): boolean =>
  status === 'pending' || status === 'confirmed';

/** Whether the booking holds its table. */
export const activeBooking = (booking: Pick<Booking, 'status'>): boolean =>
  isAwaited(booking) || booking.status === 'seated';

/** Whether the guests have since arrived, or left, or will not come after all. */
export const hasMovedOn = (from: Pick<Booking, 'status'>, to: Pick<Booking, 'status'>): boolean =>
  activeBooking(from) && !isAwaited(to) && to.status !== from.status;

/** Whether nothing more will happen to the booking. */
export const isClosed = ({ status }: Booking): boolean =>
  status === 'cancelled' || status === 'voided' || status === 'declined' || status === 'completed';

/** Whether staff may choose or change its table. */
export const isAssignable = ({ status, table_id }: Booking): boolean =>
  status === 'confirmed' || (status === 'seated' && !!table_id);

export const isVip = ({ customer }: Booking): boolean => customer?.customer_group === 'vip';

/** Also across the sync that replaces a local id. */
export const isSameBooking = (a: Booking, b: Booking): boolean =>
  a.id === b.id || (!!a.pos_request_id && a.pos_request_id === b.pos_request_id);

export const isNewer = (row: Booking, than: Booking): boolean =>
  row.updated_at !== than.updated_at && Date.parse(row.updated_at) > Date.parse(than.updated_at);

const LOCAL_PREFIX = 'local:';

/** What a booking made on this device is called until the backend has named it. */
export const localBookingId = (requestId: string): string => LOCAL_PREFIX + requestId;

export const isLocalBookingId = (id: string): boolean => id.startsWith(LOCAL_PREFIX);
