import { indexById } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { createSerialQueue } from '@/lib/serialQueue';
import { singleFlight } from '@/lib/singleFlight';
import { type Booking, isNewer } from '../../model/booking';
import { acceptAnswer } from '../../model/journal/acceptAnswer';
import { withChange } from '../../model/journal/corrections';
import {
  emptyJournal,
  MAX_CONFIRMED,
  nextOperation,
  type ReservationJournalState,
  type ReservationOperation,
  resolved,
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

/** One restaurant's unsent reservation changes, and what the backend has said about the sent ones. */
export class ReservationJournal {
  state = emptyJournal();
  private readonly transaction = createSerialQueue();
  private readonly ports: JournalPorts;

  constructor(ports: JournalPorts) {
    this.ports = ports;
  }

  /** The backend's id of a booking, once it has one. */
  resolve(id: string): string {
    return resolveId(this.state.aliases, id);
  }

  get hasReadyOperations(): boolean {
    return nextOperation(this.state) !== undefined;
  }

  enqueue(operation: ReservationOperation): Promise<void> {
    return this.commit((state) => ({
      ...state,
      operations: withChange(state.operations, resolved(state.aliases, operation)),
    }));
  }

  /** Drops the refused change that staff were asked about. Another guest's they have yet to read of. */
  discard(operationId: string): Promise<void> {
    return this.commit((state) => {
      const refused = state.operations.find(({ id }) => id === operationId);
      if (!refused) return state;
      if (!refused.error) throw new Error('Wait for the current sync attempt before discarding.');
      return { ...state, operations: withoutOperation(state, refused) };
    });
  }

  /** What staff say to a refusal. */
  answer(operationId: string, answer: Pick<ReservationOperation, 'insists' | 'isRead'>): Promise<void> {
    return this.commit((state) => ({
      ...state,
      operations: state.operations.map((each) => (each.id === operationId ? { ...each, ...answer } : each)),
    }));
  }

  async retry(): Promise<void> {
    await this.commit((state) => ({
      ...state,
      operations: state.operations.map((operation) => withError(operation)),
    }));
    await this.flush();
  }

  /** Sends what is ready, until nothing is or the backend is out of reach. */
  readonly flush = singleFlight(async () => {
    for (let next = nextOperation(this.state); next; next = nextOperation(this.state)) {
      const outcome = await this.attempt(next);
      if (!outcome) return;
      await this.commit(outcome);
    }
  });

  /**
   * Keeps the rows of the live feed for offline use; null for a deleted booking. Nobody is told: the caller already shows
   * them.
   */
  remember(heard: ReadonlyMap<string, Booking | null>): Promise<void> {
    return this.commit(
      (state) => {
        const known = indexById(state.confirmed);
        const news = new Map(
          [...heard].filter(([id, row]) => {
            const copy = known.get(id);
            return row && copy ? isNewer(row, copy) : row || copy;
          }),
        );
        if (news.size === 0) return state;
        const others = state.confirmed.filter(({ id }) => !news.has(id));
        const rows = [...news.values()].filter((row) => row !== null);
        return { ...state, confirmed: [...others, ...rows].slice(-MAX_CONFIRMED) };
      },
      { quietly: true },
    );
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
    return this.commit((state) => {
      const confirmed = state.confirmed.filter((row) => !isObsolete(row));
      return confirmed.length < state.confirmed.length ? { ...state, confirmed } : state;
    });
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
