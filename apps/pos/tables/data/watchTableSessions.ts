import { watchRealtime } from '@/backend/watchRealtime';
import { indexById } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { patchStore, type Store } from '@/lib/store';
import type { TableSession } from '../model/tableSession';
import { startLiveRead } from './liveRead';
import { loadTableSessions } from './tableSessionApi';

export interface TableSessionList {
  /** Null until the first load has answered: nobody knows yet which tables are free. */
  sessions: TableSession[] | null;
  error: string;
}

/** Each unchanged session keeps its identity, so a change at one table redraws no other. */
function reuseSessions(shown: TableSession[] | null, loaded: TableSession[]): TableSession[] {
  const known = indexById(shown ?? []);
  const reused = loaded.map((session) => reuseJsonSnapshot(known.get(session.id) ?? session, session));
  return reuseJsonSnapshot(shown ?? [], reused);
}

/** Keeps the list current. A failed load leaves the last sessions in it. */
export function watchTableSessions(restaurantId: string, list: Store<TableSessionList>): Unsubscribe {
  const filter = `restaurant_id=eq.${restaurantId}`;
  return startLiveRead({
    read: (signal) => loadTableSessions(restaurantId, signal),
    onValue(loaded) {
      patchStore(list, { sessions: reuseSessions(list.get().sessions, loaded), error: '' });
    },
    onFailure: (error) => patchStore(list, { error: errorMessage(error, 'Could not load table sessions.') }),
    gatherMs: 50,
    watch: (refresh) => [
      watchRealtime({ name: `table-sessions:${restaurantId}`, table: 'table_sessions', filter, refresh }),
      watchRealtime({
        name: `table-session-statuses:${restaurantId}`,
        table: 'orders',
        filter,
        refresh,
        pollMs: null,
      }),
      watchRealtime({
        name: `table-session-bills:${restaurantId}`,
        table: 'tabs',
        filter,
        refresh,
        pollMs: null,
      }),
    ],
  });
}
