/*
 * Brings the database straight to a state that a test needs: a named register with or without an
 * open day, a reseller, a superadmin or a review account. The register is prepared here in one
 * transaction, while the accounts are left to the seed functions.
 */
import { z } from 'zod';
import { markAsReviewAccount, seedReseller, seedSuperadmin } from '../seed/supportAccounts';
import { control, forRestaurant } from './control';

/**
 * In minor units, so 10,000 is the 100.00 of the float.
 */
const OPENING_FLOAT_MINOR = 10_000;
const credentials = z.object({ email: z.email(), password: z.string() });

export interface ReadyRegister {
  registerId: string;
  registerNumber: number;
  /** Null while the restaurant is closed. */
  registerDayId: string | null;
}

/** States that tests start from, reached without walking through the screens. */
export const sessionShortcuts = {
  /** A device's register with its name and, unless told otherwise, an open day whose float of 100.00 is counted. */
  'ready-register': control(
    forRestaurant.extend({ deviceId: z.string(), name: z.string(), dayOpen: z.boolean().default(true) }),
    ({ restaurantId, deviceId, name, dayOpen }, { db }) =>
      db.transaction(async (sql): Promise<ReadyRegister> => {
        // The register comes first, because the name and the day are both stored against its id.
        const register = await sql.call<{ id: string; register_number: number }>(
          'private.register_of_device',
          {
            p_restaurant_id: restaurantId,
            p_device_id: deviceId,
          },
        );
        await sql('update pos_registers set name = $2 where id = $1', [register.id, name]);
        if (dayOpen) {
          // A restaurant has at most one open day. If another register has opened it, nothing is
          // inserted and the earlier float stays. The restaurant's owner is entered as the one who
          // opened it.
          await sql(
            `insert into pos_register_days
               (restaurant_id, cash_register_id, opened_on_register_id, opening_amount, opened_by_staff_id)
             values ($1, $2, $2, $3, (select id from staff where restaurant_id = $1 and is_owner limit 1))
             on conflict (restaurant_id) where status = 'open' do nothing`,
            [restaurantId, register.id, OPENING_FLOAT_MINOR],
          );
        }
        // The day's id is asked for afresh, since the insert may have given way to a day that was
        // already open. With dayOpen false such a day is not closed, so the id can still be there.
        return {
          registerId: register.id,
          registerNumber: register.register_number,
          registerDayId: await sql.call('private.open_register_day_id', { p_restaurant_id: restaurantId }),
        };
      }),
  ),

  'new-reseller': control(
    credentials.extend({ name: z.string(), restaurantIds: z.array(z.guid()) }),
    ({ name, restaurantIds, ...account }, { db }) => seedReseller(db.sql, account, name, restaurantIds),
  ),

  'new-superadmin': control(credentials, (account, { db }) => seedSuperadmin(db.sql, account)),

  'mark-review-account': control(
    forRestaurant.extend({ ownerId: z.guid() }),
    ({ ownerId, restaurantId }, { db }) => markAsReviewAccount(db.sql, ownerId, restaurantId),
  ),
};
