/** Their phone numbers count up from +447400123400. */
export const GUESTS = [
  'Amelia Clarke',
  'Noah Patel',
  'Isla Thompson',
  'Theo Okafor',
  'Freya Lindqvist',
  'Marcus Bell',
  'Priya Nair',
  'Hugo Fontaine',
  'Grace Whitfield',
  'Daniel Kim',
  'Sofia Marchetti',
  'Callum Reid',
  'Yasmin Haddad',
  'Oliver Grant',
  'Mei Tanaka',
  'Rory Ashworth',
  'Hannah Novak',
].map((name, index) => ({
  full_name: name,
  phone_e164: `+${447400123400 + index}`,
  email: `${name.toLowerCase().replace(' ', '.')}@example.com`,
  customer_group: index % 6 === 0 ? 'vip' : 'regular',
}));

/**
 * One line of a day that is repeated over the seeded days. It names no guest: seedReservations
 * hands guests out by position, so adding or moving a line changes who books and which days leave
 * it out.
 */
export interface PlannedBooking {
  /**
   * Local time as HH:MM with its leading zero, because statusOf joins it to a date to form an ISO
   * time.
   */
  time: string;
  party_size: number;
  /** By name. */
  table?: string;
  /**
   * Left out means confirmed. Once the booking's time is over, 'pending' and 'waitlist' give way
   * to completed or no-show, while 'cancelled' stays.
   */
  status?: 'pending' | 'waitlist' | 'cancelled';
  /**
   * This and the two fields below are stored as empty text when left out. Leave the key out rather
   * than set it to undefined, which would overwrite the blank.
   */
  occasion?: string;
  allergies?: string;
  notes?: string;
}

/** A full day. T1 to T5 and T9 stay free until the evening, for walk-ins. */
export const DAY_PLAN: PlannedBooking[] = [
  { time: '09:30', party_size: 2, table: 'T10' },
  { time: '12:00', party_size: 3, table: 'P4' },
  { time: '13:00', party_size: 4, table: 'T7', allergies: 'Shellfish' },
  { time: '13:15', party_size: 2, table: 'T10' },
  { time: '13:30', party_size: 6, table: 'T6', notes: 'Team lunch, one bill please.' },
  { time: '17:30', party_size: 4, table: 'P2', notes: 'Leaving for the theatre at 19:00.' },
  { time: '18:00', party_size: 3, table: 'T1' },
  { time: '18:30', party_size: 2, table: 'T9', occasion: 'Anniversary' },
  { time: '18:45', party_size: 4, table: 'T2', status: 'cancelled' },
  { time: '19:00', party_size: 8, table: 'T8', occasion: 'Birthday', notes: 'Bringing a cake.' },
  { time: '19:00', party_size: 4, table: 'T4', allergies: 'Peanuts, sesame' },
  { time: '19:30', party_size: 2 },
  { time: '19:30', party_size: 5, table: 'T11', status: 'pending' },
  { time: '20:00', party_size: 4 },
  { time: '20:00', party_size: 6, status: 'waitlist' },
  { time: '20:30', party_size: 4, table: 'T1' },
];
