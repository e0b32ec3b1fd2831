import pg from 'pg';
import { StartRefusal } from '../refusal';
import { type Connection, columnParsers, type Driver } from './driver';

function connectionOf(client: pg.Pool | pg.PoolClient): Connection {
  return {
    query: async (text, params) => (await client.query(text, params)).rows,
    script: async (text) => void (await client.query(text)),
  };
}

/** A connection of its own, which holds the database against a second backend and hears its notifications. */
async function claimDatabase(config: pg.ClientConfig) {
  const client = new pg.Client(config);
  await client.connect().catch((error: Error) => {
    throw new StartRefusal(`The database at DATABASE_URL could not be opened: ${error.message}.`);
  });
  const { rows } = await client.query(`select pg_try_advisory_lock(hashtext('local-backend')) as claimed`);
  if (rows[0].claimed) return client;
  await client.end();
  throw new StartRefusal(
    'Another local backend is already using the database at DATABASE_URL; stop it first.',
  );
}

export async function openServerDriver(url: string): Promise<Driver> {
  const config: pg.ClientConfig = {
    connectionString: url,
    options: '-c timezone=UTC -c search_path=public',
    types: { getTypeParser: (type: number) => columnParsers[type] ?? pg.types.getTypeParser(type) },
  };
  const listener = await claimDatabase(config);
  const pool = new pg.Pool(config);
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
        await client.query('rollback');
        throw error;
      } finally {
        client.release();
      }
    },
    async listen(channel, onNotice) {
      listener.on('notification', (notice) => notice.channel === channel && onNotice());
      await listener.query(`listen ${pg.escapeIdentifier(channel)}`);
    },
    async close() {
      await pool.end();
      await listener.end();
    },
  };
}
