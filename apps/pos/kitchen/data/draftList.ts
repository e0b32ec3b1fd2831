import { foregroundTask } from '@/backend/foregroundTask';
import { chunk, oncePerRecord } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { loadMenuSnapshot } from '@/menu/data/menuSnapshotStore';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { voidedDraftId } from '@/tabs/data/handOffs';
import { getOpenDraftTabs, getPosTabDraft, voidPosDraftTab } from '@/tabs/data/posTabDrafts';
import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import type { FeedVariation } from '@/tabs/model/kitchenFeed';
import type { Tab } from '@/tabs/model/tab';
import type { DraftEntry } from '../model/draftOrders';

const POLL_MS = 5_000;
const DRAFTS_AT_ONCE = 4;

interface DraftListState {
  entries: DraftEntry[];
  /** Lines name their variations by id alone; the titles are those of this device's menu. */
  variations: FeedVariation[];
  /** How many tabs there are, and how many of them to load. */
  total: number;
  limit: number;
  /** Until they have been read, however often that fails: without it, the screen would say that there are none. */
  loading: boolean;
  error: string;
  voidingId: string | null;
}

interface DraftListOptions {
  restaurantId: string;
  /** Every quick tab, empty ones too, in place of every tab that has lines. */
  barOnly: boolean;
  pageSize: number;
}

const variationsOf = oncePerRecord((menu: Partial<MenuSnapshot>): FeedVariation[] => [
  ...(menu.variations ?? []),
  ...(menu.itemVariations ?? []),
]);

export type DraftList = ReturnType<typeof createDraftList>;

/** The open tabs with their lines, a page at a time. */
export function createDraftList({ restaurantId, barOnly, pageSize }: DraftListOptions) {
  const store = createStore<DraftListState>({
    entries: [],
    variations: [],
    total: 0,
    limit: pageSize,
    loading: true,
    error: '',
    voidingId: null,
  });
  const voidedIds = new Set<string>();
  let cache = new Map<string, DraftEntry>();

  const isListed = ({ id, fulfillmentType }: Tab) =>
    (!barOnly || fulfillmentType === 'quick_tab') && !voidedIds.has(id) && !isAwaitingPayment(id);

  async function entryOf(tab: Tab, signal: AbortSignal): Promise<DraftEntry> {
    const known = cache.get(tab.id);
    if (known?.tab.updatedAt === tab.updatedAt) return known;
    const entry = { tab, draft: await getPosTabDraft(tab.id, signal) };
    cache.set(tab.id, entry);
    return entry;
  }

  async function readPage(signal: AbortSignal) {
    const tabs = (await getOpenDraftTabs(restaurantId, signal, !barOnly)).filter(isListed);
    cache = new Map([...cache].filter(([id]) => tabs.some((tab) => tab.id === id)));
    const menu = await loadMenuSnapshot(restaurantId).catch(() => null);
    const entries: DraftEntry[] = [];
    for (const group of chunk(tabs.slice(0, store.get().limit), DRAFTS_AT_ONCE)) {
      entries.push(...(await Promise.all(group.map((tab) => entryOf(tab, signal)))));
    }
    // Asked again, since a tab may have been voided or emptied while the drafts were read.
    const kept = entries.filter(({ tab, draft }) => isListed(tab) && (barOnly || draft.items.length > 0));
    return {
      total: tabs.length,
      entries: reuseJsonSnapshot(store.get().entries, kept),
      variations: menu ? variationsOf(menu) : store.get().variations,
    };
  }

  async function load(signal: AbortSignal) {
    try {
      const page = await readPage(signal);
      if (!signal.aborted) patchStore(store, { ...page, loading: false, error: '' });
    } catch (error) {
      if (signal.aborted || isConnectionError(error)) throw error;
      patchStore(store, { error: errorMessage(error, 'Drafts could not be loaded.') });
    }
  }

  function poll() {
    patchStore(store, { loading: true });
    const task = foregroundTask(load, POLL_MS);
    task.start();
    return task.stop;
  }

  return {
    state: store as ReadableStore<DraftListState>,

    /** Loads now and every few seconds, until the returned function is called. */
    follow: (): Unsubscribe => storeEffect(store, ({ limit }) => [limit], poll),

    loadMore() {
      const { total, limit, loading } = store.get();
      if (!loading && limit < total) patchStore(store, { limit: Math.min(total, limit + pageSize) });
    },

    /** One at a time. */
    async voidTab(tabId: string, staffId: string): Promise<void> {
      if (store.get().voidingId) return;
      patchStore(store, { voidingId: tabId, error: '' });
      try {
        // Before the answer: staff may be back at the order screen by then.
        voidedDraftId.set(tabId);
        await voidPosDraftTab(restaurantId, tabId, staffId);
        retireTabDraft(tabId);
        voidedIds.add(tabId);
        patchStore(store, { entries: store.get().entries.filter(({ tab }) => tab.id !== tabId) });
      } catch (error) {
        patchStore(store, { error: errorMessage(error, 'The draft could not be voided.') });
      } finally {
        patchStore(store, { voidingId: null });
      }
    },
  };
}
