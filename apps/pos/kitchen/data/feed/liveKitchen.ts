import { isPosOffline } from '@/backend/posConnection';
import { followTestMode } from '@/backend/testModeStore';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { problemSentence } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { withDeadline } from '@/lib/withDeadline';
import type { NoticeInput } from '@/ui/notices/notice';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { findRow, replaceRow } from '../../model/feedUpdates';
import type { KitchenAction } from '../../model/prepStatus';
import { kdsRequest } from '../kdsRequest';
import { createKitchenActionQueue, type KitchenActionQueue } from './actionQueue';
import { type FeedRun, startFeedRun } from './feedRun';
import type { KitchenFeedState } from './feedState';

const ACTION_LIMIT_MS = 15_000;

const NOT_YET_CURRENT: NoticeInput = {
  kind: 'info',
  title: 'Ticket not changed',
  message: 'Kitchen orders are still being updated. Try again in a moment.',
};

function tellOfFailure(error: unknown) {
  const title = 'Kitchen status not confirmed';
  const message = `${problemSentence(error, 'The change was not saved.')} Check the ticket status before trying again.`;
  showLargeFailure(title, message);
}

/** One restaurant's kitchen orders, live while it is started and active, and the actions on them. */
export function createLiveKitchen(restaurantId: string) {
  const store = createStore<KitchenFeedState>({
    feed: null,
    error: '',
    connectionReady: false,
    isTest: null,
    active: false,
    generation: 0,
  });
  let queue: KitchenActionQueue | null = null;
  let run: FeedRun | null = null;
  let shownIds: ReadonlySet<string> = new Set();

  const refresh = () => patchStore(store, { generation: store.get().generation + 1 });

  /** Until the mode is known nothing is shown: a guess could hide real orders. */
  function showMode(isTest: boolean) {
    const isOther = isTest !== store.get().isTest;
    patchStore(store, { isTest, error: '', ...(isOther && { feed: null }) });
  }

  function openQueue({ isTest }: KitchenFeedState) {
    if (isTest === null) return undefined;
    const tooSlow = () => new Error('Saving the status took too long.');
    const deadline = { limitMs: ACTION_LIMIT_MS, timedOut: tooSlow, cancelled: tooSlow };
    queue = createKitchenActionQueue({
      async save(action) {
        const send = (signal: AbortSignal) => kdsRequest(restaurantId, isTest, signal, action);
        return (await withDeadline(send, deadline)).order;
      },
      changed(row) {
        const { feed } = store.get();
        if (feed) patchStore(store, { feed: replaceRow(feed, row) });
      },
      failed(error) {
        tellOfFailure(error);
        refresh();
      },
    });
    return undefined;
  }

  function openRun({ isTest, active }: KitchenFeedState) {
    if (isTest === null || !active) return undefined;
    const pendingIds = () => queue?.pendingIds() ?? new Set<string>();
    run = startFeedRun({ restaurantId, isTest, store, pendingIds, shownIds: () => shownIds });
    return run.stop;
  }

  return {
    state: store as ReadableStore<KitchenFeedState>,
    setActive: (active: boolean) => patchStore(store, { active }),

    start(): Unsubscribe {
      return joined([
        followTestMode(restaurantId, showMode, () =>
          patchStore(store, { error: 'Could not load test mode.' }),
        ),
        storeEffect(store, ({ isTest }) => [isTest], openQueue),
        storeEffect(store, ({ isTest, active, generation }) => [isTest, active, generation], openRun),
      ]);
    },

    /** Refused unless the order's complete row is held and known to be current. */
    act(action: KitchenAction) {
      const { feed, connectionReady } = store.get();
      const row = findRow(feed, action.orderId);
      if (connectionReady && !isPosOffline() && row && !row.kds_summary) queue?.enqueue(row, action);
      // Or a cook with full hands would take the ticket for dealt with.
      else showNotices([NOT_YET_CURRENT]);
    },

    /** Names the orders on view, whose complete rows are then read where they are lacking. */
    ensureDetails(ids: string[]) {
      shownIds = new Set(ids);
      run?.wantShownDetails();
    },
  };
}
