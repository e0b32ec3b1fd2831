import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { withRerun } from '@/lib/singleFlight';
import { patchStore, type Store } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppActive } from '@/platform/appState';
import type { TableSession } from '../model/tableSession';
import { loadTableSessions } from './tableSessionApi';

/** One action changes a session, its orders and its tabs together: their events share one read. */
const GATHER_MS = 50;

export type TableSessionList = { sessions: TableSession[]; error: string };

/** Keeps the list current. A failed load leaves the last sessions in it. */
export function watchTableSessions(restaurantId: string, list: Store<TableSessionList>): Unsubscribe {
  const life = new AbortController();
  const pendingLoad = createTimer();

  const load = withRerun(async () => {
    if (life.signal.aborted || !isAppActive()) return;
    try {
      const sessions = await readWithDeadline(
        (signal) => loadTableSessions(restaurantId, signal),
        life.signal,
      );
      if (life.signal.aborted) return;
      patchStore(list, { sessions: reuseJsonSnapshot(list.get().sessions, sessions), error: '' });
    } catch (error) {
      if (!life.signal.aborted)
        patchStore(list, { error: errorMessage(error, 'Could not load table sessions.') });
    }
  });

  const watch = (name: string, table: string, pollMs?: null) =>
    watchRealtime({
      name: `${name}:${restaurantId}`,
      table,
      filter: `restaurant_id=eq.${restaurantId}`,
      pollMs,
      refresh: () => pendingLoad.isPending() || pendingLoad.start(GATHER_MS, load),
    });
  const watches = [
    watch('table-sessions', 'table_sessions'),
    watch('table-session-statuses', 'orders', null),
    watch('table-session-bills', 'tabs', null),
  ];

  return () => {
    life.abort();
    pendingLoad.cancel();
    for (const stop of watches) stop();
  };
}
