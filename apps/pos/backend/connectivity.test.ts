import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { errorMessage } from '@/lib/errors';
import { isConnectionError } from '@/lib/posErrorMessages';
import type { Fetch } from '@/platform/network';
import { testDevice } from '@/platform/testing/testDevice';

const json = (status = 200) => Response.json({}, { status });
const hang = () => new Promise<never>(() => {});
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function startApp(answer: Fetch = async () => json()) {
  const device = testDevice('https://backend.test');
  const requests = vi.fn(answer);
  device.fetch = requests;
  const app = await device.start(async () => ({
    ...(await import('./posConnection')),
    ...(await import('./foregroundTask')),
    ...(await import('./keepTrying')),
    ...(await import('./readWithDeadline')),
    ...(await import('./rpc')),
    ...(await import('./webApi')),
    ...(await import('../session/data/adminAuthApi')),
  }));
  return { device, requests, ...app };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('the connectivity probe', () => {
  it.each<[string, Fetch, boolean]>([
    ['a refusal in JSON', async () => json(401), false],
    ['a server error', async () => json(503), true],
    ["a captive portal's page", async () => new Response('<html>'), true],
    ['silence', hang, true],
  ])('judges %s', async (_, answer, offline) => {
    const app = await startApp(answer);
    app.subscribePosConnection(() => {});
    await pass(5_000);
    expect(app.isPosOffline()).toBe(offline);
  });

  it('finds the way back, tells of it once, and rests in the background', async () => {
    const app = await startApp();
    const reconnected = vi.fn();
    app.device.online.set(false);
    app.onPosReconnect(reconnected);
    await pass(1);
    expect(app.isPosOffline()).toBe(true);

    app.device.online.set(true);
    await pass(4_000);
    expect(reconnected).toHaveBeenCalledOnce();

    app.device.setAppState('background');
    app.requests.mockClear();
    await pass(60_000);
    expect(app.requests).not.toHaveBeenCalled();
  });

  it('believes an answer that overtook a slow probe', async () => {
    const app = await startApp(async (url) => (url.includes('pos_probe') ? hang() : json()));
    app.subscribePosConnection(() => {});
    await app.callRpc('anything');
    await pass(5_000);
    expect(app.isPosOffline()).toBe(false);
  });
});

describe('requests', () => {
  it('carry one device id, also after a restart', async () => {
    const app = await startApp();
    await Promise.all([app.callRpc('first'), app.callRpc('second')]);
    await (await app.device.start(() => import('./rpc'))).callRpc('third');
    const ids = app.requests.mock.calls.map(([, init]) => new Headers(init?.headers).get('x-pos-device-id'));
    expect(ids).toEqual(Array(3).fill(app.device.keyValue.get('korvel.pos-device-id.v1')));
  });

  it('give up after ten seconds, and are not sent once cancelled', async () => {
    const app = await startApp(hang);
    await expect(app.callRpc('late', {}, AbortSignal.abort())).rejects.toThrow('POS request cancelled.');
    expect(app.requests).not.toHaveBeenCalled();

    const slow = expect(app.callRpc('slow')).rejects.toThrow(/^POS connection timed out\./);
    await pass(10_001);
    await slow;
    expect(app.requests.mock.lastCall?.[1]?.signal?.aborted).toBe(true);
  });

  it('give up on a call after twenty seconds, though nothing has been sent', async () => {
    const app = await startApp();
    vi.spyOn(app.device.secureStore, 'get').mockReturnValue(hang() as never);
    const slow = expect(app.callRpc('slow')).rejects.toThrow(/^POS connection timed out\./);
    await pass(20_001);
    await slow;
  });

  const withBody = (body: BodyInit, headers = {}) =>
    new Response(body, { headers: { 'content-type': 'application/json', ...headers } });
  it.each<[string, () => Response]>([
    ['goes silent', () => withBody(new ReadableStream())],
    ['fails', () => withBody(new ReadableStream({ pull: (body) => body.error(new Error('terminated')) }))],
    ['stops halfway', () => withBody('{"rows":[')],
    ['stops before its first byte', () => withBody('', { 'content-length': '40' })],
  ])('fail as a lost connection when the body %s', async (_, answer) => {
    const app = await startApp(async () => answer());
    const calls = [app.callRpc('save'), app.sendWebApi('/api/link'), app.startAdminLogin('a@b.test')];
    const failures = Promise.all(calls.map((call) => call.then(() => 'success', errorMessage)));
    await pass(30_001);
    const [call, webApi, signIn] = await failures;
    expect([call, webApi].map(isConnectionError)).toEqual([true, true]);
    expect(signIn).toMatch(/^Korvel could not be reached\./);
  });

  const page = (status: number) =>
    new Response('<html>', { status, headers: { 'content-type': 'text/html' } });
  const failure = (status: number, code?: string) => Response.json({ message: 'No.', code }, { status });
  it.each<[string, Response, boolean]>([
    ["a proxy's error page", page(502), true],
    ["a filter's page", page(403), true],
    ['a gateway without its backend', failure(503), true],
    ['a database that is starting', failure(503, 'PGRST002'), true],
    ['a deadlock', failure(500, '40P01'), true],
    ['a database that is restarted', failure(500, '57P01'), true],
    ['a rate limit', failure(429), true],
    ["a function's own rate limit", failure(429, 'PT429'), false],
    ["the backend's refusal", failure(400, 'P0001'), false],
    ["the backend's own fault", failure(500), false],
  ])('tell an outage from an answer: %s', async (_, answer, isOutage) => {
    const app = await startApp(async () => answer);
    expect(await app.callRpc('save').catch(isConnectionError)).toBe(isOutage);
  });

  it.each([200, 502])("take no proxy's page for the web API's answer (%s)", async (status) => {
    const app = await startApp(async () => page(status));
    await expect(app.sendWebApi('/api/link')).rejects.toSatisfy(isConnectionError);
    await expect(app.startAdminLogin('a@b.test')).rejects.toThrow('Korvel could not be reached.');
  });

  it('take no empty 200 for an answer', async () => {
    const app = await startApp(async () => withBody(''));
    await expect(app.callRpc('save')).rejects.toSatisfy(isConnectionError);
    await expect(app.startAdminLogin('a@b.test')).rejects.toThrow('The login response could not be read.');
  });

  it('stop waiting for a read that ignores its signal', async () => {
    const app = await startApp();
    const read = expect(app.readWithDeadline(hang)).rejects.toThrow('Refresh timed out');
    await pass(15_000);
    await read;
  });
});

describe('a foreground task', () => {
  it('pauses between runs, never overlaps, and follows the app in and out of the foreground', async () => {
    const app = await startApp();
    const work = vi.fn(() => new Promise((done) => setTimeout(done, 3_000)));
    const task = app.foregroundTask(work, 1_000);
    task.start();
    task.start();
    await pass(3_999);
    expect(work).toHaveBeenCalledTimes(1);
    await pass(1);
    expect(work).toHaveBeenCalledTimes(2);

    app.device.setAppState('background');
    await pass(60_000);
    app.device.setAppState('active');
    expect(work).toHaveBeenCalledTimes(3);

    task.stop();
    await pass(60_000);
    expect(work).toHaveBeenCalledTimes(3);
  });

  it('keeps quiet about the connection, but not about other failures', async () => {
    const app = await startApp();
    const failingWith = (message: string) =>
      app.foregroundTask(() => Promise.reject(new Error(message)), 1e6);
    await expect(failingWith('Network request failed').run()).resolves.toBeUndefined();
    await expect(failingWith('Not allowed').run()).rejects.toThrow('Not allowed');
  });
});

it('tries no work again that whoever heard of its failure has called off', async () => {
  const { keepTrying } = await startApp();
  const life = new AbortController();
  const work = vi.fn().mockRejectedValue(new Error('No.'));
  keepTrying(work, life.signal, () => life.abort());
  await pass(20_000);
  expect(work).toHaveBeenCalledOnce();
});
