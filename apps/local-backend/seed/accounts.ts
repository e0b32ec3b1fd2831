import { randomUUID } from 'node:crypto';
import type { Sql } from '../gateway/database/sql';

interface AccountColumns {
  role?: 'owner' | 'reseller' | 'superadmin';
  [column: string]: unknown;
}

/** Makes a user and its account, and answers their shared id. */
export async function seedAccount(sql: Sql, email: string, columns: AccountColumns): Promise<string> {
  const id = randomUUID();
  await sql.insert('auth.users', [{ id, email: email.toLowerCase() }]);
  await sql.insert('private.accounts', [{ id, ...columns }]);
  return id;
}
