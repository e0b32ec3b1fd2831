/*
 * Calls database functions through the `/rpc` route and checks the shape of answers, the codes of
 * refusals and what a failed call leaves behind. The sample functions are created first, then the
 * catalogue is read and the routes are built on it, in that order. The app is called in process,
 * without a port, while `db.sql` looks at the same database from outside any call. The tests share
 * one seeded restaurant.
 */
import { afterAll, expect, test } from 'vitest';
import { DEFAULT_PUBLIC_KEY } from '../../backend';
import { seedRestaurant } from '../../seed/seedRestaurant';
import { startBackend } from '../../startBackend';
import { createTestDatabase } from '../../testing/testDatabase';
import { readCatalogue } from '../database/catalogue';
import { restRoutes } from './restRoutes';

/**
 * Each entry is the text behind `create function`. Together they cover the kinds of result the
 * route must tell apart: a single value, a set of bare values, a set of named columns, a row type
 * and void.
 */
const SAMPLE_FUNCTIONS = [
  `echo(p_text text, p_json jsonb default '"default"', p_ids uuid[] default null) returns jsonb
    language sql as $$ select jsonb_build_array(p_text, p_json, p_ids) $$`,
  `numbers(p_count int) returns setof int language sql as $$ select generate_series(1, p_count) $$`,
  `named_numbers(p_count int) returns table (n int) language sql as $$ select generate_series(1, p_count) $$`,
  `no_tab() returns tabs language sql as $$ select null::tabs $$`,
  `nothing() returns void language plpgsql as $$ begin end $$`,
  `who() returns text[] language sql as $$ select array[current_user::text, auth.uid()::text, private.device_id()] $$`,
  `rename_then_refuse() returns void language plpgsql security definer as $$
    begin
      update restaurants set name = 'Renamed';
      raise exception 'Not today.' using hint = 'tomorrow';
    end $$`,
  `conflict() returns void language plpgsql as $$ begin raise exception 'Taken.' using errcode = 'PT409'; end $$`,
  `add_guest(p_restaurant_id uuid, p_request_id text) returns jsonb language plpgsql security definer as $$
    declare
      v_answer jsonb := private.replayed_answer(p_restaurant_id, 'guest', p_request_id);
    begin
      if v_answer is not null then return v_answer; end if;
      insert into customers (restaurant_id) values (p_restaurant_id) returning to_jsonb(id) into v_answer;
      perform pg_sleep(0.02);
      return private.remember_answer(p_restaurant_id, 'guest', p_request_id, v_answer);
    end $$`,
];

const database = await createTestDatabase();
const { db, auth, storage, close } = await startBackend({ databaseUrl: database?.url });
afterAll(async () => {
  // The backend lets go of the database before it is dropped.
  await close();
  await database?.drop();
});
for (const definition of SAMPLE_FUNCTIONS) await db.sql(`create function ${definition}`);
/**
 * The fresh catalogue replaces the one in `db`, so that the routes are built with the functions
 * created just above.
 */
const app = restRoutes({ ...db, catalogue: await readCatalogue({ query: db.sql }) }, auth);
const { restaurantId, ownerId } = await db.transaction((sql) => seedRestaurant(sql, storage, { only: [] }));
const { access_token: token } = await auth.createSession(ownerId);

/**
 * An object is sent as JSON, a string exactly as it is, which lets a test send a broken body.
 */
async function call(name: string, body: object | string = {}, headers: Record<string, string> = {}) {
  const response = await app.request(`/rpc/${name}`, {
    method: 'POST',
    headers: {
      apikey: DEFAULT_PUBLIC_KEY,
      Authorization: `Bearer ${token}`,
      'x-pos-device-id': 'till-1',
      ...headers,
    },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });
  // A 204 has no body, and parsing an empty one would throw.
  return { status: response.status, body: response.status === 204 ? undefined : await response.json() };
}

