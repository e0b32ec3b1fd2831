import type { Outbox } from './control/outbox';
import type { Auth } from './gateway/auth/auth';
import type { Database } from './gateway/database/database';
import type { Storage } from './gateway/storage';

/** Not a secret: it only tells the backend which app is calling. */
export const DEFAULT_PUBLIC_KEY = 'korvel-local-public-key';

/** What endpoints, controls and seeds work with. */
export interface Backend {
  url: string;
  db: Database;
  auth: Auth;
  storage: Storage;
  outbox: Outbox;
}
