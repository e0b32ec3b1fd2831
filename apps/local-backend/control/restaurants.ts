import { z } from 'zod';
import type { Session } from '../gateway/auth/auth';
import { restaurantOptions, type SeededRestaurant, seedRestaurant } from '../seed/seedRestaurant';
import { control } from './control';

export type NewRestaurant = SeededRestaurant & { session: Session };

export const restaurantControls = {
  /** A freshly seeded restaurant with its owner signed in. */
  'new-restaurant': control(
    restaurantOptions,
    async (options, { db, auth, storage }): Promise<NewRestaurant> => {
      const restaurant = await db.transaction((sql) => seedRestaurant(sql, storage, options));
      return { ...restaurant, session: await auth.createSession(restaurant.ownerId) };
    },
  ),

  /** Another sign-in of an account. A negative life gives a token that has expired. */
  'new-session': control(
    z.object({ accountId: z.guid(), lifeSeconds: z.int().optional() }),
    ({ accountId, lifeSeconds }, { auth }) => auth.createSession(accountId, lifeSeconds),
  ),
};
