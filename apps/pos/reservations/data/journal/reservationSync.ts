import { onPosReconnect } from '@/backend/posConnection';
import type { Unsubscribe } from '@/lib/listeners';
import { createKeyedFlights } from '@/lib/singleFlight';
import { createTimer, type Timer } from '@/lib/timer';
import { onAppStateChange } from '@/platform/appState';
import { journalFor, syncStatus } from './journalRegistry';

const FIRST_RETRY_MS = 2_000;
const LONGEST_RETRY_MS = 60_000;

interface Schedule {
  enabled: boolean;
  delayMs: number;
  nextPass: Timer;
}

const schedules = new Map<string, Schedule>();
const syncing = createKeyedFlights<void>();

function scheduleOf(restaurantId: string): Schedule {
  const schedule = schedules.get(restaurantId) ?? {
    enabled: true,
    delayMs: FIRST_RETRY_MS,
    nextPass: createTimer(),
  };
  schedules.set(restaurantId, schedule);
  return schedule;
}

async function runPass(restaurantId: string, schedule: Schedule, retry: boolean) {
  const journal = await journalFor(restaurantId);
  schedule.nextPass.cancel();
  try {
    await (retry ? journal.retry() : journal.flush());
  } finally {
    if (schedule.enabled && journal.hasReadyOperations) {
      schedule.nextPass.start(schedule.delayMs, () => syncInBackground(restaurantId));
      schedule.delayMs = Math.min(schedule.delayMs * 2, LONGEST_RETRY_MS);
    } else {
      schedule.delayMs = FIRST_RETRY_MS;
    }
  }
}

/**
 * Sends the journal, with `retry` its blocked operations too. A call during a pass only joins that pass, unless that tries
 * less.
 */
export async function syncReservations(restaurantId: string, retry = false): Promise<void> {
  const schedule = scheduleOf(restaurantId);
  const pass = retry ? `${restaurantId}:retry` : restaurantId;
  if (schedule.enabled) await syncing(pass, () => runPass(restaurantId, schedule, retry));
}

/** Staff have read of one refusal, and want that change made whatever other devices have done to the booking. */
export async function retryRefused(restaurantId: string): Promise<void> {
  const journal = await journalFor(restaurantId);
  await journal.answer(syncStatus(restaurantId).get().firstId, { insists: true });
  await syncReservations(restaurantId, true);
}

/** What a failed pass leaves behind stays in the journal for the next one. */
export function syncInBackground(restaurantId: string): Promise<void> {
  return syncReservations(restaurantId).catch(() => {});
}

/** The sync worker. Once it is stopped, changes wait for the next one. */
export function startReservationSync(restaurantId: string): Unsubscribe {
  const schedule = scheduleOf(restaurantId);
  const sync = () => void syncInBackground(restaurantId);
  const subscriptions = [onAppStateChange((active) => active && sync()), onPosReconnect(sync)];
  schedule.enabled = true;
  sync();
  return () => {
    schedule.enabled = false;
    schedule.nextPass.cancel();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
