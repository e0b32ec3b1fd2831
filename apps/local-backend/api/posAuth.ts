/*
 * Signs accounts in to the tablet. An email posted to start is refused, answered with a session at
 * once, answered with a request for a password, or, for an owner, answered with a code challenge.
 * The challenge's id then comes back through resend or verify, while the password route takes the
 * email again. Verify and password both end in redeem, where a database function judges the secret
 * before signedIn creates the session. The context that comes with a new session can also be
 * fetched later, by a caller who holds a token.
 */
import { randomInt } from 'node:crypto';
import { z } from 'zod';
import type { Backend } from '../backend';
import { Refusal } from '../gateway/refusal';
import { apiRoutes, readBody } from './frame';

const RESEND_WAIT_SECONDS = 30;

interface Account {
  id: string;
  email: string;
  role: string;
  phone: string | null;
  isReview: boolean;
}

/**
 * Callers append their own where clause, and resend a further join as well. An account without a
 * matching row in auth.users is not found.
 */
const ACCOUNTS = `
  select a.id, u.email, a.role, a.phone_e164 as phone, a.review_restaurant_id is not null as "isReview"
  from private.accounts a join auth.users u using (id)`;

const ENTER_EMAIL = 'Enter your email address.';
const START_AGAIN = 'This sign-in has ended. Start again.';
/**
 * Trimming comes before the length check, so blanks alone count as no address. Lower case matters
 * because start compares the address with u.email exactly.
 */
const byEmail = z.object({ email: z.string(ENTER_EMAIL).trim().toLowerCase().min(1, ENTER_EMAIL) });
const byChallenge = z.object({ challenge: z.guid(START_AGAIN) });

const contextOf = ({ db }: Backend, accountId: string) =>
  db.sql.call<object>('private.admin_context', { p_account_id: accountId });

/**
 * The context is spread beside the tokens, so a session key in it would replace them.
 */
async function signedIn(backend: Backend, accountId: string) {
  const session = await backend.auth.createSession(accountId);
  return {
    session: { accessToken: session.access_token, refreshToken: session.refresh_token },
    ...(await contextOf(backend, accountId)),
  };
}

/** Signs in whoever the function answers, or refuses as it does. */
async function redeem(backend: Backend, name: string, args: Record<string, string>) {
  const outcome = await backend.db.sql.call<{ accountId: string } | { refusal: string }>(name, args);
  if ('refusal' in outcome) throw new Refusal(401, outcome.refusal);
  return signedIn(backend, outcome.accountId);
}

/**
 * A phone number ending in 3456 is shown as •••• 3456, but an email address is shown whole.
 */
const challengeFor = ({ email, phone }: Account, challenge: string, retryAfterSeconds: number) => ({
  challenge,
  destination: phone ? `•••• ${phone.slice(-4)}` : email,
  deliveryChannel: phone ? 'sms' : 'email',
  retryAfterSeconds,
});

/** The account's last code, while it is too new to be replaced. */
async function freshChallenge({ db }: Backend, account: Account) {
  const [last] = await db.sql<{ id: string; secondsSinceSent: number }>(
    `select id, extract(epoch from private.account_now(account_id) - sent_at)::float as "secondsSinceSent"
     from private.login_challenges where account_id = $1 order by sent_at desc limit 1`,
    [account.id],
  );
  // A code sent 12.4 seconds ago leaves 17.6, which is answered as 18. One sent 29.2 seconds ago
  // leaves 0.8 and already counts as replaceable. Without an earlier code the wait is 0.
  const wait = last ? RESEND_WAIT_SECONDS - last.secondsSinceSent : 0;
  // The tablet's countdown is rounded to whole seconds.
  return last && wait > 1 ? challengeFor(account, last.id, Math.ceil(wait)) : null;
}

/** The account's earlier codes stop working. A tablet that never hears of the new one can still ask for another. */
async function sendCode({ db, outbox }: Backend, account: Account) {
  // The upper bound is exclusive, so the number runs from 0 to 999999; 4217 becomes 004217.
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  // Older rows are moved back a day instead of being deleted, so resend can still find the account
  // by an old challenge id. A row moved back twice is over two days old and goes at the next code.
  // The two date conditions exclude each other, so no row is both updated and deleted.
  const challenge = await db.sql.value<string>(
    `with forgotten as (
       delete from private.login_challenges
       where account_id = $1 and sent_at < private.account_now($1) - interval '2 days'
     ), replaced as (
       update private.login_challenges set sent_at = sent_at - interval '1 day'
       where account_id = $1 and sent_at >= private.account_now($1) - interval '2 days'
     )
     insert into private.login_challenges (account_id, code_hash, sent_at)
     values ($1, private.hash_secret($2), private.account_now($1))
     returning id`,
    [account.id, code],
  );
  // Sent after the insert has succeeded, so that nobody receives a code without a challenge to
  // redeem it against.
  outbox.send({ to: account.phone ?? account.email, text: `Your Korvel sign-in code is ${code}.` });
  return challengeFor(account, challenge, RESEND_WAIT_SECONDS);
}

export const posSignInApi = apiRoutes()
  .post('/api/pos-auth/start', async (c) => {
    const { backend } = c.var;
    const { email } = await readBody(c, byEmail);
    const [account] = await backend.db.sql<Account>(`${ACCOUNTS} where u.email = $1`, [email]);
    if (!account) throw new Refusal(404, 'No account uses that email address.');
    // Tested before the role, because an owner's account under review would otherwise be sent a
    // code.
    if (account.isReview) return c.json(await signedIn(backend, account.id));
    if (account.role !== 'owner') return c.json({ method: 'password', role: account.role });
    // Starting again within the wait answers with the challenge already sent and the seconds left,
    // and sends nothing.
    return c.json((await freshChallenge(backend, account)) ?? (await sendCode(backend, account)));
  })

  .post('/api/pos-auth/resend', async (c) => {
    const { backend } = c.var;
    const { challenge } = await readBody(c, byChallenge);
    const [account] = await backend.db.sql<Account>(
      `${ACCOUNTS} join private.login_challenges c on c.account_id = a.id where c.id = $1`,
      [challenge],
    );
    if (!account) throw new Refusal(410, START_AGAIN);
    // The wait is that of the account's newest code, even if the tablet asks with an older
    // challenge.
    if (await freshChallenge(backend, account)) throw new Refusal(429, 'Wait a moment before asking again.');
    return c.json(await sendCode(backend, account));
  })

  .post('/api/pos-auth/verify', async (c) => {
    const { challenge, code } = await readBody(c, byChallenge.extend({ code: z.string() }));
    const args = { p_challenge_id: challenge, p_code: code };
    return c.json(await redeem(c.var.backend, 'private.redeem_login_code', args));
  })

  .post('/api/pos-auth/password', async (c) => {
    const { email, password } = await readBody(c, byEmail.extend({ password: z.string() }));
    const args = { p_email: email, p_password: password };
    return c.json(await redeem(c.var.backend, 'private.redeem_password', args));
  });

export const posContextApi = apiRoutes().get('/api/pos-auth/context', async (c) =>
  c.json(await contextOf(c.var.backend, c.var.caller.userId)),
);
