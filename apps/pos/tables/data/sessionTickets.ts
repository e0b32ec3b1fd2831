import { checkPosConnection } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { watchRealtime } from '@/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import type { SessionTicket } from '../model/sessionTicket';
import { startLiveRead } from './liveRead';
import type { SessionRef } from './sessionParams';
import { loadSessionTickets } from './sessionTicketApi';

interface TicketList {
  /** Null until the first load has answered. */
  tickets: SessionTicket[] | null;
  error: string;
  /** Rises whenever the session's own row may have changed, and with it the bill. */
  summaryRevision: number;
}

/** The tickets of one session. A failure leaves them as they were. */
export function createSessionTickets(session: SessionRef) {
  const { restaurantId, sessionId } = session;
  const list = createStore<TicketList>({ tickets: null, error: '', summaryRevision: 0 });
  const store: ReadableStore<TicketList> = list;

  const read = (signal: AbortSignal) => loadSessionTickets(session, signal);
  const show = (tickets: SessionTicket[]) =>
    patchStore(list, { tickets: reuseJsonSnapshot(list.get().tickets, tickets), error: '' });
  const setError = (error: string) => patchStore(list, { error });
  const showFailure = (error: unknown) => setError(errorMessage(error, 'Could not load tickets.'));
  const load = () => readWithDeadline(read).then(show);

  function watchSessionTickets(refresh: () => void): Unsubscribe[] {
    const watch = (name: string, table: string, filter: string, onRefresh = refresh) =>
      watchRealtime({ name: `${name}:${sessionId}`, table, filter, refresh: onRefresh });
    return [
      watch('session-tickets', 'orders', `table_session_id=eq.${sessionId}`),
      // A draft that leaves the table no longer names its session, so every tab is watched.
      watch('session-drafts', 'tabs', `restaurant_id=eq.${restaurantId}`),
      watch('session-summary', 'table_sessions', `id=eq.${sessionId}`, () => {
        patchStore(list, { summaryRevision: list.get().summaryRevision + 1 });
        refresh();
      }),
    ];
  }

  return {
    session,
    store,
    setError,
    /** After an action, which tells staff itself how it went. The watch makes up for a failed read. */
    reload: () => load().catch(() => undefined),
    retry: () => void load().catch(showFailure),
    watch: () =>
      startLiveRead({
        read,
        onValue: show,
        onFailure: (error) => (isConnectionError(error) ? checkPosConnection() : showFailure(error)),
        gatherMs: 75,
        watch: watchSessionTickets,
      }),
  };
}

export type SessionTickets = ReturnType<typeof createSessionTickets>;
