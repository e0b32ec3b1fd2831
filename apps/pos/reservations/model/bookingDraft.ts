import { randomBase36 } from '@/lib/randomText';
import { type Booking, isAwaited } from './booking';
import { newBookingStatus, type ReservationExperience } from './experience';

/** What staff decide about a booking. A whole `Booking` is one too. */
export type BookingDraft = Pick<
  Booking,
  | 'pos_request_id'
  | 'guest_name'
  | 'guest_phone'
  | 'guest_email'
  | 'customer_id'
  | 'experience_id'
  | 'room_id'
  | 'table_id'
  | 'party_size'
  | 'date'
  | 'time'
  | 'duration_minutes'
  | 'status'
  | 'source'
  | 'seating'
  | 'occasion'
  | 'occasion_type'
  | 'allergies'
  | 'notes'
  | 'short_seating'
>;

/** The fields that decide which tables a booking can have. */
export const PLACEMENT_FIELDS = [
  'date',
  'time',
  'party_size',
  'duration_minutes',
  'experience_id',
  'room_id',
] as const;

export type Placement = Pick<BookingDraft, (typeof PLACEMENT_FIELDS)[number]>;

export const DEFAULT_STAY_MINUTES = 90;

/** Names a draft or a journalled command, and stays the same through every retry. */
export const newOperationId = (): string => `pos-${Date.now()}-${randomBase36()}-${randomBase36()}`;

export function emptyDraft(
  date: string,
  time: string,
  roomId?: string | null,
  experience?: ReservationExperience,
): BookingDraft {
  return {
    pos_request_id: newOperationId(),
    guest_name: '',
    guest_phone: '',
    guest_email: '',
    customer_id: null,
    experience_id: experience?.id ?? null,
    room_id: roomId || null,
    table_id: null,
    party_size: 2,
    date,
    time,
    duration_minutes: experience?.duration_minutes ?? DEFAULT_STAY_MINUTES,
    status: newBookingStatus(experience),
    source: 'internal',
    seating: '',
    occasion: '',
    occasion_type: '',
    allergies: '',
    notes: '',
    short_seating: null,
  };
}

export type SaveInput = BookingDraft & { auto_assign: boolean };

/** The backend chooses the table of a new booking that names none. */
export function reservationSaveInput(input: BookingDraft, id?: string | null): SaveInput {
  return { ...input, auto_assign: !id && !input.table_id && isAwaited(input) };
}
