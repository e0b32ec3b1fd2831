/*
 * Seeds the experiences, the customers and a run of bookings around today. The restaurant's local
 * clock is read once, and dates, past or future status and the customers' creation time all follow
 * from that reading. DAY_PLAN is thinned for each day, joined with guests and tables, and then
 * stored. Tables are looked up by name, so they have to exist beforehand for bookings to be tied
 * to them.
 */
import { randomUUID } from 'node:crypto';
import type { SeedContext } from '../context';
import { DAY_PLAN, GUESTS, type PlannedBooking } from './demoBookings';

/**
 * Shared by the first experience and every booking; statusOf also uses the duration, but not the
 * buffer, to tell when a booking has ended.
 */
const STAY = { duration_minutes: 90, buffer_after: 15 };
const DAY_MS = 86_400_000;
const KNOWN_FOR_MS = 200 * DAY_MS;

interface Day {
  /** Days from today. */
  offset: number;
  date: string;
}

/** Wall times are held as if they were UTC. */
function daysAround(now: number, first: number, last: number): Day[] {
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const offset = first + index;
    return { offset, date: new Date(now + offset * DAY_MS).toISOString().slice(0, 10) };
  });
}

/**
 * 'All-day dining' has to stay first, as every booking is attached to the first experience.
 */
function experiencesFor(days: Day[]) {
  // Two sittings for each day in the range, so four days give eight slots.
  const sittings = days.flatMap(({ date }) => ['18:00', '20:30'].map((time) => ({ date, time })));
  return [
    { name: 'All-day dining', service_start: '08:00', service_end: '23:30', ...STAY },
    {
      name: 'Chef’s tasting',
      type: 'preloaded',
      service_start: '18:00',
      service_end: '23:00',
      duration_minutes: 135,
      max_party_size: 6,
      preloaded_slots: sittings,
    },
    { name: 'Late supper', service_start: '22:00', service_end: '02:00', duration_minutes: 60 },
    {
      name: 'Private dining',
      type: 'request-based',
      service_start: '12:00',
      service_end: '23:00',
      duration_minutes: 180,
      min_party_size: 6,
    },
  ].map((experience) => ({ id: randomUUID(), ...experience }));
}

/** Today is full; other days leave out a different part of the plan each. */
const planFor = ({ offset }: Day) =>
  DAY_PLAN.filter((_, index) => offset === 0 || (index + offset) % (2 + (Math.abs(offset) % 3)) !== 0);

function statusOf(plan: PlannedBooking, { date }: Day, now: number) {
  // A 12:00 booking is over from 13:30 on, that minute included. Both sides are wall times read as
  // UTC, so they compare correctly.
  const isOver = Date.parse(`${date}T${plan.time}Z`) + STAY.duration_minutes * 60_000 <= now;
  if (!isOver || plan.status === 'cancelled') return plan.status ?? 'confirmed';
  // A past booking with no planned table counts as a guest who did not come.
  return plan.table ? 'completed' : 'no-show';
}

/** Answers the ids of the experiences by name, and the customers. Nobody is seated. */
export async function seedReservations({ sql, restaurantId, isDemo }: SeedContext) {
  // Fetched as text without a zone; the Z added below makes it parse as UTC whatever zone the
  // server runs in.
  const wallClock = await sql.value<string>(`select to_char(private.local_now($1), 'YYYY-MM-DD"T"HH24:MI')`, [
    restaurantId,
  ]);
  const now = Date.parse(`${wallClock}Z`);
  // 45 days for the demo, and four from yesterday on otherwise.
  const days = isDemo ? daysAround(now, -14, 30) : daysAround(now, -1, 2);
  const tables = await sql<{ id: string; name: string }>(
    'select id, name from restaurant_tables where restaurant_id = $1',
    [restaurantId],
  );
  const insert = (table: string, rows: object[]) => sql.insert(table, rows, { restaurant_id: restaurantId });

  const experiences = experiencesFor(days);
  // Known from before any of their bookings and orders.
  const created_at = new Date(now - KNOWN_FOR_MS).toISOString();
  const customers = GUESTS.map((guest) => ({ id: randomUUID(), created_at, ...guest }));
  // planFor thins each day by its offset: tomorrow divides by 2 + 1 = 3, so plan entries 2, 5, 8,
  // 11 and 14 are missing. `index` below counts what is left.
  const bookings = days.flatMap((day, dayIndex) =>
    planFor(day).map((plan, index) => {
      // `table` is a name rather than a column, so it is kept out of the spread and turned into
      // `table_id`.
      const { table, ...details } = plan;
      // Each day starts five guests further on: day 3, booking 4 takes 19 % 17 = 2. A day has at
      // most 16 bookings for 17 guests, so nobody books twice in one day.
      const guest = customers[(dayIndex * 5 + index) % customers.length];
      return {
        // The same columns in every row, so that one statement inserts them all.
        occasion: '',
        allergies: '',
        notes: '',
        ...details,
        ...STAY,
        date: day.date,
        status: statusOf(plan, day, now),
        source: index % 3 === 0 ? 'internal' : 'online',
        experience_id: experiences[0]?.id,
        table_id: tables.find(({ name }) => name === table)?.id ?? null,
        customer_id: guest?.id,
        guest_name: guest?.full_name,
        guest_phone: guest?.phone_e164,
        guest_email: guest?.email,
      };
    }),
  );
  // Bookings go last because they carry the ids of the experiences and customers.
  await insert('reservation_experiences', experiences);
  await insert('customers', customers);
  await insert('restaurant_reservations', bookings);

  return { experienceIds: Object.fromEntries(experiences.map(({ name, id }) => [name, id])), customers };
}
