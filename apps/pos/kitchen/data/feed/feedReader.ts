/*
 * Reads the kitchen feed into the store, as an index of all orders or as details of chosen ones.
 * Callers only mark what they want; a single timer leads to drain, which picks the next read, and
 * each finished read schedules another while anything is still due. Answers are merged around
 * orders with pending actions, and failed reads put back what they asked for. The timer, the due
 * ids and the one read in flight are shared by all these steps.
 */
import { checkPosConnection, isPosOffline } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { isConnectionError } from '@/lib/posErrorMessages';
import { patchStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppBackgrounded } from '@/platform/appState';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { lacksDetails, mergeDetails, mergeIndex } from '../../model/feedUpdates';
import { kdsRequest } from '../kdsRequest';
import type { FeedStore } from './feedState';

/** Triggers within this time share one read. */
const GATHER_MS = 100;
const PENDING_RECHECK_MS = 250;
const IDS_PER_READ = 20;
/** By then a device without a connection knows so, and shows it in place of the orders. */
const UNTOLD_FAILURES = 3;

/**
 * One failure waits 2 seconds, four wait 16, and from the fifth on the cap of 30 applies. Up to
 * half a second is added at random, so that several displays do not retry in step.
 */
const backoffMs = (failures: number) =>
  Math.min(30_000, 1_000 * 2 ** Math.min(failures, 5)) + Math.random() * 500;

export interface FeedSource {
  restaurantId: string;
  isTest: boolean;
  store: FeedStore;
  /** The orders with actions on their way, which no read may overwrite. */
  pendingIds(): ReadonlySet<string>;
  /** The orders whose cards are on view. */
  shownIds(): ReadonlySet<string>;
}

interface Read {
  /** Null for the index. */
  ids: ReadonlySet<string> | null;
  controller: AbortController;
}

/** Keeps track of what is due to be read, and reads it: one request at a time, and again after a failure. */
export function createFeedReader(source: FeedSource) {
  const { restaurantId, isTest, store } = source;
  const timer = createTimer();
  const dueIds = new Set<string>();
  let needIndex = true;
  let reading: Read | null = null;
  let failures = 0;
  let recovering = false;
  let stopped = false;

  const isAnythingDue = () => needIndex || dueIds.size > 0;
  const mayRead = () => !stopped && !reading && !isAppBackgrounded();

  // A pending timer is left as it is, so a new trigger during a backoff does not bring the retry
  // forward.
  function schedule(delayMs = GATHER_MS) {
    if (mayRead() && !timer.isPending()) timer.start(delayMs, drain);
  }

  function wantShownDetails() {
    const shownIds = source.shownIds();
    for (const row of store.get().feed?.orders ?? []) {
      const id = String(row.id);
      // Ids in the current read are skipped, since their details are already on the way.
      if (shownIds.has(id) && lacksDetails(row) && !reading?.ids?.has(id)) dueIds.add(id);
    }
    if (dueIds.size > 0) schedule();
  }

  function takeIn(answer: KitchenFeed, { ids }: Read) {
    const held = store.get().feed;
    const pendingIds = source.pendingIds();
    // An action may have started since the request was sent. Such an order is due again, because
    // this answer cannot be used for it.
    for (const id of ids ?? []) if (pendingIds.has(id)) dueIds.add(id);
    const unsettled = { pendingIds, dueIds };
    const feed = ids
      ? held && mergeDetails(held, answer, ids, unsettled)
      : mergeIndex(held, answer, unsettled);
    patchStore(store, { feed });
    wantShownDetails();
    failures = 0;
    // Checked after wantShownDetails, so the feed counts as ready only once the details of the
    // cards on view are in too.
    if (!isAnythingDue()) patchStore(store, { error: '', connectionReady: true });
  }

  function putBack(error: unknown, { ids, controller }: Read) {
    patchStore(store, { connectionReady: false });
    checkPosConnection();
    // What the read asked for is due again, beside anything that became due meanwhile.
    needIndex ||= !ids;
    for (const id of ids ?? []) dueIds.add(id);
    // A read that was aborted on purpose is no failure: it neither lengthens the backoff nor shows
    // an error.
    if (controller.signal.aborted) return;
    failures += 1;
    const isOutage = isConnectionError(error);
    if (isOutage && (isPosOffline() || failures <= UNTOLD_FAILURES)) return;
    const unread = 'Kitchen orders could not be loaded.';
    patchStore(store, { error: isOutage ? unread : errorMessage(error, unread) });
  }

  async function read(ids: Read['ids']) {
    const own = { ids, controller: new AbortController() };
    const query = ids ? { ids: [...ids] } : { index: true as const };
    let delayMs = 0;
    reading = own;
    try {
      const answer = await readWithDeadline(
        (signal) => kdsRequest(restaurantId, isTest, signal, undefined, query),
        own.controller.signal,
      );
      if (!stopped) takeIn(answer, own);
    } catch (error) {
      if (!stopped) putBack(error, own);
      delayMs = backoffMs(failures);
    }
    // Must come before schedule, which does nothing while a read is in flight.
    reading = null;
    if (stopped) return;
    if (isAnythingDue()) schedule(recovering ? 0 : delayMs);
    recovering = false;
  }

  function drain() {
    if (!mayRead() || !isAnythingDue()) return;
    // The index goes first, since details can only be merged into a feed that is already held.
    if (needIndex || !store.get().feed) {
      // Cleared before the request, so that a trigger arriving during the read makes another one
      // due.
      needIndex = false;
      return read(null);
    }
    const pendingIds = source.pendingIds();
    // Orders with pending actions stay due but are not requested. With 45 others due, three reads
    // take 20, 20 and 5.
    const ids = [...dueIds].filter((id) => !pendingIds.has(id)).slice(0, IDS_PER_READ);
    if (ids.length === 0) return schedule(PENDING_RECHECK_MS);
    for (const id of ids) dueIds.delete(id);
    return read(new Set(ids));
  }

  function pause() {
    timer.cancel();
    reading?.controller.abort();
  }

  return {
    wantShownDetails,
    pause,

    wantIndex() {
      needIndex = true;
      schedule();
    },

    wantOrder(id: string) {
      dueIds.add(id);
      schedule();
    },

    /** After a gap. A read in flight may have missed what happened in it, so it is started again. */
    recover() {
      needIndex = true;
      failures = 0;
      // Noted before the abort. While the old read is still ending, schedule(0) below does
      // nothing, so read() uses this flag to start the next one without a backoff.
      recovering = reading !== null;
      pause();
      schedule(0);
    },

    stop() {
      // Set before the abort, so that the ending read neither touches the store nor schedules
      // another.
      stopped = true;
      pause();
    },
  };
}
