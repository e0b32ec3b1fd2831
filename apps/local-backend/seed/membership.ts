/*
 * Gives the restaurant two membership tiers in one insert, one with a threshold of 25 points and
 * one of 3 visits.
 */
import type { SeedContext } from './context';

export async function seedMembership({ sql, restaurantId }: SeedContext) {
  await sql(
    `insert into private.membership_tiers (restaurant_id, name, type, threshold)
     values ($1, 'Supper Club', 'points', 25), ($1, 'Familiar Face', 'visits', 3)`,
    [restaurantId],
  );
}
