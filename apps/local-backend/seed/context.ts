import type { Sql } from '../gateway/database/sql';
import type { Storage } from '../gateway/storage';

/** What each step is given. All steps share one transaction, and see the rows of the steps before them. */
export interface SeedContext {
  sql: Sql;
  storage: Storage;
  restaurantId: string;
  ownerStaffId: string;
  /** The restaurant that `npm start` shows, which can afford more than one made for a test. */
  isDemo: boolean;
}
