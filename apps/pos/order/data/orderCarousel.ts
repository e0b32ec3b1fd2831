import type { RowChange } from '@/backend/realtimeChannel';
import { watchRealtime } from '@/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { withRerun } from '@/lib/singleFlight';
import { createStore, patchStore } from '@/lib/store';
import { getTicketSession } from '@/tables/data/tableSessionApi';
import type { TicketSession } from '@/tables/model/tableSession';
import {
  getActiveDayDraftTabs,
  getOpenDraftTabs,
  getPosTabDraft,
  getPosTabStatus,
} from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired, retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { isTableTicket, type Tab, type TabRow, tabFromRow } from '@/tabs/model/tab';
import {
  carouselWindow,
  counterOrdersInTurn,
  type OrderCarouselPage,
  tableTicketsInTurn,
} from '../model/carouselOrder';

type CarouselData = {
  /** The current tab that the lists were loaded for. */
  sourceTabId: string | null;
  /** That tab has been paid or fired. */
  isSourceClosed: boolean;
  tabs: Tab[];
  pages: OrderCarouselPage[];
  /** The last tab that was voided or deleted while it was current. */
  removedTabId: string | null;
};

export type CarouselView = Pick<CarouselData, 'tabs' | 'pages'> & {
  /** The current order has been paid or fired, or else voided. */
  ending: 'closed' | 'voided' | null;
};

const isAtTable = (current: Tab | null) => current !== null && isTableTicket(current);

/** Counter orders and table tickets form separate carousels. An empty screen is the counter's next order. */
export function carouselViewOf(data: CarouselData, current: Tab | null): CarouselView {
  const belongs = (tab: Tab) => isTableTicket(tab) === isAtTable(current) && !isTabDraftRetired(tab.id);
  const known = data.tabs.filter(belongs);
  // An order that has just been opened can be swiped away at once, before the list has been read again.
  const isNew = current !== null && !isTableTicket(current) && data.sourceTabId !== current.id;
  const tabs = isNew ? counterOrdersInTurn([...known.filter(({ id }) => id !== current.id), current]) : known;
  const pages = data.pages.filter((page) => belongs(page.tab));
  // One that is still open stays, though it is not among the day's: it waits for its timer, or is from before the day
  // was closed and a new one opened.
  const isClosed = current !== null && data.sourceTabId === current.id && data.isSourceClosed;
  const ending = data.removedTabId === current?.id ? 'voided' : isClosed ? 'closed' : null;
  return { tabs, pages, ending };
}

function removedIdOf({ eventType, new: row, old }: RowChange): string | null {
  if (eventType === 'DELETE') return String(old.id);
  return eventType === 'UPDATE' && row.status === 'voided' ? String(row.id) : null;
}

/** By ticket and title, which changes with the table. A full house has dozens, and each change of any lists them anew. */
const sessions = new Map<string, TicketSession>();

async function tabsInTurn(restaurantId: string, current: Tab | null, candidates: Tab[]): Promise<Tab[]> {
  if (!current || !isTableTicket(current))
    return counterOrdersInTurn(candidates.filter((tab) => !isTableTicket(tab)));
  const tickets = await Promise.all(
    candidates.filter(isTableTicket).map(async (tab) => {
      const key = `${tab.id}:${tab.displayName}`;
      const session = sessions.get(key) ?? (await getTicketSession(restaurantId, tab.id));
      if (session) sessions.set(key, session);
      return session ? [{ tab, session }] : [];
    }),
  );
  return tableTicketsInTurn(tickets.flat(), current.id);
}

export type OrderCarousel = ReturnType<typeof createOrderCarousel>;

