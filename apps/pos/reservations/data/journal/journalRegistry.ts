import { readStored } from '@/app/session/data/storedValues';
import type { Unsubscribe } from '@/lib/listeners';
import { onceSucceeded } from '@/lib/singleFlight';
import { createStore, type ReadableStore } from '@/lib/store';
import { keyValue } from '@/platform/keyValue';
import { largeValues } from '@/platform/largeValues';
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

function openJournal(restaurantId: string) {
  const outboxKey = storageKey(restaurantId, 'outbox');
  const dismissalKey = storageKey(restaurantId, 'dismissed-sync-error');
  const status = createStore(BEFORE_LOAD);
  /** The marks of the errors that staff have dismissed, one a line. */
  let dismissedError = '';

  const journal = new ReservationJournal({
    write: (state) => largeValues.setItem(outboxKey, JSON.stringify(state)),
    send: (operation) => sendOperation(restaurantId, operation),
    changed: publish,
  });
  const blocked = () => journal.state.operations.filter(({ error }) => error);
  const errorMark = ({ id, error }: ReservationOperation) => `${id}:${error}`;
  const unread = () => blocked().filter((each) => !dismissedError.includes(errorMark(each)));

  function publish() {
    const { operations } = journal.state;
    const [first] = unread();
    const refused = first ?? blocked()[0];
    const focused = refused ?? operations[0];
    status.update(({ revision }) => ({
      pending: operations.length,
      error: refused?.error ?? '',
      firstId: focused?.id ?? '',
      guestName: focused?.rows[0]?.guest_name ?? '',
      errorDismissed: refused !== undefined && !first,
      revision: revision + 1,
    }));
  }

  /** A journal whose storage fails stays closed, so that nothing overwrites it, until it can be read. */
  const ready = onceSucceeded(async () => {
    const stored = await readStored(largeValues, outboxKey, readJournal, UNREADABLE);
    dismissedError = (await keyValue.getItem(dismissalKey)) ?? '';
    if (stored) journal.state = stored;
    publish();
  });
  // The failure goes to whoever waits.
  ready().catch(() => {});

  async function dismissError() {
    await ready();
    const [first, ...others] = unread();
    if (!first) return;
    const isRead = (each: ReservationOperation) => !others.includes(each);
    dismissedError = blocked().filter(isRead).map(errorMark).join('\n');
    publish();
    await keyValue.setItem(dismissalKey, dismissedError);
  }

  function forgetDismissal() {
    dismissedError = '';
    return keyValue.removeItem(dismissalKey);
  }

  return { journal, ready, status, unread, dismissError, forgetDismissal };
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
  entryFor(restaurantId).unread();

/** Does not wait for the journal: until it has loaded, the rows come back as they are. */
export const overlayReservations = (restaurantId: string, rows: Iterable<Booking>): Booking[] =>
  overlayJournal(entryFor(restaurantId).journal.state, rows);

/** Hides the current error, also after a restart, until it changes or is retried. */
export const dismissReservationSyncError = (restaurantId: string): Promise<void> =>
  entryFor(restaurantId).dismissError();

export const forgetDismissedSyncError = (restaurantId: string): Promise<void> =>
  entryFor(restaurantId).forgetDismissal();
