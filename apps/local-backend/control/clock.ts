import { z } from 'zod';
import { control, forRestaurant } from './control';

const ADVANCE = `select private.set_clock($1, private.now($1) + $2::float8 * interval '1 millisecond')`;

/** Each restaurant has a clock of its own, which keeps running from wherever it is put. */
export const clockControls = {
  'advance-clock': control(
    forRestaurant.extend({ ms: z.number() }),
    async ({ restaurantId, ms }, { db }) => ({
      now: await db.sql.value(ADVANCE, [restaurantId, ms]),
    }),
  ),

  'set-clock': control(
    forRestaurant.extend({ now: z.iso.datetime({ offset: true }) }),
    async ({ restaurantId, now }, { db }) => ({
      now: await db.sql.call('private.set_clock', { p_restaurant_id: restaurantId, p_now: now }),
    }),
  ),
};
