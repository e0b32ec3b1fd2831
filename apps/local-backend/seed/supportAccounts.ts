import type { Sql } from '../gateway/database/sql';
import { seedAccount } from './accounts';

const hashOf = (sql: Sql, password: string) => sql.call('private.hash_secret', { p_secret: password });

interface Credentials {
  email: string;
  password: string;
}

/** A partner that manages the given locations, and its account. */
export async function seedReseller(
  sql: Sql,
  { email, password }: Credentials,
  name: string,
  restaurantIds: string[],
) {
  const [partner] = await sql.insert('private.partners', [{ name }]);
  await sql('update restaurants set partner_id = $1 where id = any ($2)', [partner?.id, restaurantIds]);
  return seedAccount(sql, email, {
    role: 'reseller',
    full_name: `${name} support`,
    partner_id: partner?.id,
    password_hash: await hashOf(sql, password),
  });
}

export async function seedSuperadmin(sql: Sql, { email, password }: Credentials) {
  return seedAccount(sql, email, {
    role: 'superadmin',
    full_name: 'Korvel support',
    password_hash: await hashOf(sql, password),
  });
}

/** Turns a restaurant's owner into an app reviewer, who signs in without a code and works in test mode. */
export async function markAsReviewAccount(sql: Sql, ownerId: string, restaurantId: string) {
  await sql('update private.accounts set review_restaurant_id = $2 where id = $1', [ownerId, restaurantId]);
}
