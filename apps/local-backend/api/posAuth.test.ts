/*
 * Tests signing in to the till by emailed code and, for delegates, by password. A helper creates a
 * restaurant, starts a sign-in and keeps the current challenge, so tests can verify, resend or
 * start again as a tablet would. Codes are read from the outbox, and expiry and waiting times are
 * reached by moving the restaurant's clock instead of waiting.
 */
import { expect, it } from 'vitest';
import { createRestaurant } from '../testing/createRestaurant';

async function startSignIn() {
  const restaurant = await createRestaurant({ only: [] });
  const post = (step: string, body: object) =>
    restaurant.api<{ challenge: string }>(`/api/pos-auth/${step}`, body);
  // The spaces and capitals make each start also prove that the address is normalised.
  const start = () => post('start', { email: ` ${restaurant.ownerEmail.toUpperCase()} ` });
  let { challenge } = await start();
  // The functions below share the challenge variable and follow its changes, whereas the returned
  // field keeps the value from the first start.
  return {
    restaurant,
    post,
    challenge,
    verify: (code: string) => post('verify', { challenge, code }),
    async startAgain() {
      ({ challenge } = await start());
    },
    async resend() {
      ({ challenge } = await post('resend', { challenge }));
    },
    async sentCode() {
      // Takes the first message listed for the owner, which the tests rely on being the latest
      // code.
      const [message] = await restaurant.control<{ text: string }[]>('outbox', { to: restaurant.ownerEmail });
      return /\d{6}/.exec(message!.text)![0];
    },
  };
}

it('takes a code once, and not after ten minutes', async () => {
  const { restaurant, verify, resend, sentCode } = await startSignIn();
  // One second more than ten minutes.
  await restaurant.advanceClock(601_000);
  await expect(verify(await sentCode())).rejects.toThrow('expired');

  // An expired challenge can still be exchanged for a new code.
  await resend();
  expect(await verify(await sentCode())).toMatchObject({
    admin: { id: restaurant.ownerId, role: 'owner' },
    restaurants: [{ id: restaurant.restaurantId, friendlyId: 'COPPER' }],
  });
  // This is the code that has just worked, so using it up is reported like expiry.
  await expect(verify(await sentCode())).rejects.toThrow('expired');
  // As after a sign-in whose answer was lost.
  await resend();
  await verify(await sentCode());
});

it('sends another code to a tablet that never heard of the last one', async () => {
  const { restaurant, verify, resend, sentCode, post, challenge } = await startSignIn();
  await restaurant.advanceClock(30_000);
  // Posted directly, so the helper does not learn the new challenge. The tablet then holds the old
  // challenge while the owner reads the new code.
  await post('resend', { challenge });
  await expect(verify(await sentCode())).rejects.toThrow('Ask for another');
  await restaurant.advanceClock(30_000);
  // The old challenge still serves to ask for another code, so the tablet is not stuck.
  await resend();
  expect(await verify(await sentCode())).toHaveProperty('session');
});

it('allows five tries, then one a minute, however often the sign-in is started again', async () => {
  const { restaurant, verify, resend, startAgain, sentCode } = await startSignIn();
  for (let tries = 0; tries < 5; tries++) await expect(verify('x')).rejects.toThrow('not correct');
  await expect(resend()).rejects.toMatchObject({ status: 429 });
  // A new start brings a new challenge and code, yet the count of wrong tries carries over: even
  // the right code is refused next.
  await startAgain();
  await expect(verify(await sentCode())).rejects.toThrow('Too many wrong codes. Ask for another.');

  await restaurant.advanceClock(30_000);
  await startAgain();
  await expect(verify(await sentCode())).rejects.toThrow('Try again in a minute');
  // Together with the 30 seconds above this makes one minute, which earns a single try. The wrong
  // code spends it, so the right one straight after must wait another minute.
  await restaurant.advanceClock(30_000);
  await expect(verify('x')).rejects.toThrow('not correct');
  await expect(verify(await sentCode())).rejects.toThrow('Try again in a minute');
  await restaurant.advanceClock(60_000);
  expect(await verify(await sentCode())).toHaveProperty('session');
});

it('allows a delegate five passwords, also when they come at once, and then makes them wait', async () => {
  const { restaurant, post } = await startSignIn();
  const { restaurantId } = restaurant;
  // The restaurant id makes the address unique, so runs do not share a count of tries.
  const email = `partner-${restaurantId}@korvel.test`;
  await restaurant.control('new-reseller', {
    email,
    password: 'secret',
    name: 'N',
    restaurantIds: [restaurantId],
  });
  // Turns a refusal into its message, since one rejection would otherwise end Promise.all before
  // the answers could be counted.
  const attempt = (password: string) =>
    post('password', { email, password }).catch((error: Error) => error.message);

  // Eight wrong passwords are sent at once. Exactly five may be judged wrong, so the limit has to
  // hold even when no request waits for another.
  const answers = await Promise.all([...'12345678'].map(attempt));
  expect(answers.filter((answer) => answer === 'Wrong email address or password.')).toHaveLength(5);
  // The right password, which shows that the wait applies whatever is entered.
  expect(await attempt('secret')).toMatch('Too many wrong passwords');
  await restaurant.advanceClock(60_000);
  expect(await attempt('secret')).toHaveProperty('session');
});

it('lets no owner in by password', async () => {
  const { restaurant, post } = await startSignIn();
  await expect(post('password', { email: restaurant.ownerEmail, password: '' })).rejects.toMatchObject({
    status: 401,
  });
});
