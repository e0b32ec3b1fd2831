/*
 * Turns one table's bookings into frames, each telling what the table shows from its minute until
 * the next frame. Buffers give the table a status but no guests; the stay itself adds the label
 * and party size. So 19:00 for 90 minutes with 15-minute buffers changes the table at 18:45,
 * 19:00, 20:30 and 20:45. Table ids are not compared, so the caller must pass a single table's
 * bookings.
 */
import { dottedInitials, initialsOf, type TableFrame } from '@/floor/model/tables/tableFrames';
import { activeBooking, type Booking } from './booking';
import { startMinute } from './reservationTime';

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
  | 'sync_state'
>;

const NOBODY = { label: '', initials: '', partySize: 0 };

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

/** A refused change is marked as in the list, for no other till knows of it. */
const statusOf = ({ status, sync_state }: TableBooking) => (sync_state === 'blocked' ? 'not saved' : status);

/** The timeline of one table. Where bookings overlap, the later one in the list wins. */
export function tableFrames(bookings: readonly TableBooking[]): TableFrame[] {
  const stays = bookings.filter((booking) => booking.table_id && activeBooking(booking)).map(stayOf);
  const boundaries = new Set(
    stays.flatMap(({ heldFrom, start, end, heldUntil }) => [heldFrom, start, end, heldUntil]),
  );
  // Covers the time before the first hold, and gives the loop a frame to compare its first one
  // with.
  const frames: TableFrame[] = [{ minute: -Infinity, ...NOBODY }];
  for (const minute of [...boundaries].sort((a, b) => a - b)) {
    // Status and guests are looked up apart, since one booking's buffer can overlap another's
    // stay. Ends are excluded, so a hold until 20:45 is over at 20:45.
    const holding = stays.findLast(({ heldFrom, heldUntil }) => heldFrom <= minute && minute < heldUntil);
    const dining = stays.findLast(({ start, end }) => start <= minute && minute < end);
    const frame = {
      minute,
      status: holding && statusOf(holding.booking),
      ...(dining ? guestsOf(dining.booking) : NOBODY),
    };
    const last = frames.at(-1);
    // The label holds the initials and the party size.
    if (frame.status !== last?.status || frame.label !== last?.label) frames.push(frame);
  }
  return frames;
}
