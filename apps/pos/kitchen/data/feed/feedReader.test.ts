/*
 * Drives the feed reader with fake timers and a mocked request, counting requests and watching the
 * revision and error in the store. Each test starts from a reader that has already taken in an
 * index with one order at revision 1.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { createStore } from '@/lib/store';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { kdsRequest } from '../kdsRequest';
import { createFeedReader } from './feedReader';
import type { KitchenFeedState } from './feedState';

vi.mock('../kdsRequest');

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const feedAt = (revision: number) =>
  ({
    orders: [
      {
        id: 'soup',
        status: 'pending',
        kds_summary: true,
        kds_revision: revision,
        updated_at: `12:0${revision}`,
      },
    ],
    variations: [],
    groups: [],
  }) as unknown as KitchenFeed;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function readerWithOneOrder() {
  const request = vi.mocked(kdsRequest).mockReset().mockResolvedValue(feedAt(1));
  const store = createStore({ feed: null } as KitchenFeedState);
  const pending = new Set<string>();
  const source = {
    restaurantId: 'here',
    isTest: false,
    store,
    pendingIds: () => pending,
    // No card is on view, so the reader never asks for details of its own accord and the counted
    // requests are those that a test caused.
    shownIds: () => new Set<string>(),
  };
  const reader = createFeedReader(source);
  onTestFinished(reader.stop);
  reader.wantIndex();
  // Longer than the 100 ms for which triggers are gathered, so the first read has been made and
  // answered.
  await pass(200);
  request.mockClear();
  return {
    reader,
    request,
    pending,
    store,
    revision: () => store.get().feed?.orders[0]?.kds_revision,
    error: () => store.get().error,
  };
}

it.each(['wantIndex', 'wantOrder'] as const)(
  'repeats a failed read after %s, ever more slowly, and tells of it if the device is online',
  async (want) => {
    const { reader, request, revision, error } = await readerWithOneOrder();
    request.mockRejectedValue(new TypeError('Network request failed'));
    reader[want]('soup');
    await pass(5_000);
    // Two reads have failed by now, and up to three connection failures go untold.
    expect(error()).toBe('');
    // At once, and then after 2, 4, 8 and 16 seconds.
    await pass(30_000);
    // The fourth failure, after about 14 seconds, set the error. Random delay adds at most half a
    // second to each wait, so the fifth read still falls within these 35 seconds.
    expect([request.mock.calls.length, error()]).toEqual([5, 'Kitchen orders could not be loaded.']);

    request.mockResolvedValue(feedAt(2));
    // The fifth failure sets a wait of 30 to 30.5 seconds, so the next read comes before this time
    // is up.
    await pass(31_000);
    expect([revision(), error()]).toEqual([2, '']);
  },
);

it('neither overwrites nor reads an order while an action on it is on its way', async () => {
  const { reader, request, pending, revision } = await readerWithOneOrder();
  const answer = deferred<KitchenFeed>();
  request.mockResolvedValue(feedAt(3)).mockReturnValueOnce(answer.promise);
  reader.wantOrder('soup');
  await pass(200);
  // The action starts while the read is in flight, so the answer with revision 2 must be dropped
  // and the order read again later.
  pending.add('soup');
  answer.resolve(feedAt(2));
  await pass(5_000);
  expect([revision(), request.mock.calls.length]).toEqual([1, 1]);

  pending.clear();
  // Pending orders are looked at again every 250 ms, so this is enough for the postponed read.
  await pass(300);
  expect(revision()).toBe(3);
});

it('tells nobody of an index that holds nothing new, as it is read each minute', async () => {
  const { reader, request, store } = await readerWithOneOrder();
  const told = vi.fn();
  store.subscribe(told);
  // A new object with equal contents, so silence here depends on comparing what the feed holds.
  request.mockResolvedValue(feedAt(1));
  reader.wantIndex();
  await pass(200);
  expect([request.mock.calls.length, told.mock.calls.length]).toEqual([1, 0]);
});