// In the first case the omitted `p_json` takes its default, the JSON text `default`, and `p_ids`
// becomes null; in the third an explicit null wins over that default. A set of bare values answers
// as `[1, 2]`, one with a named column as objects, and an empty set as `[]` rather than null.
test.each([
  ['echo', { p_text: "'); drop table tabs; --" }, ["'); drop table tabs; --", 'default', null]],
  ['echo', { p_text: null, p_json: [{ a: 1 }], p_ids: [ownerId] }, [null, [{ a: 1 }], [ownerId]]],
  ['echo', { p_text: '', p_json: null }, ['', null, null]],
  ['numbers', { p_count: 2 }, [1, 2]],
  ['named_numbers', { p_count: 2 }, [{ n: 1 }, { n: 2 }]],
  ['named_numbers', { p_count: 0 }, []],
  ['no_tab', {}, null],
  ['who', {}, ['authenticated', ownerId, 'till-1']],
])('answers call %# (%s) in its own shape', async (name, args, body) => {
  expect(await call(name, args)).toEqual({ status: 200, body });
});

test('a function without a result answers 204', async () => {
  expect((await call('nothing')).status).toBe(204);
});

// A function that does not exist, a required argument left out and an argument nobody declared get
// the same 404. `numbers` with `many` reaches the database and fails there as a malformed number,
// and `\0` as a character that text cannot hold. The 50,000 brackets exceed the depth limit of
// 100, so they are refused like broken JSON.
test.each([
  ['missing', {}, 404, 'PGRST202'],
  ['echo', {}, 404, 'PGRST202'],
  ['echo', { p_text: '', 'p_json => null); --': 1 }, 404, 'PGRST202'],
  ['set_clock', { p_restaurant_id: restaurantId, p_now: '2000-01-01' }, 404, 'PGRST202'],
  ['private.set_clock', { p_restaurant_id: restaurantId, p_now: '2000-01-01' }, 404, 'PGRST202'],
  ['numbers', { p_count: 'many' }, 400, '22P02'],
  ['echo', { p_text: '\0' }, 400, '22P05'],
  ['echo', '{"p_text":', 400, 'PGRST102'],
  ['echo', '[]', 400, 'PGRST102'],
  ['echo', `{"p_text":"","p_json":${'['.repeat(50_000)}${']'.repeat(50_000)}}`, 400, 'PGRST102'],
  ['conflict', {}, 409, 'PT409'],
])('refuses call %# (%s)', async (name, args, status, code) => {
  expect(await call(name, args)).toMatchObject({ status, body: { code } });
});

test("a refusal undoes the call's writes, and the caller's role ends with the call", async () => {
  // `raise exception` without a code of its own gives P0001, which the `P0` prefix turns into
  // status 400.
  expect(await call('rename_then_refuse')).toEqual({
    status: 400,
    body: { code: 'P0001', message: 'Not today.', details: null, hint: 'tomorrow' },
  });
  // The update had already run when the function raised, so the old name shows that the whole call
  // was rolled back.
  expect(await db.sql.value('select name from restaurants')).not.toBe('Renamed');
  expect(await db.sql.value('select auth.uid()')).toBeNull();
});

test('retries that overlap get one answer and store one row', async () => {
  // The sleep in `add_guest` comes between storing the guest and remembering the answer, which
  // gives calls with the same request id time to overlap.
  const ask = (id: string) => call('add_guest', { p_restaurant_id: restaurantId, p_request_id: id });
  const answers = await Promise.all(['a', 'a', 'a', 'a', 'b'].map(ask));
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
  // Four calls share the id `a` and one has `b`: two distinct answers, and below two rows. The
  // bodies are plain strings, so the Set compares them by value.
  expect(new Set(answers.map(({ body }) => body)).size).toBe(2);
  expect(await db.sql.value('select count(*) from customers')).toBe(2);
});

// The embedded database unwinds each error inside WebAssembly, where a leak would in time stop it.
test('thousands of refusals leave the database answering', async () => {
  // One call after another, so each error is raised and unwound before the next begins.
  for (let count = 0; count < 3000; count++) expect((await call('conflict')).status).toBe(409);
  expect((await call('numbers', { p_count: 1 })).body).toEqual([1]);
}, 120_000);
