import type { Sql } from '../gateway/database/sql';
import type { Storage } from '../gateway/storage';
import { seedRestaurant } from './seedRestaurant';

const OWNER_EMAIL = 'owner@korvel.test';

/** What a first start finds. */
export async function seedDemo(sql: Sql, storage: Storage) {
  await seedRestaurant(sql, storage, { ownerEmail: OWNER_EMAIL, isDemo: true });
}

export const signInHelp = () =>
  `Sign in as ${OWNER_EMAIL}. The code appears here and in the simulator panel beside the app.`;
