/*
 * Implements the driver for a Postgres server. Queries and transactions run on a pool, while one
 * separate connection holds the claim on the database and hears notifications. The claim is taken
 * before the pool is made and given up after the pool has closed.
 */
import { setTimeout } from 'node:timers/promises';
import pg from 'pg';
import { StartRefusal } from '../refusal';
import { type Connection, columnParsers, type Driver } from './driver';

const RECLAIM_PAUSE_MS = 1_000;

/** A failed connection also fails whatever is using it. Unheard, its event would end the process. */
const ignoreFailure = () => {};

/**
 * A pool may run each query on a different connection, so statements that belong together need a
 * single client, as in `transaction`.
 */
function connectionOf(client: pg.Pool | pg.PoolClient): Connection {
  return {
    query: async (text, params) => (await client.query(text, params)).rows,
    script: async (text) => void (await client.query(text)),
  };
}

/** A connection of its own, which holds the database against a second backend and hears its notifications. */
async function claimDatabase(config: pg.ClientConfig) {
  const client = new pg.Client(config).on('error', ignoreFailure);
  await client.connect().catch((error: Error) => {
    throw new StartRefusal(`The database at DATABASE_URL could not be opened: ${error.message}.`);
  });
  // Answers at once instead of waiting for the lock. The lock belongs to this connection, so the
  // server frees it when the connection ends, even after a crash.
  const { rows } = await client.query(`select pg_try_advisory_lock(hashtext('local-backend')) as claimed`);
  if (rows[0].claimed) return client;
  await client.end();
  throw new StartRefusal(
    'Another local backend is already using the database at DATABASE_URL; stop it first.',
  );
}

/** Keeps the claim, and its channels, across restarts of the server. */
async function keepClaim(config: pg.ClientConfig) {
  const listeners = new Map<string, () => void>();
  // Tells a deliberate end from a lost connection, as both raise the same event.
  let isReleased = false;
  let client = await claim();

  async function claim() {
    const claimed = await claimDatabase(config);
    claimed.on('notification', ({ channel }) => listeners.get(channel)?.());
    // Attached only once the claim has succeeded, so a failed attempt starts no second round of
    // retries.
    return claimed.once('end', reclaim);
  }

  // Reads `client` at the time of the call, since each reclaim replaces it.
  const hear = (channel: string) => client.query(`listen ${pg.escapeIdentifier(channel)}`);

  async function reclaim(): Promise<void> {
    await setTimeout(RECLAIM_PAUSE_MS, undefined, { ref: false });
    if (isReleased) return;
    const claimed = await claim().catch((error: Error) => console.error(error.message));
    if (!claimed) return reclaim();
    client = claimed;
    // `release` may have run while the claim was being made, and then it ended only the old
    // connection.
    if (isReleased) return client.end();
    // A notice may have been missed meanwhile. If the server has gone again, this connection's end starts over.
    for (const [channel, onNotice] of listeners) await hear(channel).then(onNotice, ignoreFailure);
  }

  return {
    async listen(channel: string, onNotice: () => void) {
      // Registered first, so that a notice arriving at once finds its listener and a later reclaim
      // listens to the channel again.
      listeners.set(channel, onNotice);
      await hear(channel);
    },
    release() {
      // Has to come before the end, which would otherwise set off a reclaim.
      isReleased = true;
      return client.end();
    },
  };
}

export async function openServerDriver(url: string): Promise<Driver> {
  const config: pg.ClientConfig = {
    connectionString: url,
    options: '-c timezone=UTC -c search_path=public',
    types: { getTypeParser: (type: number) => columnParsers[type] ?? pg.types.getTypeParser(type) },
  };
  const claim = await keepClaim(config);
  const pool = new pg.Pool(config).on('connect', (client) => client.on('error', ignoreFailure));
  pool.on('error', (error) => console.error('An idle database connection failed:', error.message));

  return {
    ...connectionOf(pool),
    async transaction(work) {
      const client = await pool.connect();
      try {
        await client.query('begin');
        const result = await work(connectionOf(client));
        await client.query('commit');
        return result;
      } catch (error) {
        // A rollback that fails, as on a lost connection, must not hide the error that caused it.
        await client.query('rollback').catch(ignoreFailure);
        throw error;
      } finally {
        client.release();
      }
    },
    listen: claim.listen,
    async close() {
      // Waits until clients in use are handed back, so running transactions finish under the
      // claim.
      await pool.end();
      await claim.release();
    },
  };
}
