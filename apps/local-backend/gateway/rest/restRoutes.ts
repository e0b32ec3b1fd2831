import { type Context, Hono } from 'hono';
import type { Auth } from '../auth/auth';
import type { Caller } from '../auth/caller';
import type { Database } from '../database/database';
import { functionCall } from '../database/functionCall';
import { jsonBody } from '../jsonBody';
import { Refusal, refusalOf } from '../refusal';
import { tableRead } from './tableRead';

type RestEnv = { Variables: { caller: Caller } };

function onlyRow(json: string): string {
  const rows: unknown = JSON.parse(json);
  if (!Array.isArray(rows)) return json;
  if (rows.length === 1) return JSON.stringify(rows[0]);
  const details = `The result contains ${rows.length} rows`;
  throw new Refusal(406, 'Cannot coerce the result to a single JSON object', 'PGRST116', details);
}

/** Table reads and function calls. The JSON is built by the database and passed on as text. */
export function restRoutes(db: Database, auth: Auth) {
  async function run(c: Context<RestEnv>, { text, params }: { text: string; params: unknown[] }) {
    const json = (await db.asCaller(c.var.caller, (sql) => sql.value<string | null>(text, params))) || 'null';
    // Only after the commit, or a caller could undo the count of a wrong PIN by insisting on a row.
    return c.req.header('accept')?.includes('vnd.pgrst.object') ? onlyRow(json) : json;
  }

  const answer = (c: Context, json: string) => c.body(json, 200, { 'Content-Type': 'application/json' });

  return new Hono<RestEnv>()
    .onError((error, c) => {
      const { status, code, message, details, hint } = refusalOf(error);
      return c.json({ code, message, details, hint }, status);
    })
    .use(auth.requirePublicKey)
    .use(async (c, next) => {
      c.set('caller', await auth.callerOf(c));
      await next();
    })
    .post('/rpc/:name', async (c) => {
      const name = c.req.param('name');
      const call = functionCall(db.catalogue, 'public', name, await jsonBody(c));
      const json = await run(c, call);
      return call.returns === 'nothing' ? c.body(null, 204) : answer(c, json);
    })
    .get('/:table', async (c) => {
      const read = tableRead(db.catalogue, c.req.param('table'), new URL(c.req.url).searchParams);
      return answer(c, await run(c, read));
    })
    .all('/:table', () => {
      throw new Refusal(403, 'Tables are written through functions only.', '42501');
    });
}
