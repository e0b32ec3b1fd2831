import { indexById } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { createSerialQueue } from '@/lib/serialQueue';
import { singleFlight } from '@/lib/singleFlight';
import { type Booking, isNewer } from '../../model/booking';
import { acceptAnswer } from '../../model/journal/acceptAnswer';
import { insistedOn, withCorrections } from '../../model/journal/corrections';
import {
  emptyJournal,
  inBackendTerms,
  MAX_CONFIRMED,
  nextOperation,
  type ReservationJournalState,
  type ReservationOperation,
  resolveId,
  withError,
  withoutOperation,
} from '../../model/journal/journalState';
import { type DateWindow, isInWindow } from '../../model/reservationTime';
import { transient } from '../transient';

export interface JournalPorts {
  write(state: ReservationJournalState): Promise<void>;
  /** Answers the rows that the operation changed. */
  send(operation: ReservationOperation): Promise<Booking[]>;
  changed(): void;
}

type Change = (state: ReservationJournalState) => ReservationJournalState;

function withoutConfirmed(state: ReservationJournalState, isObsolete: (row: Booking) => boolean) {
  const confirmed = state.confirmed.filter((row) => !isObsolete(row));
  return confirmed.length < state.confirmed.length ? { ...state, confirmed } : state;
}

/** One restaurant's unsent reservation changes, and what the backend has said about the sent ones. */
export class ReservationJournal {
  state = emptyJournal();
  private readonly transaction = createSerialQueue();
  private readonly ports: JournalPorts;
  /** Changes of the feed that are still to be kept. Renaming a room sends hundreds, and staff's saves wait for each write. */
  private readonly heard: Change[] = [];

  constructor(ports: JournalPorts) {
    this.ports = ports;
  }

  /** The backend's id of a booking, once it has one. */
  resolve(id: string): string {
    return resolveId(this.state, id);
  }

  get hasReadyOperations(): boolean {
    return nextOperation(this.state) !== undefined;
  }

  enqueue(added: readonly ReservationOperation[]): Promise<void> {
    return this.commit((state) => ({
      ...state,
      operations: [...state.operations, ...added.map((operation) => inBackendTerms(state, operation))],
    }));
  }

  /** Drops the refused change that staff were asked about. Another guest's they have yet to read of. */
  discard(operationId: string): Promise<void> {
    return this.commit((state) => {
      const refused = state.operations.find(({ id }) => id === operationId);
      if (!refused) return state;
      if (!refused.error) throw new Error('Wait for the current sync attempt before discarding.');
      return { ...state, operations: withoutOperation(state, operationId) };
    });
  }

  /** Readies what was refused for a retry that may overrule another device. `current` are the backend's bookings. */
  insist(current: readonly Booking[]): Promise<void> {
    return this.commit((state) => ({ ...state, operations: insistedOn(state, current) }));
  }

  async retry(mayGoOn?: () => boolean): Promise<void> {
    await this.commit((state) => ({
      ...state,
      operations: withCorrections(state).map((each) => withError(each)),
    }));
    await this.flush(mayGoOn);
  }

  /** Sends what is ready, until nothing is, the backend is out of reach, or the pass may not go on. */
  readonly flush = singleFlight(async (mayGoOn: () => boolean = () => true) => {
    for (let next = nextOperation(this.state); next && mayGoOn(); next = nextOperation(this.state)) {
      const outcome = await this.attempt(next);
      if (!outcome) return;
      await this.commit(outcome);
    }
  });

  /** Keeps a row of the live feed for offline use. Nobody is told: its caller already shows it. */
  remember(row: Booking): Promise<void> {
    return this.hear((state) => {
      const known = state.confirmed.find(({ id }) => id === row.id);
      if (known && !isNewer(row, known)) return state;
      const others = state.confirmed.filter((each) => each !== known);
      return { ...state, confirmed: [...others, row].slice(-MAX_CONFIRMED) };
    });
  }

  /** For a booking that the backend has deleted. */
  forget(bookingId: string): Promise<void> {
    return this.hear((state) => withoutConfirmed(state, ({ id }) => id === bookingId));
  }

  /**
   * Lets go of the confirmed rows that a freshly loaded window supersedes. `knownBefore` are those held when
   * the read began: one confirmed since may be missing from it only because the read came first.
   */
  observe(rows: readonly Booking[], window: DateWindow, knownBefore: readonly Booking[]): Promise<void> {
    const loaded = indexById(rows);
    const older = new Set(knownBefore);
    const isObsolete = (row: Booking) => {
      if (!isInWindow(row.date, window)) return false;
      const copy = loaded.get(row.id);
      return copy ? !isNewer(row, copy) : older.has(row);
    };
    return this.commit((state) => withoutConfirmed(state, isObsolete));
  }

  /** What the feed has said meanwhile is kept with its last change, in one write. */
  private hear(change: Change): Promise<void> {
    const place = this.heard.push(change);
    const keep: Change = (state) =>
      place < this.heard.length ? state : this.heard.splice(0).reduce((last, next) => next(last), state);
    return this.commit(keep, { quietly: true });
  }

  /** What the backend's answer does to the journal; null when there was none. */
  private async attempt(operation: ReservationOperation): Promise<Change | null> {
    try {
      const rows = await this.ports.send(operation);
      return (state) => acceptAnswer(state, operation.id, rows);
    } catch (error) {
      if (transient(error)) return null;
      const refusal = errorMessage(error, 'Could not sync reservation.');
      return (state) => ({
        ...state,
        operations: state.operations.map((each) =>
          each.id === operation.id ? withError(each, refusal) : each,
        ),
      });
    }
  }

  /** A change counts only once it is stored, so what staff see survives a restart. */
  private commit(change: Change, { quietly = false } = {}): Promise<void> {
    return this.transaction(async () => {
      const next = change(this.state);
      if (next === this.state) return;
      await this.ports.write(next);
      this.state = next;
      if (!quietly) this.ports.changed();
    });
  }
}
