import { randomUUID } from 'node:crypto';
import { createClient, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import WebSocket from 'ws';
import { DEFAULT_PUBLIC_KEY } from '../backend';
import type { NewRestaurant } from '../control/restaurants';
import type { RestaurantOptions } from '../seed/seedRestaurant';
import { answerOf, type TestBackend, testBackend } from './testBackend';

/** Calls the backend as one device would, with the given access token. */
export function connectDevice(url: string, token: string, deviceId: string = randomUUID()) {
  const client = createClient(url, DEFAULT_PUBLIC_KEY, {
    accessToken: async () => token,
    global: { headers: { 'x-pos-device-id': deviceId } },
    realtime: { transport: WebSocket as unknown as WebSocketLikeConstructor },
  });
  return {
    deviceId,
    client,

    /** A function's answer; a refusal is thrown with its `message` and `code`. */
    async rpc<Answer = unknown>(name: string, args: object = {}): Promise<Answer> {
      const { data, error } = await client.rpc(name, args);
      if (error) throw Object.assign(new Error(error.message), { code: error.code });
      return data;
    },

    /** The web API's answer to a GET, or to a POST when there is a body. */
    api: <Answer = unknown>(path: string, body?: object, method = body ? 'POST' : 'GET') =>
      answerOf<Answer>(
        fetch(`${url}${path}`, {
          method,
          headers: {
            Authorization: `Bearer ${token}`,
            'Content-Type': 'application/json',
            'x-pos-device-id': deviceId,
          },
          body: body && JSON.stringify(body),
        }),
      ),
  };
}

/** A seeded restaurant of this test's own, with its owner signed in. */
export async function createRestaurant(options: RestaurantOptions = {}, host?: TestBackend) {
  const { url, sql, ...backend } = host ?? (await testBackend());
  const restaurant = await backend.control<NewRestaurant>('new-restaurant', options);
  const { restaurantId, session } = restaurant;
  const control = <Answer = unknown>(name: string, input: object = {}) =>
    backend.control<Answer>(name, { restaurantId, ...input });
  const anotherDevice = (deviceId?: string) => connectDevice(url, session.access_token, deviceId);

  return {
    ...restaurant,
    ...anotherDevice(),
    anotherDevice,
    url,
    sql,
    control,
    advanceClock: (ms: number) => control<{ now: string }>('advance-clock', { ms }),
  };
}

export type TestRestaurant = Awaited<ReturnType<typeof createRestaurant>>;
