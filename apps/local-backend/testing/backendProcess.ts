// The process behind `testBackend`. It runs its parent's SQL, and ends when its parent does.
import { type BackendOptions, startBackend } from '../startBackend';
import { createTestDatabase } from './testDatabase';

export type SqlMethod = 'query' | 'value' | 'insert' | 'call';
/**
 * `never` lets one spread of the arguments type-check against all four methods, whatever each
 * takes second.
 */
export type SqlRequest = { id: number; method: SqlMethod; args: [string, never] };
export type SqlAnswer = { id: number; result?: unknown; error?: { message: string; code?: string } };

export type ProcessOptions = Pick<BackendOptions, 'dataFolder' | 'port'>;

const options: ProcessOptions = JSON.parse(process.argv[2] ?? '{}');
/**
 * With a data folder there is no test database, so `databaseUrl` stays undefined and `stop` has
 * nothing to drop.
 */
const database = options.dataFolder ? null : await createTestDatabase();
const backend = await startBackend({
  ...options,
  databaseUrl: database?.url,
  webFolder: process.env.KORVEL_WEB_BUILD,
});
/**
 * Spreading a function copies the properties attached to it, here the other methods; the function
 * itself becomes `query`.
 */
const methods = { ...backend.db.sql, query: backend.db.sql };

async function answer({ id, method, args }: SqlRequest): Promise<SqlAnswer> {
  try {
    return { id, result: await methods[method](...args) };
  } catch (error) {
    // An Error's message is lost when it is sent as JSON, so the fields are copied out.
    const { message, code } = error as Error & { code?: string };
    return { id, error: { message, code } };
  }
}

async function stop() {
  await backend.close();
  await database?.drop();
  process.exit(0);
}

// A parent that has gone cannot be answered, which is no fault.
const tellParent = (message: object) => process.send?.(message, () => {});

process.on('message', async (request: SqlRequest) => tellParent(await answer(request)));
process.once('disconnect', stop);
// The parent may have gone during the awaits above, before anything listened for `disconnect`.
if (process.connected) tellParent({ url: backend.url });
else await stop();
