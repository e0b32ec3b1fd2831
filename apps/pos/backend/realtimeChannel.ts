import type { RealtimeChannel } from '@supabase/supabase-js';
import { createTimer } from '@/lib/timer';
import { isAppBackgrounded } from '@/platform/appState';
import { currentSession, getSupabaseClient } from './client';
import { checkPosConnection } from './posConnection';

const SUBSCRIBE_LIMIT_MS = 15_000;
const FAILURE_STATUSES: string[] = ['CHANNEL_ERROR', 'TIMED_OUT', 'CLOSED'];

export interface RowChange {
  eventType: 'INSERT' | 'UPDATE' | 'DELETE';
  new: Record<string, unknown>;
  old: Record<string, unknown>;
}

interface ChannelOptions {
  name: string;
  table: string;
  filter?: string;
  onChange(change: RowChange): void;
  onConnected(connected: boolean): void;
  onSubscribed(): void;
  onDropped(): void;
  onError(error: unknown): void;
}

/** One table's change feed, reconnected with a capped backoff. Whatever an older attempt still says is ignored. */
export function reconnectingChannel({ name, table, filter, ...events }: ChannelOptions) {
  const client = getSupabaseClient();
  const watchdog = createTimer();
  const retry = createTimer();
  let attempt = 0;
  let failures = 0;
  /** Channels in a row that could be joined, but whose changes did not flow. */
  let muteChannels = 0;
  let channel: RealtimeChannel | null = null;

  function reconnectLater() {
    watchdog.cancel();
    if (retry.isPending() || isAppBackgrounded()) return;
    retry.start(Math.min(30_000, 1_000 * 2 ** Math.min(failures, 5)), connect);
    failures += 1;
  }

  function statusChanged(status: string) {
    if (status === 'SUBSCRIBED') {
      watchdog.cancel();
      retry.cancel();
      failures = 0;
      events.onSubscribed();
    } else if (FAILURE_STATUSES.includes(status)) {
      checkPosConnection();
      events.onDropped();
      reconnectLater();
    }
    // Told last: the listener may stop the watch, which must cancel the timers started above.
    events.onConnected(status === 'SUBSCRIBED');
  }

  async function removeChannel() {
    const old = channel;
    channel = null;
    if (old) await client.removeChannel(old);
  }

  function connect() {
    if (isAppBackgrounded()) return;
    const own = ++attempt;
    const isCurrent = () => own === attempt;
    retry.cancel();
    watchdog.start(SUBSCRIBE_LIMIT_MS, () => {
      attempt += 1;
      checkPosConnection();
      reconnectLater();
      events.onConnected(false);
    });
    events.onConnected(false);
    removeChannel()
      // Joining with a token that ran out during an outage would be refused, and cost a whole backoff.
      .then(currentSession)
      .then(() => {
        if (!isCurrent()) return;
        channel = client
          .channel(`${name}:${own}`)
          .on(
            'postgres_changes',
            { event: '*', schema: 'public', table, ...(filter && { filter }) },
            (change) => {
              if (isCurrent()) events.onChange(change);
            },
          )
          // The hosted service lets a channel join before its changes flow, or fail to. What came until then is missed.
          .on('system', {}, ({ extension, status }) => {
            if (!isCurrent() || extension !== 'postgres_changes') return;
            if (status === 'ok') muteChannels = 0;
            else failures = muteChannels++;
            statusChanged(status === 'ok' ? 'SUBSCRIBED' : 'CHANNEL_ERROR');
          })
          .subscribe((status) => isCurrent() && statusChanged(status));
      })
      .catch((error: unknown) => {
        if (!isCurrent()) return;
        events.onError(error);
        reconnectLater();
      });
  }

  function close() {
    attempt += 1;
    watchdog.cancel();
    retry.cancel();
    removeChannel().catch(() => undefined);
  }

  return { connect, close };
}