/** The open orders around the current one, with their drafts, so that a swipe can show them before it switches. */
export function createOrderCarousel(restaurantId: string, onCurrentTab: (tab: Tab) => void) {
  const data = createStore<CarouselData>({
    sourceTabId: null,
    isSourceClosed: false,
    tabs: [],
    pages: [],
    removedTabId: null,
  });
  /** Rises with every change made here, which a load that began earlier must not undo. */
  let generation = 0;

  /** Keeps the preview of the order that is being left up to date. */
  function remember(page: OrderCarouselPage) {
    generation += 1;
    patchStore(data, {
      pages: data.get().pages.map((known) => (known.tab.id === page.tab.id ? page : known)),
    });
  }

  function watch(current: Tab | null, excludedIds: readonly string[]): Unsubscribe {
    const life = new AbortController();
    const { signal } = life;

    function remove(tabId: string) {
      if (signal.aborted) return;
      const isNews = !isTabDraftRetired(tabId);
      retireTabDraft(tabId);
      if (isNews) {
        generation += 1;
        reloadInBackground();
      }
      // A new record even when no field changed: the view leaves retired tabs out.
      data.update((known) => ({
        ...known,
        removedTabId: tabId === current?.id ? tabId : known.removedTabId,
      }));
    }

    async function pageOf(tab: Tab): Promise<OrderCarouselPage[]> {
      try {
        const page = { tab, draft: await getPosTabDraft(tab.id, signal) };
        const known = data.get().pages.find((each) => each.tab.id === tab.id);
        return [reuseJsonSnapshot(known ?? page, page)];
      } catch (error) {
        if (signal.aborted || (await getPosTabStatus(tab.id, signal)) === 'open') throw error;
        remove(tab.id);
        return [];
      }
    }

    const reload = withRerun(async () => {
      if (signal.aborted) return;
      const startedAt = generation;
      const listDrafts = isAtTable(current) ? getOpenDraftTabs : getActiveDayDraftTabs;
      const candidates = (await listDrafts(restaurantId, signal)).filter(
        ({ id }) => !excludedIds.includes(id),
      );
      const listed = candidates.find(({ id }) => id === current?.id);
      if (listed) onCurrentTab(listed);
      const status = listed || !current ? 'open' : await getPosTabStatus(current.id, signal);
      if (current && (status === null || status === 'voided')) return remove(current.id);

      const tabs = await tabsInTurn(restaurantId, current, candidates);
      const pages = (await Promise.all(carouselWindow(tabs, current?.id).map(pageOf))).flat();
      if (signal.aborted || generation !== startedAt) return;
      const known = data.get();
      // For when staff come back to the other carousel, and swipe before it has been read again.
      const isOfOther = (tab: Tab) => isTableTicket(tab) !== isAtTable(current);
      const otherTabs = known.tabs.filter(isOfOther);
      const otherPages = known.pages.filter(({ tab }) => isOfOther(tab));
      patchStore(data, {
        sourceTabId: current?.id ?? null,
        isSourceClosed: status !== 'open',
        tabs: reuseJsonSnapshot(known.tabs, [...otherTabs, ...tabs]),
        pages: reuseJsonSnapshot(known.pages, [...otherPages, ...pages]),
      });
    });

    function reloadInBackground() {
      reload().catch((error: unknown) => {
        if (signal.aborted) return;
        console.warn('[Order carousel] Could not refresh neighbours', errorMessage(error, 'Request failed'));
      });
    }

    const stopWatching = watchRealtime({
      name: `order-carousel:${restaurantId}`,
      table: 'tabs',
      filter: `restaurant_id=eq.${restaurantId}`,
      refresh: reload,
      changed(change) {
        const removedId = removedIdOf(change);
        if (removedId) remove(removedId);
        const isCurrent =
          change.eventType === 'UPDATE' && change.new.id === current?.id && change.new.status === 'open';
        if (isCurrent) onCurrentTab(tabFromRow(change.new as TabRow));
        else reloadInBackground();
      },
    });

    return () => {
      life.abort();
      stopWatching();
      // A closed ticket can be unfired and opened here again.
      patchStore(data, { sourceTabId: null });
    };
  }

  return { data, remember, watch };
}
