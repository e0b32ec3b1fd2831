import { onPosReconnect } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { session } from '@/app/session/data/sessionStore';
import { isDelegate } from '@/app/session/model/account';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createKeyedFlights } from '@/lib/singleFlight';
import { createTimer, type Timer } from '@/lib/timer';
import { onAppStateChange } from '@/platform/appState';
import { showNotices } from '@/ui/notices/showNotices';
import { isLocalBookingId } from '../../model/booking';
import { overtakenBy } from '../../model/journal/corrections';
import { overtakenTexts } from '../../model/workspace/promptTexts';
import { loadBookings } from '../reservationApi';
import { forgetDismissedSyncError, journalFor, syncStatus } from './journalRegistry';

const FIRST_RETRY_MS = 2_000;
const LONGEST_RETRY_MS = 60_000;

interface Schedule {
  enabled: boolean;
  delayMs: number;
  nextPass: Timer;
}

const schedules = new Map<string, Schedule>();
const onePassAtATime = createKeyedFlights<void>();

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
  // Somebody else may sign in meanwhile, whom the backend would refuse what is left.
  const mayGoOn = () => schedule.enabled;
  try {
    if (retry) await forgetDismissedSyncError(restaurantId);
    await (retry ? journal.retry(mayGoOn) : journal.flush(mayGoOn));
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
  if (schedule.enabled) await onePassAtATime(pass, () => runPass(restaurantId, schedule, retry));
}

/**
 * A retry for staff who want their change made whatever other devices have done to the booking meanwhile. They have read
 * of one refusal alone, so other bookings are only tried again.
 */
export async function insistOnRefused(restaurantId: string): Promise<void> {
  const journal = await journalFor(restaurantId);
  const { firstId } = syncStatus(restaurantId).get();
  const refused = journal.state.operations.find(({ id, error }) => error && id === firstId);
  const ids = (refused?.rows ?? []).map(({ id }) => id).filter((id) => !isLocalBookingId(id));
  if (ids.length > 0) {
    const read = readWithDeadline((signal) => loadBookings(restaurantId, ids, signal));
    // Without an answer it is an ordinary retry.
    await journal.insist(await read.catch(() => []));
  }
  const overtaken = journal.state.operations.flatMap((operation) => overtakenBy(operation) ?? []);
  await syncReservations(restaurantId, true);
  showNotices(overtaken.map((booking) => ({ kind: 'info', ...overtakenTexts(booking) })));
}

/** What a failed pass leaves behind stays in the journal for the next one. */
export function syncInBackground(restaurantId: string): Promise<void> {
  return syncReservations(restaurantId).catch(() => {});
}

function keepSyncing(restaurantId: string): Unsubscribe {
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

/**
 * The sync worker. Once it is stopped, changes wait for the next one. A tablet can leave a location before its last
 * changes were sent, and may never come back, so an owner's other locations are seen to as well.
 */
export function startReservationSync(selectedId: string): Unsubscribe {
  const { admin, restaurants } = session.get();
  const others = isDelegate(admin) ? [] : restaurants.map(({ id }) => id);
  return joined([...new Set([selectedId, ...others])].map(keepSyncing));
}
