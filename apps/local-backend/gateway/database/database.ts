import type { Caller } from '../auth/caller';
import { readCatalogue } from './catalogue';
import type { Driver } from './driver';
import { createSql, type Sql } from './sql';

const BECOME_CALLER = `
  select set_config('role', 'authenticated', true),
    set_config('request.jwt.claims', $1, true),
    set_config('request.headers', $2, true)`;

export async function createDatabase(driver: Driver) {
  const catalogue = await readCatalogue(driver);

  /** Use only the `sql` handed to the work: the embedded database has one connection, and would wait for ever. */
  const transaction = <Result>(work: (sql: Sql) => Promise<Result>) =>
    driver.transaction((connection) => work(createSql(connection, catalogue)));

  return {
    catalogue,
    /** Runs with every right. */
    sql: createSql(driver, catalogue),
    transaction,
    /** One transaction with the caller's rights alone. */
    asCaller: <Result>(caller: Caller, work: (sql: Sql) => Promise<Result>) =>
      transaction(async (sql) => {
        await sql(BECOME_CALLER, [JSON.stringify(caller.claims), JSON.stringify(caller.headers)]);
        return work(sql);
      }),
    listen: driver.listen,
  };
}

export type Database = Awaited<ReturnType<typeof createDatabase>>;
