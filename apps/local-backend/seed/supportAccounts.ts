import type { Sql } from '../gateway/database/sql';
import type { Storage } from '../gateway/storage';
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

const PARTNER_LOGO_PATH = 'demo/partner.svg';

/** An arch beside the demo partner's name. */
const PARTNER_LOGO = `<svg xmlns="http://www.w3.org/2000/svg" width="276" height="120" viewBox="0 0 138 60">
  <path d="M6 44V28a13 13 0 0 1 26 0v16" fill="none" stroke="#000" stroke-width="6" />
  <text x="42" y="38" font-family="sans-serif" font-size="16" font-weight="bold">Northgate</text>
</svg>`;

/** Gives a location's partner the artwork that closes its customer copies. */
export async function seedPartnerLogo(sql: Sql, storage: Storage, restaurantId: string) {
  await storage.put('partner-assets', PARTNER_LOGO_PATH, PARTNER_LOGO);
  await sql(
    'update private.partners set logo_path = $2 where id = (select partner_id from restaurants where id = $1)',
    [restaurantId, PARTNER_LOGO_PATH],
  );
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
