import type { Unsubscribe } from '@/lib/listeners';
import { onceSucceeded } from '@/lib/singleFlight';
import { createStore, type ReadableStore } from '@/lib/store';
import { largeValues } from '@/platform/largeValues';
import { readStored } from '@/session/data/storedValues';
import type { Booking } from '../../model/booking';
import {
  overlayJournal,
  type ReservationJournalState,
  type ReservationOperation,
} from '../../model/journal/journalState';
import { readBookings } from '../../model/readBookings';
import { storageKey } from '../storageKey';
import { ReservationJournal } from './ReservationJournal';
import { sendOperation } from './sendOperation';

/** The texts describe the first blocked operation whose error is not dismissed, else the first blocked one, else the first. */
export interface ReservationSyncSnapshot {
  /** Operations in the journal, blocked ones included. */
  pending: number;
  error: string;
  firstId: string;
  guestName: string;
  errorDismissed: boolean;
  /** Rises with every change of the journal. */
  revision: number;
}

const BEFORE_LOAD: ReservationSyncSnapshot = {
  pending: 0,
  error: '',
  firstId: '',
  guestName: '',
  errorDismissed: false,
  revision: 0,
};

const UNREADABLE = {
  title: 'Saved reservation changes could not be read',
  message: 'Changes made on this device while offline may be missing. Check the reservations.',
};

function readJournal(json: unknown): ReservationJournalState {
  const stored = json as ReservationJournalState;
  return {
    operations: stored.operations.map((operation) => ({ ...operation, rows: readBookings(operation.rows) })),
    confirmed: readBookings(stored.confirmed),
    aliases: stored.aliases ?? {},
  };
}

const isUnread = ({ error, isRead }: ReservationOperation) => !!error && !isRead;

function openJournal(restaurantId: string) {
  const outboxKey = storageKey(restaurantId, 'outbox');
  const status = createStore(BEFORE_LOAD);

  const journal = new ReservationJournal({
    write: (state) => largeValues.setItem(outboxKey, JSON.stringify(state)),
    send: (operation) => sendOperation(restaurantId, operation),
    changed: publish,
  });

  function publish() {
    const { operations } = journal.state;
    const focused = operations.find(isUnread) ?? operations.find(({ error }) => error) ?? operations[0];
    status.update(({ revision }) => ({
      pending: operations.length,
      error: focused?.error ?? '',
      firstId: focused?.id ?? '',
      guestName: focused?.rows[0]?.guest_name ?? '',
      errorDismissed: focused?.isRead ?? false,
      revision: revision + 1,
    }));
  }

  /** A journal whose storage fails stays closed, so that nothing overwrites it, until it can be read. */
  const ready = onceSucceeded(async () => {
    const stored = await readStored(largeValues, outboxKey, readJournal, UNREADABLE);
    if (stored) journal.state = stored;
    publish();
  });
  // The failure goes to whoever waits.
  ready().catch(() => {});

  return { journal, ready, status };
}

const entries = new Map<string, ReturnType<typeof openJournal>>();

function entryFor(restaurantId: string) {
  const entry = entries.get(restaurantId) ?? openJournal(restaurantId);
  entries.set(restaurantId, entry);
  return entry;
}

export async function journalFor(restaurantId: string): Promise<ReservationJournal> {
  const { journal, ready } = entryFor(restaurantId);
  await ready();
  return journal;
}

export const syncStatus = (restaurantId: string): ReadableStore<ReservationSyncSnapshot> =>
  entryFor(restaurantId).status;

export const subscribeSync = (restaurantId: string, listener: () => void): Unsubscribe =>
  syncStatus(restaurantId).subscribe(listener);

/** The refused changes that staff have yet to read of, oldest first. */
export const unreadRefusals = (restaurantId: string): ReservationOperation[] =>
  entryFor(restaurantId).journal.state.operations.filter(isUnread);

/** Does not wait for the journal: until it has loaded, the rows come back as they are. */
export const overlayReservations = (restaurantId: string, rows: Iterable<Booking>): Booking[] =>
  overlayJournal(entryFor(restaurantId).journal.state, rows);

/** Hides the current error, also after a restart, until it changes or is retried. */
export async function dismissReservationSyncError(restaurantId: string): Promise<void> {
  const journal = await journalFor(restaurantId);
  await journal.answer(syncStatus(restaurantId).get().firstId, { isRead: true });
}

/** Staff have turned to a booking that was not saved, and may have closed the notice that says why. */
export async function tellRefusalAgain(restaurantId: string, bookingId: string): Promise<void> {
  const journal = await journalFor(restaurantId);
  const refused = journal.state.operations.find(
    ({ error, rows }) => error && rows.some(({ id }) => id === bookingId),
  );
  if (refused) await journal.answer(refused.id, { isRead: false });
}
