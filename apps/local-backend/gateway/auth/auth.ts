/*
 * Issues and checks the sessions of signed-in users. A session is a database row that holds the
 * hash of its refresh token, while access tokens are short-lived JWTs signed with a key kept in
 * the same database. `createSession` stores the row and then goes through `refreshSession`, so
 * first and later tokens are built alike. `verify` relies on signature and expiry without reading
 * the row; `userOfSession` is what notices that a session has ended.
 */
import { createHash, randomBytes } from 'node:crypto';
import type { Context } from 'hono';
import { createMiddleware } from 'hono/factory';
import { errors, jwtVerify, SignJWT } from 'jose';
import type { Database } from '../database/database';
import { Refusal } from '../refusal';
import type { Caller, Claims } from './caller';

const TOKEN_LIFE_SECONDS = 3600;

interface SessionRow {
  session_id: string;
  id: string;
  email: string;
  created_at: string;
}

const SESSIONS = `
  select s.id as session_id, u.id, u.email, u.created_at
  from auth.sessions s join auth.users u on u.id = s.user_id`;

/**
 * The same token gives the same hash, which lets a session be found by comparing hashes.
 */
const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');

const userOf = ({ id, email, created_at }: SessionRow) => ({
  id,
  email,
  created_at,
  aud: 'authenticated',
  role: 'authenticated',
  app_metadata: {},
  user_metadata: {},
});

/** Made on the first start and kept with the data, so that sessions outlive a restart. */
async function signingKey({ sql }: Database) {
  // New bytes are offered at each start, but a key already stored wins. The read below fetches
  // whichever one stands; signing with the new bytes directly would invalidate earlier tokens.
  await sql(`insert into gateway.settings values ('signing_key', $1) on conflict do nothing`, [
    randomBytes(32).toString('hex'),
  ]);
  return Buffer.from(
    await sql.value<string>(`select value from gateway.settings where name = 'signing_key'`),
    'hex',
  );
}

export async function createAuth(db: Database, publicKey: string) {
  const key = await signingKey(db);

  /** The refresh token stays the same, so a refresh whose answer is lost can simply be repeated. */
  async function refreshSession(refreshToken: string, lifeSeconds = TOKEN_LIFE_SECONDS) {
    const [row] = await db.sql<SessionRow>(`${SESSIONS} where s.refresh_token_hash = $1`, [
      hashOf(refreshToken),
    ]);
    if (!row)
      throw new Refusal(400, 'Invalid Refresh Token: Refresh Token Not Found', 'refresh_token_not_found');
    // JWT times are whole seconds: at 1,700,000,000,500 ms, a life of 3600 gives 1,700,003,600. A
    // life of -10 gives a token that expired ten seconds ago.
    const expiresAt = Math.floor(Date.now() / 1000) + lifeSeconds;
    const accessToken = await new SignJWT({
      email: row.email,
      role: 'authenticated',
      session_id: row.session_id,
    })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .setSubject(row.id)
      .setAudience('authenticated')
      .setIssuedAt()
      .setExpirationTime(expiresAt)
      .sign(key);
    return {
      access_token: accessToken,
      refresh_token: refreshToken,
      token_type: 'bearer' as const,
      expires_in: lifeSeconds,
      expires_at: expiresAt,
      user: userOf(row),
    };
  }

  async function verify(token: string): Promise<Claims> {
    // The client sends its public key as the bearer token when nobody is signed in, so that counts
    // as no token.
    if (!token || token === publicKey) throw new Refusal(401, 'Sign in to continue.', '42501');
    try {
      // Naming the algorithm here keeps a token's own header from choosing another, such as
      // `none`.
      return (await jwtVerify<Claims>(token, key, { algorithms: ['HS256'] })).payload;
    } catch (error) {
      throw new Refusal(401, error instanceof errors.JWTExpired ? 'JWT expired' : 'Invalid JWT', 'PGRST301');
    }
  }

  return {
    verify,
    refreshSession,

    /** Signs the user in: whoever calls this has checked who they are. Not to be called inside a transaction. */
    async createSession(userId: string, lifeSeconds?: number) {
      const refreshToken = randomBytes(24).toString('base64url');
      // The row has to be stored before `refreshSession` runs, since that finds the session by
      // this hash.
      await db.sql.insert('auth.sessions', [{ user_id: userId, refresh_token_hash: hashOf(refreshToken) }]);
      return refreshSession(refreshToken, lifeSeconds);
    },

    async userOfSession(sessionId: string) {
      const [row] = await db.sql<SessionRow>(`${SESSIONS} where s.id = $1`, [sessionId]);
      if (!row) throw new Refusal(403, 'This session has ended.', 'session_not_found');
      return userOf(row);
    },

    isPublicKey: (sent: string | null) => sent === publicKey,

    requirePublicKey: createMiddleware(async (c, next) => {
      if (c.req.header('apikey') !== publicKey) throw new Refusal(401, 'Invalid API key');
      await next();
    }),

    async callerOf(c: Context): Promise<Caller> {
      // The token is taken out of the headers, which `asCaller` later hands to SQL as
      // `request.headers`.
      const { authorization = '', ...headers } = c.req.header();
      // A missing header or another scheme becomes an empty token, which `verify` refuses.
      const claims = await verify(/^Bearer (.+)$/i.exec(authorization)?.[1] ?? '');
      return { userId: claims.sub, claims, headers };
    },
  };
}

export type Auth = Awaited<ReturnType<typeof createAuth>>;
export type Session = Awaited<ReturnType<Auth['createSession']>>;
