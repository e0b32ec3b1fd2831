import { expect, it } from 'vitest';
import { createRestaurant } from '../testing/createRestaurant';

async function startSignIn() {
  const restaurant = await createRestaurant({ only: [] });
  const post = (step: string, body: object) =>
    restaurant.api<{ challenge: string }>(`/api/pos-auth/${step}`, body);
  let { challenge } = await post('start', { email: ` ${restaurant.ownerEmail.toUpperCase()} ` });
  return {
    restaurant,
    post,
    verify: (code: string) => post('verify', { challenge, code }),
    async resend() {
      ({ challenge } = await post('resend', { challenge }));
    },
    async sentCode() {
      const [message] = await restaurant.control<{ text: string }[]>('outbox', { to: restaurant.ownerEmail });
      return /\d{6}/.exec(message!.text)![0];
    },
  };
}

it('takes a code once, and not after ten minutes', async () => {
  const { restaurant, verify, resend, sentCode } = await startSignIn();
  await restaurant.advanceClock(601_000);
  await expect(verify(await sentCode())).rejects.toThrow('expired');

  await resend();
  expect(await verify(await sentCode())).toMatchObject({
    admin: { id: restaurant.ownerId, role: 'owner' },
    restaurants: [{ id: restaurant.restaurantId, friendlyId: 'COPPER' }],
  });
  await expect(verify(await sentCode())).rejects.toThrow('expired');
});

it('allows five tries, and no new code straight away', async () => {
  const { verify, resend, sentCode } = await startSignIn();
  for (let tries = 0; tries < 5; tries++) await expect(verify('x')).rejects.toThrow('not correct');
  await expect(verify(await sentCode())).rejects.toThrow('Too many wrong codes');
  await expect(resend()).rejects.toMatchObject({ status: 429 });
});

it('lets no owner in by password', async () => {
  const { restaurant, post } = await startSignIn();
  await expect(post('password', { email: restaurant.ownerEmail, password: '' })).rejects.toMatchObject({
    status: 401,
  });
});
