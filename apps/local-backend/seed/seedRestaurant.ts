import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Sql } from '../gateway/database/sql';
import type { Storage } from '../gateway/storage';
import { seedAccount } from './accounts';
import type { SeedContext } from './context';
import { seedSteps } from './steps';

type Steps = typeof seedSteps;

export const restaurantOptions = z.object({
  name: z.string().optional(),
  /** An account that exists gains the restaurant as one more location. */
  ownerEmail: z.email().optional(),
  /** Columns of `restaurants` to set differently. */
  columns: z.record(z.string(), z.unknown()).optional(),
  /** Where the restaurant's clock starts. */
  now: z.iso.datetime({ offset: true }).optional(),
  /** Seed steps to leave out, or the only ones to run. */
  skip: z.array(z.string()).optional(),
  only: z.array(z.string()).optional(),
  isDemo: z.boolean().optional(),
});

export type RestaurantOptions = z.infer<typeof restaurantOptions>;

export interface SeededRestaurant {
  restaurantId: string;
  ownerId: string;
  ownerEmail: string;
  ownerStaffId: string;
  /** What each step answered; nothing for one that was left out. */
  seeded: { [Name in keyof Steps]: Awaited<ReturnType<Steps[Name]>> };
}

const OWNER = { first_name: 'Olivia', last_name: 'Hart' };

const LOCATION = {
  friendly_id: 'COPPER',
  address: '14 Exmouth Market, London EC1R 4QE',
  latitude: 51.5262,
  longitude: -0.1089,
  operating_hours: [1, 2, 3, 4, 5, 6, 7].map((day) => ({
    day_of_week: day,
    start_time: '08:00',
    end_time: '23:30',
  })),
};

async function seedLocation(sql: Sql, { name = 'The Copper Pot', columns, now }: RestaurantOptions) {
  const id = randomUUID();
  const [organization] = await sql.insert('private.organizations', [{ name: `${name} Ltd` }]);
  await sql.insert('restaurants', [{ ...LOCATION, organization_id: organization?.id, name, ...columns, id }]);
  if (now) await sql.call('private.set_clock', { p_restaurant_id: id, p_now: now });
  return id;
}

async function seedOwner(sql: Sql, restaurantId: string, email: string) {
  const ownerId =
    (await sql.value<string | null>('select id from auth.users where email = lower($1)', [email])) ??
    (await seedAccount(sql, email, { full_name: `${OWNER.first_name} ${OWNER.last_name}` }));
  const ownerStaffId = randomUUID();
  const membership = { restaurant_id: restaurantId, account_id: ownerId };
  await sql.insert('private.memberships', [membership]);
  const [role] = await sql.insert('staff_roles', [
    { restaurant_id: restaurantId, name: 'Owner', color: '#0E60FD' },
  ]);
  await sql.insert('staff', [
    { id: ownerStaffId, ...membership, ...OWNER, role_id: role?.id, is_owner: true },
  ]);
  return { ownerId, ownerStaffId };
}

/** A restaurant with its owner and every area's sample data. Run it in a transaction. */
export async function seedRestaurant(
  sql: Sql,
  storage: Storage,
  options: RestaurantOptions,
): Promise<SeededRestaurant> {
  // Nobody can be watching a restaurant that does not exist yet.
  await sql(`select set_config('gateway.unwatched', 'on', true)`);
  const restaurantId = await seedLocation(sql, options);
  const ownerEmail = options.ownerEmail ?? `owner-${restaurantId.slice(0, 8)}@korvel.test`;
  const owner = await seedOwner(sql, restaurantId, ownerEmail);

  const context: SeedContext = { sql, storage, restaurantId, ...owner, isDemo: options.isDemo ?? false };
  const seeded: Record<string, unknown> = {};
  for (const [name, step] of Object.entries<(context: SeedContext) => Promise<unknown>>(seedSteps)) {
    const isWanted = (options.only?.includes(name) ?? true) && !options.skip?.includes(name);
    if (isWanted) seeded[name] = await step(context);
  }
  return { restaurantId, ownerEmail, ...owner, seeded: seeded as SeededRestaurant['seeded'] };
}
