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

export interface Booking {
  /** Only on rows built on this device, while their change waits in the journal. */
  sync_state?: 'pending' | 'blocked';
  pos_request_id: string | null;
  id: string;
  restaurant_id: string;
  guest_name: string;
  guest_phone: string;
  guest_email: string;
  /** Absent from realtime rows, which carry no relations. */
  customer?: { customer_group: string } | null;
  customer_id: string | null;
  experience_id: string | null;
  room_id: string | null;
  table_id: string | null;
  party_size: number;
  date: string;
  /** The backend adds seconds. */
  time: string;
  duration_minutes: number;
  buffer_before: number;
  buffer_after: number;
  status: BookingStatus;
  running_late: boolean;
  source: string;
  seating: string;
  occasion: string;
  notes: string;
  capacity_override: boolean;
  allergies: string;
  occasion_type: string;
  /** The shortened stay in minutes, when the table is free for less than the usual one. */
  short_seating: number | null;
  pos_tab_id: string | null;
  table_name: string;
  room_name: string;
  reference?: string | null;
  /** The row's revision. */
  updated_at: string;
  created_at: string;
}

/** Whether the guests are still to come. */
export const isAwaited = ({ status }: Pick<Booking, 'status'>): boolean =>
  status === 'pending' || status === 'confirmed';

/** Whether the booking holds its table. */
export const activeBooking = (booking: Pick<Booking, 'status'>): boolean =>
  isAwaited(booking) || booking.status === 'seated';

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
