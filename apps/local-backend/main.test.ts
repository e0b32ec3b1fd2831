// The backend as `npm start` runs it: a process of its own, on a data folder.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { afterAll, describe, expect, test } from 'vitest';
import type { NewRestaurant } from './control/restaurants';
import { createStorage } from './gateway/storage';
import { startBackend } from './startBackend';
import { connectDevice } from './testing/createRestaurant';
import { answerOf } from './testing/testBackend';
import { createTestDatabase, runOnServer } from './testing/testDatabase';
import { watchTable } from './testing/watchTable';

const APP_ORIGIN = 'http://localhost:8081';
const folder = mkdtempSync(join(tmpdir(), 'korvel-main-'));
const [dataFolder, webFolder] = [join(folder, 'data'), join(folder, 'web')];
const database = await createTestDatabase();
const children: ChildProcess[] = [];

mkdirSync(webFolder);
writeFileSync(join(webFolder, 'index.html'), '<title>Korvel</title>');
writeFileSync(join(webFolder, 'engine.wasm'), '');
writeFileSync(join(webFolder, 'index-69b539dbb5285d4741b3df380a645675.js'), '');
writeFileSync(join(folder, 'secret.txt'), 'secret');

/** Settles when the backend is serving, or has ended. */
async function launch(...flags: string[]) {
  const main = join(import.meta.dirname, 'main.ts');
  const usual = ['--port', '0', '--data', dataFolder, '--web', webFolder, '--origin', APP_ORIGIN];
  const child = spawn(process.execPath, ['--import', 'tsx', main, ...usual, ...flags], {
    env: { ...process.env, DATABASE_URL: database?.url },
  });
  children.push(child);
  let complaint = '';
  child.stderr.on('data', (chunk) => (complaint += chunk));
  const url = await new Promise<string>((resolve) => {
    child.stdout.on('data', (chunk) => /http:\S+/.exec(chunk)?.forEach(resolve));
    child.on('close', () => resolve(''));
  });
  return { url, complaint: complaint.trim(), exitCode: child.exitCode };
}

async function killAll() {
  for (const child of children.splice(0)) {
    if (child.kill('SIGKILL')) await once(child, 'exit');
  }
}

afterAll(async () => {
  await killAll();
  await database?.drop();
  rmSync(folder, { recursive: true });
});

let { url } = await launch();

/** Unlike `fetch`, sends the path and the headers exactly as given. */
async function send(method: string, path: string, headers = {}, body?: string) {
  const [response] = await once(request(url, { method, path, headers }).end(body), 'response');
  return { status: response.statusCode, body: await json(response) };
}

const newRestaurant = () =>
  answerOf<NewRestaurant>(fetch(`${url}/control/new-restaurant`, { method: 'POST', body: '{"only":[]}' }));
const restaurantsOf = ({ session }: NewRestaurant) =>
  connectDevice(url, session.access_token).client.from('restaurants').select('id');

