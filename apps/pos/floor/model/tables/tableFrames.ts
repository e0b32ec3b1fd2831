import { lastIndexWhere } from '@/lib/binarySearch';
import { activeBooking, type Booking } from '@/reservations/model/booking';
import { startMinute } from '@/reservations/model/reservationTime';

export type TableBooking = Pick<
  Booking,
  | 'table_id'
  | 'status'
  | 'guest_name'
  | 'party_size'
  | 'date'
  | 'time'
  | 'duration_minutes'
  | 'buffer_before'
  | 'buffer_after'
>;

/** One state of a table, in force from its minute until the next frame's. */
export interface TableFrame {
  minute: number;
  /** Of the booking that holds the table, buffers included; absent while it is free. */
  status?: string;
  /** Never drawn: it tells apart two bookings in a row that would look alike. */
  label: string;
  initials: string;
  partySize?: number;
  /** In place of the colours that the status gives. */
  color?: string;
  textColor?: string;
}

const NOBODY = { label: '', initials: '', partySize: 0 };

/** The first letters of the first and last names, or the first two of a lone one. */
export function initialsOf(name: string): string {
  const [first = '', ...rest] = name.trim().split(/\s+/);
  return (rest.length > 0 ? first.charAt(0) + rest.at(-1)?.charAt(0) : first.slice(0, 2)).toUpperCase();
}

export const dottedInitials = (name: string): string => initialsOf(name).split('').join('.');

function guestsOf({ guest_name, party_size, time }: TableBooking) {
  return {
    label: [initialsOf(guest_name), party_size, time.slice(0, 5)].join(' · '),
    initials: dottedInitials(guest_name),
    partySize: party_size,
  };
}

function stayOf(booking: TableBooking) {
  const start = startMinute(booking);
  const end = start + booking.duration_minutes;
  return {
    booking,
    start,
    end,
    heldFrom: start - booking.buffer_before,
    heldUntil: end + booking.buffer_after,
  };
}

/** The timeline of one table. Where bookings overlap, the later one in the list wins. */
export function tableFrames(bookings: readonly TableBooking[]): TableFrame[] {
  const stays = bookings.filter((booking) => booking.table_id && activeBooking(booking)).map(stayOf);
  const boundaries = new Set(
    stays.flatMap(({ heldFrom, start, end, heldUntil }) => [heldFrom, start, end, heldUntil]),
  );
  const frames: TableFrame[] = [{ minute: -Infinity, ...NOBODY }];
  for (const minute of [...boundaries].sort((a, b) => a - b)) {
    const holding = stays.findLast(({ heldFrom, heldUntil }) => heldFrom <= minute && minute < heldUntil);
    const dining = stays.findLast(({ start, end }) => start <= minute && minute < end);
    const frame = {
      minute,
      status: holding?.booking.status,
      ...(dining ? guestsOf(dining.booking) : NOBODY),
    };
    const last = frames.at(-1);
    // The label holds the initials and the party size.
    if (frame.status !== last?.status || frame.label !== last?.label) frames.push(frame);
  }
  return frames;
}

/** The index of the frame in force at that minute. */
export function frameAt(frames: readonly TableFrame[], minute: number): number {
  'worklet';
  return lastIndexWhere(frames.length, (index) => (frames[index]?.minute ?? Infinity) <= minute);
}
