// Everything here is read from the catalogue, so a new table or function is covered as it is added, and a new
// endpoint fails until it has a request in `testing/endpointRequests.ts`.
import { describe, expect, test } from 'vitest';
import { signedInRoutes } from './api/routes';
import { DEFAULT_PUBLIC_KEY } from './backend';
import { readCatalogue } from './gateway/database/catalogue';
import { connectDevice, createRestaurant } from './testing/createRestaurant';
import { ENDPOINTS_OF_NO_RESTAURANT, endpointRequests, SECRET_NAME } from './testing/endpointRequests';
import { insertSampleService } from './testing/sampleService';
import { argumentsFor, crossedKeys, idsIn, rowsOf, takesId } from './testing/tenantProbe';
import { watchTable } from './testing/watchTable';

const victim = await createRestaurant();
const stranger = await createRestaurant();
const { sql, url } = victim;
const signedOut = connectDevice(url, DEFAULT_PUBLIC_KEY);
for (const restaurant of [victim, stranger]) await insertSampleService(restaurant);

const catalogue = await readCatalogue({ query: sql });
const functions = catalogue.functions.filter(({ schema }) => schema === 'public');
const [victimRows, strangerRows] = [await rowsOf(victim), await rowsOf(stranger)];
const strangerIds = new Set(idsIn(strangerRows));
const victimIds = new Set(idsIn(victimRows).filter((id) => !strangerIds.has(id)));

/** The victim's ids that an answer holds, beyond those that the request itself named. */
const leakedBy = (answer: unknown, request?: unknown) =>
  idsIn(answer).filter((id) => victimIds.has(id) && !idsIn(request).includes(id));

const namesOf = async (query: string) => (await sql<{ name: string }>(query)).map(({ name }) => name);

describe('tables', () => {
  test.each([...catalogue.tables.keys()])(
    '%s shows its rows to their own restaurant alone',
    async (table) => {
      const own = await victim.client.from(table).select();
      const foreign = await stranger.client.from(table).select();
      if (own.data && victimRows[table]) expect(own.data).toHaveLength(victimRows[table].length);
      expect(leakedBy(foreign.data)).toEqual([]);
      expect((await stranger.client.from(table).delete().neq('id', '')).status).toBe(403);
      expect((await signedOut.client.from(table).select()).status).toBe(401);
    },
  );

  // This also holds the tables that no seed fills.
  test('every one is guarded by restaurant, and none can be written by a caller', async () => {
    const unguarded = await namesOf(`
      select c.oid::regclass::text as name from pg_class c
      where c.relkind in ('r', 'v', 'm', 'p')
        and c.relnamespace::regnamespace::text in ('public', 'private', 'auth', 'gateway')
        and (
          has_table_privilege('authenticated', c.oid, 'insert, update, delete, truncate')
          or (has_any_column_privilege('authenticated', c.oid, 'select') or c.relnamespace = 'public'::regnamespace)
            and not c.relrowsecurity
            and not coalesce(c.reloptions && '{security_invoker=true,security_invoker=on}', false)
          or exists (
            select from pg_policy p
            where p.polrelid = c.oid and p.polpermissive and pg_get_expr(p.polqual, c.oid) !~ 'restaurants_of'
          )
        )`);
    expect(unguarded).toEqual([]);
  });
});

describe('functions', () => {
  test("every one that runs with its owner's rights reaches an access check", async () => {
    const unchecked = await namesOf(`
      with recursive ours as (
        select * from pg_proc where pronamespace::regnamespace::text in ('public', 'private')
      ), checking as (
        select proname from ours where proname in ('assert_access', 'restaurants_of')
        union
        select ours.proname from ours join checking on ours.prosrc ~ ('\\m' || checking.proname || '\\s*\\(')
      )
      select proname as name from ours
      where pronamespace = 'public'::regnamespace and prosecdef and prorettype <> 'trigger'::regtype
        and proname not in (select proname from checking)`);
    expect(unchecked).toEqual([]);
  });

  for (const signature of functions) {
    const { name, parameters } = signature;
    test(`${name} neither shows nor changes another restaurant`, async () => {
      const before = await rowsOf(victim);
      const allForeign = argumentsFor(signature, () => victimRows);
      expect((await signedOut.client.rpc(name, allForeign)).status).toBe(401);
      if ('p_restaurant_id' in allForeign) {
        await expect(stranger.rpc(name, allForeign)).rejects.toMatchObject({ code: '42501' });
      }

      // A caller's own restaurant must not be a way in for other ids: all of them at once, then each alone.
      const ids = parameters.filter(takesId).map((parameter) => parameter.name);
      const mixes = [ids.filter((id) => id !== 'p_restaurant_id'), ...ids.map((id) => [id])];
      for (const foreign of mixes) {
        const args = argumentsFor(signature, (id) => (foreign.includes(id) ? victimRows : strangerRows));
        const { data, error } = await stranger.client.rpc(name, args);
        expect(leakedBy([data, error], args), `with a foreign ${foreign.join(', ')}`).toEqual([]);
      }
      expect(await rowsOf(victim)).toEqual(before);
      expect(await crossedKeys(victim, catalogue)).toEqual([]);
    });
  }
});