describe('serving', () => {
  test('the web build comes cross-origin isolated, with its wasm as wasm', async () => {
    const { headers } = await fetch(url);
    expect(headers.get('cross-origin-opener-policy')).toBe('same-origin');
    expect(headers.has('cross-origin-embedder-policy')).toBe(true);
    expect((await fetch(`${url}/engine.wasm`)).headers.get('content-type')).toBe('application/wasm');
  });

  test('only files named after their content are kept without asking', async () => {
    const cachingOf = async (path: string) => (await fetch(`${url}/${path}`)).headers.get('cache-control');
    expect(await cachingOf('index-69b539dbb5285d4741b3df380a645675.js')).toContain('immutable');
    expect([await cachingOf(''), await cachingOf('engine.wasm')]).toEqual(['no-cache', 'no-cache']);
  });

  test('public objects need no token, and none can be put outside the storage folder', async () => {
    const storage = createStorage(join(dataFolder, 'storage'));
    await storage.put('website-assets', 'logos/our logo.svg', '<svg/>');
    const { data } = connectDevice(url, '')
      .client.storage.from('website-assets')
      .getPublicUrl('logos/our logo.svg');
    expect(await (await fetch(data.publicUrl)).text()).toBe('<svg/>');
    await expect(storage.put('website-assets', '../../../secret.txt', '')).rejects.toThrow('not valid');
  });

  test.each([
    '/storage/v1/object/public/website-assets/../../../secret.txt',
    '/storage/v1/object/public/website-assets/..%2f..%2f..%2fsecret.txt',
    '/storage/v1/object/public/%2e%2e%2f%2e%2e%2fsecret.txt',
    '/storage/v1/object/public/website-assets/..%5c..%5c..%5csecret.txt',
    '/storage/v1/object/public/website-assets/%00',
    '/storage/v1/object/public/website-assets/%ff',
    '/storage/v1/object/public/website-assets',
    '/..%2fsecret.txt',
    '/api/pos/anything',
  ])('%s is refused in JSON', async (path) => {
    const { status, body } = await send('GET', path);
    expect(String(status)).toMatch(/^4/);
    expect(body).toEqual({ error: expect.any(String) });
  });

  test.each([
    [{}, 404],
    [{ origin: APP_ORIGIN }, 404],
    [{ origin: 'http://192.168.1.20:4600', host: '192.168.1.20:4600' }, 404],
    [{ origin: 'https://elsewhere.example' }, 403],
    [{ origin: 'http://localhost:3000' }, 403],
    [{ origin: 'http://rebound.example', host: 'rebound.example' }, 403],
    [{ origin: 'null' }, 403],
  ])('only the app’s own pages may start a sign-in: %o is answered %i', async (headers, status) => {
    const body = JSON.stringify({ email: 'nobody@korvel.test' });
    expect((await send('POST', '/api/pos-auth/start', headers, body)).status).toBe(status);
  });

  test.runIf(database)(
    'it outlives the loss of its database connections, and goes on telling of changes',
    async () => {
      const { session, restaurantId } = await newRestaurant();
      const changes = await watchTable(connectDevice(url, session.access_token).client, 'customers');
      await runOnServer(
        database!.url,
        `select pg_terminate_backend(pid) from pg_stat_activity where datname = current_database() and pid <> pg_backend_pid();
       insert into customers (restaurant_id, full_name) values ('${restaurantId}', 'Meanwhile')`,
      );
      await expect
        .poll(() => changes, { timeout: 20_000 })
        .toMatchObject([{ new: { full_name: 'Meanwhile' } }]);
      expect((await restaurantsOf(await newRestaurant())).data).toHaveLength(1);
    },
  );

  test.each([
    ['outbox', { origin: APP_ORIGIN }, 200],
    ['outbox', { origin: 'https://elsewhere.example' }, 403],
    ['outbox', { origin: 'null' }, 403],
    ['outbox', { host: 'rebound.example' }, 403],
    ['advance-clock', {}, 400],
    ['constructor', {}, 404],
  ])('control %s with headers %o answers %i', async (name, headers, status) => {
    expect((await send('POST', `/control/${name}`, headers)).status).toBe(status);
  });
});

describe('starting', { timeout: 120_000 }, () => {
  test('a taken port or folder gives one sentence, and resets nothing', async () => {
    const restaurant = await newRestaurant();
    expect(await launch('--reset', '--port', new URL(url).port)).toMatchObject({
      exitCode: 1,
      complaint: expect.stringMatching(/^Port \d+ is already in use.*$/),
    });
    expect(await launch('--reset')).toMatchObject({
      exitCode: 1,
      complaint: expect.stringMatching(/^Another local backend is already using.*$/),
    });
    expect((await restaurantsOf(restaurant)).data).toHaveLength(1);
  });

  test('a folder that cannot be made gives one sentence', async () => {
    expect(await launch('--data', join(webFolder, 'index.html/data'))).toMatchObject({
      exitCode: 1,
      complaint: expect.stringMatching(/^The folder \S+ cannot be made \(ENOTDIR\)\.$/),
    });
  });

  test('an acknowledged write, and the session, survive kill -9', async () => {
    const restaurant = await newRestaurant();
    await killAll();
    ({ url } = await launch());
    expect((await restaurantsOf(restaurant)).data).toEqual([{ id: restaurant.restaurantId }]);
  });

  test('data made by other SQL stops the start, until a reset is asked for', async () => {
    const restaurant = await newRestaurant();
    await killAll();
    const backend = await startBackend({ dataFolder, databaseUrl: database?.url });
    await backend.db.sql(`update gateway.settings set value = 'other' where name = 'schema_hash'`);
    await backend.close();

    expect(await launch()).toMatchObject({
      exitCode: 1,
      complaint: expect.stringMatching(/^The SQL.*--reset.*$/),
    });
    ({ url } = await launch('--reset'));
    expect((await restaurantsOf(restaurant)).status).toBe(401);
    expect((await restaurantsOf(await newRestaurant())).data).toHaveLength(1);
  });

  test.skipIf(database)('a damaged folder gives one sentence, and is left as it is', async () => {
    await killAll();
    const backend = await startBackend({ dataFolder });
    const tableFile = await backend.db.sql.value<string>(`select pg_relation_filepath('restaurants')`);
    await backend.close();
    const refused = { exitCode: 1, complaint: expect.stringMatching(/^The data.*--reset.*$/) };

    rmSync(join(dataFolder, 'database', tableFile));
    expect(await launch()).toMatchObject(refused);

    const control = join(dataFolder, 'database/global/pg_control');
    writeFileSync(control, 'damaged');
    expect(await launch()).toMatchObject(refused);
    expect(readFileSync(control, 'utf8')).toBe('damaged');
  });
});
