import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createTimer } from '@/lib/timer';
import { isAppBackgrounded, onAppStateChange } from '@/platform/appState';
import { checkPosConnection, onPosReconnect } from './posConnection';
import { type RowChange, reconnectingChannel } from './realtimeChannel';

const RELOAD_DELAY_MS = 200;

export interface RealtimeWatchOptions {
  /** The purpose and its ids, joined by colons. */
  name: string;
  table: string;
  /** A row filter such as `restaurant_id=eq.<id>`. */
  filter?: string;
  /** The signal is aborted when the watch is stopped. */
  refresh(life: AbortSignal): unknown;
  /** When given, it gets the changes and they cause no refresh. */
  changed?(change: RowChange): void;
  connected?(live: boolean): void;
  /** 10 s unless set; null for no poll. */
  pollMs?: number | null;
}

let watchCount = 0;

/** Keeps a copy of a table current: refreshes at the start, after changes, after any gap, and on a poll. */
export function watchRealtime(options: RealtimeWatchOptions): Unsubscribe {
  const { name, table, filter, pollMs = 10_000 } = options;
  const pendingReload = createTimer();
  const life = new AbortController();
  let refreshing = false;
  let rerun = false;

  function report(what: string, error: unknown, fallback: string) {
    if (isConnectionError(error)) checkPosConnection();
    else console.warn(`[Realtime:${name}] ${what}`, errorMessage(error, fallback));
  }

  // The timer is not restarted, so a steady stream of changes cannot put the reload off for ever.
  function scheduleReload() {
    if (!life.signal.aborted && !pendingReload.isPending()) pendingReload.start(RELOAD_DELAY_MS, reload);
  }

  async function reload() {
    if (life.signal.aborted || isAppBackgrounded()) return;
    rerun = refreshing;
    if (refreshing) return;
    refreshing = true;
    try {
      await options.refresh(life.signal);
    } catch (error) {
      if (!life.signal.aborted) report('refresh failed', error, 'Request failed');
    } finally {
      refreshing = false;
      if (rerun) scheduleReload();
    }
  }

  const channel = reconnectingChannel({
    name: `${name}:${++watchCount}`,
    table,
    filter,
    onChange: options.changed ?? scheduleReload,
    onConnected: (live) => options.connected?.(live),
    onSubscribed: scheduleReload,
    onDropped: scheduleReload,
    onError: (error) => report('reconnect failed', error, 'Connection failed'),
  });

  function resume() {
    channel.connect();
    scheduleReload();
  }

  function pause() {
    channel.close();
    options.connected?.(false);
  }

  const stopFollowingApp = onAppStateChange((active) => (active ? resume() : pause()));
  const stopFollowingConnection = onPosReconnect(resume);
  const poll = pollMs === null ? null : setInterval(reload, pollMs);
  resume();

  return joined([
    () => life.abort(),
    () => poll !== null && clearInterval(poll),
    pendingReload.cancel,
    stopFollowingApp,
    stopFollowingConnection,
    channel.close,
  ]);
}
