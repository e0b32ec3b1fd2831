import { checkPosConnection, isPosOffline, subscribePosConnection } from '@/backend/posConnection';
import { subscribeTestMode } from '@/backend/testModeStore';
import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, patchStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { onAppStateChange } from '@/platform/appState';
import { boundsOf } from '../../model/list/filterDates';
import {
  NEW_TAB,
  NO_ROWS,
  reconcileTransactionRows,
  type TabFilters,
  type TabState,
  withAnswer,
} from '../../model/list/tabState';
import {
  TRANSACTIONS_TABS,
  type TransactionsQuery,
  type TransactionsTab,
} from '../../model/list/transactionsQuery';
import { type RefundStateUpdates, withRefundState } from '../../model/refunds/adjustments';
import { titleCase } from '../../model/transactionText';
import { loadTransactions } from './loadTransactions';

const TYPING_PAUSE_MS = 200;
const RETRY_MS = 5000;

interface ListsState {
  tab: TransactionsTab;
  tabs: Record<TransactionsTab, TabState>;
  /** Null until the flag is switched; the loads read it for themselves. */
  isTest: boolean | null;
  offline: boolean;
}

export type TransactionLists = ReturnType<typeof createTransactionLists>;

/** The three tabs, each with its own filters and page. With `onlyDay`, that day replaces their date filters. */
export function createTransactionLists(restaurantId: string, onlyDay: string | null) {
  const store = createStore<ListsState>({
    tab: 'transactions',
    tabs: { transactions: NEW_TAB, refunds: NEW_TAB, disputes: NEW_TAB },
    isTest: null,
    offline: isPosOffline(),
  });
  const answeredKeys = new Map<TransactionsTab, string>();
  const lastSearches = new Map<TransactionsTab, string>();

  function change(patchOf: (state: TabState) => Partial<TabState>, tab = store.get().tab) {
    const { tabs } = store.get();
    patchStore(store, { tabs: { ...tabs, [tab]: { ...tabs[tab], ...patchOf(tabs[tab]) } } });
  }

  const reload = () => change(({ reloads }) => ({ reloads: reloads + 1 }));

  function queryOf({ tab, tabs }: ListsState): TransactionsQuery {
    const { dates, sort, ...filters } = tabs[tab].filters;
    const bounds = boundsOf(onlyDay ? { from: onlyDay, to: onlyDay } : dates);
    return {
      ...filters,
      ...bounds,
      tab,
      page: tabs[tab].page,
      sort: sort.column,
      descending: sort.descending,
    };
  }

  const keyOf = (state: ListsState) => JSON.stringify([queryOf(state), state.isTest]);

  function loadShownTab(state: ListsState, signal: AbortSignal) {
    const { tab, offline } = state;
    const [query, key] = [queryOf(state), keyOf(state)];
    const timer = createTimer();

    async function load() {
      try {
        const answer = await loadTransactions(restaurantId, undefined, signal, query);
        if (signal.aborted) return;
        answeredKeys.set(tab, key);
        change((current) => withAnswer(current, answer), tab);
      } catch (failure) {
        if (signal.aborted) return;
        const isUnreachable = isPosOffline() || isConnectionError(failure);
        if (isUnreachable) {
          checkPosConnection();
          timer.start(RETRY_MS, reload);
        }
        const error = isUnreachable ? null : errorMessage(failure, `${titleCase(tab)} could not be loaded.`);
        change(() => ({ loading: false, isUnreachable, error }), tab);
      }
    }

    // The rows of the same query stay until its answer replaces them.
    change(() => ({
      loading: !offline,
      isUnreachable: false,
      error: null,
      ...(answeredKeys.get(tab) !== key && NO_ROWS),
    }));
    if (offline) return undefined;
    const isTyping = (lastSearches.get(tab) ?? query.search) !== query.search;
    lastSearches.set(tab, query.search);
    if (isTyping) timer.start(TYPING_PAUSE_MS, load);
    else void load();
    return timer.cancel;
  }

  return {
    store,
    change,
    reload,
    showTab: (tab: TransactionsTab) => patchStore(store, { tab }),
    filter: (patch: Partial<TabFilters>) =>
      change(({ filters }) => ({ filters: { ...filters, ...patch }, page: 0 })),
    goToPage: (page: number) => change(() => ({ page, selection: NO_ROWS.selection })),

    applyRefundState: (updates: RefundStateUpdates) =>
      change(({ rows }) => {
        const updated = rows.map((row) => withRefundState(row, updates));
        return { rows: reconcileTransactionRows(rows, updated) };
      }),

    /** Also while the screen is hidden, so that it never comes back with the other mode's rows. */
    followTestMode: (): Unsubscribe =>
      subscribeTestMode((savedId, isTest) => {
        if (savedId !== restaurantId || isTest === store.get().isTest) return;
        for (const tab of TRANSACTIONS_TABS) change(({ filters }) => ({ ...NEW_TAB, filters }), tab);
        patchStore(store, { isTest });
      }),

    /** Keeps the shown tab loaded, until the returned function is called. */
    keepLoaded(): Unsubscribe {
      const followConnection = () => patchStore(store, { offline: isPosOffline() });
      followConnection();
      return joined([
        subscribePosConnection(followConnection),
        onAppStateChange((active) => active && reload()),
        storeEffect(
          store,
          (state) => [keyOf(state), state.tabs[state.tab].reloads, state.offline],
          loadShownTab,
        ),
      ]);
    },
  };
}
