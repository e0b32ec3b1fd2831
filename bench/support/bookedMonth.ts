/*
 * Fills a restaurant with a repeatable load of 5,000 bookings, by way of one insert that crosses
 * the room's tables with 25 turns.
 */
import { saveFullRoom } from '@e2e/floor/floorPage';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';

/** A room of 200 tables with 25 bookings each, on different days of the month ahead. */
export async function bookFullMonth(restaurant: TestRestaurant): Promise<void> {
  const { restaurantId, seeded, sql } = restaurant;
  // Bookings already there would add to the total.
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  await saveFullRoom(restaurant);
  // Turns 1 to 25 stay below the modulus of 32, so no table gets two bookings on a day. Table 60
  // in turn 5 lands on 65 % 32 = 1, tomorrow, at 08:00 plus 8 quarters, 10:00.
  await sql(
    `insert into restaurant_reservations (restaurant_id, experience_id, table_id, guest_name, party_size, date, time)
     select $1, $2, place.id, 'Guest ' || turn, 2, private.today($1) + ((place.number + turn) % 32)::int,
            time '08:00' + (place.number % 52) * interval '15 minutes'
     from (select id, row_number() over () as number from restaurant_tables where room_id = $3) place,
          generate_series(1, 25) turn`,
    [restaurantId, seeded.reservations.experienceIds['All-day dining'], seeded.floor.rooms[0]!.id],
  );
}
