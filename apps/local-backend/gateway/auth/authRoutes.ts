/*
 * Serves the auth endpoints for health, the current user, refreshing and signing out. The order of
 * the chain matters: `/health` comes before the key check and answers without a key, while the
 * routes after it need one. Errors from the handlers end in `onError`, which gives them one JSON
 * form.
 */
import { Hono } from 'hono';
import type { Database } from '../database/database';
import { jsonBody } from '../jsonBody';
import { Refusal, refusalOf } from '../refusal';
import type { Auth } from './auth';

/**
 * The user condition holds for each scope, so nobody else's sessions are touched. `$2` is the
 * caller's session, and a scope other than `local` or `others` ends them all.
 */
const END_SESSIONS = `
  delete from auth.sessions
  where user_id = $1 and case $3::text when 'local' then id = $2 when 'others' then id <> $2 else true end`;

export function authRoutes(db: Database, auth: Auth) {
  return new Hono()
    .onError((error, c) => {
      const { status, code, message } = refusalOf(error);
      return c.json({ code: status, error_code: code, msg: message }, status);
    })
    .get('/health', (c) => c.json({ status: 'ok' }))
    .use(auth.requirePublicKey)
    .get('/user', async (c) => {
      const { claims } = await auth.callerOf(c);
      return c.json(await auth.userOfSession(claims.session_id));
    })
    .post('/token', async (c) => {
      const { refresh_token: token } = await jsonBody(c);
      if (c.req.query('grant_type') !== 'refresh_token' || typeof token !== 'string') {
        throw new Refusal(400, 'Only a refresh token can be exchanged here.', 'validation_failed');
      }
      // Without `expires_at` the client counts from its own clock, which may be far from ours.
      return c.json({ ...(await auth.refreshSession(token)), expires_at: undefined });
    })
    .post('/logout', async (c) => {
      const { userId, claims } = await auth.callerOf(c);
      await db.sql(END_SESSIONS, [userId, claims.session_id, c.req.query('scope') ?? 'global']);
      return c.body(null, 204);
    });
}