describe('endpoints', async () => {
  const victim = await createRestaurant();
  const requests = await endpointRequests(victim);
  const { restaurantId: own } = victim;
  const ownIds = new Set(idsIn(await rowsOf(victim)));

  test('every one is tried here', () => {
    const routes = signedInRoutes
      .flatMap(({ routes }) => routes)
      .map(({ method, path }) => `${method} ${path}`);
    const tried = requests.map(({ path, body }) => `${body ? 'POST' : 'GET'} ${path.split('?')[0]}`);
    expect(new Set([...tried, ...ENDPOINTS_OF_NO_RESTAURANT])).toEqual(new Set(routes));
  });

  test.each(ENDPOINTS_OF_NO_RESTAURANT)('%s needs a token', async (endpoint) => {
    const [method, path = ''] = endpoint.split(' ');
    await expect(signedOut.api(path, undefined, method)).rejects.toMatchObject({ status: 401 });
  });

  for (const request of requests) {
    const { path, body } = request;
    test(`${body ? 'POST' : 'GET'} ${path.split('?')[0]} serves its owner alone`, async () => {
      const before = await rowsOf(victim);
      await expect(signedOut.api(path, body)).rejects.toMatchObject({ status: 401 });
      await expect(stranger.api(path, body)).rejects.toThrow(/access|not been paid/);

      // A caller's own restaurant must not be a way in for other ids.
      const mixed: typeof request = JSON.parse(
        JSON.stringify(request).replaceAll(own, stranger.restaurantId),
      );
      const answer = await stranger.api(mixed.path, mixed.body).catch((error: Error) => error.message);
      expect(idsIn(answer).filter((id) => ownIds.has(id) && !idsIn(mixed).includes(id))).toEqual([]);
      expect(JSON.stringify(answer)).not.toContain(SECRET_NAME);
      expect(await rowsOf(victim)).toEqual(before);
      expect(await crossedKeys(victim, catalogue)).toEqual([]);

      await victim.api(path, body);
    });
  }
});

test("a watch hears nothing of another restaurant's rows, not even that they are deleted", async () => {
  const published = await namesOf(
    `select tgrelid::regclass::text as name from pg_trigger where tgname = 'publish_changes'`,
  );
  const doomed = await createRestaurant();
  const watches = await Promise.all(published.map((table) => watchTable(stranger.client, table)));
  await expect(watchTable(signedOut.client, 'tabs')).rejects.toThrow('Sign in');

  const { tabId } = await insertSampleService(doomed);
  await sql(`update tabs set note = 'Secret' where id = $1`, [tabId]);
  await sql('delete from payment_transactions where restaurant_id = $1', [doomed.restaurantId]);
  // Changes arrive in order: once its own has come, so has anything that leaked.
  await sql.insert('customers', [{ restaurant_id: stranger.restaurantId, full_name: 'Last' }]);
  await expect.poll(() => watches.flat().some((change) => change.new.full_name === 'Last')).toBe(true);
  expect(idsIn(watches)).not.toContain(doomed.restaurantId);
});

test("a reseller reaches its partner's locations and a superadmin all", async () => {
  const [partner] = await sql.insert('private.partners', [{ name: 'Tills Ltd' }]);
  const managed = await createRestaurant({ only: [], columns: { partner_id: partner!.id } });
  const ids = [managed.restaurantId, victim.restaurantId];
  async function reachedAs(role: string, partnerId: string | null) {
    const { client, ownerId } = await createRestaurant({ only: [] });
    await sql('update private.accounts set role = $2, partner_id = $3 where id = $1', [
      ownerId,
      role,
      partnerId,
    ]);
    return (await client.from('restaurants').select('id').in('id', ids)).data;
  }
  expect(await reachedAs('reseller', partner!.id)).toEqual([{ id: managed.restaurantId }]);
  expect(await reachedAs('superadmin', null)).toHaveLength(2);
});
