import { isPosOffline } from '@/backend/posConnection';
import { READS_IN_A_ROW_MS, readWithDeadline } from '@/backend/readWithDeadline';
import type { RowChange } from '@/backend/realtimeChannel';
import { isRefusal } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import { compareText } from '@/lib/collections';
import { errorMessage } from '@/lib/errors';
import { sameJson } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { object } from '@/lib/looseValues';
import { createStore, patchStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppBackgrounded } from '@/platform/appState';
import { type Booking, type CustomerGroup, isNewer } from '../model/booking';
import { bookingSchema } from '../model/readBookings';
import { type DateWindow, isInWindow } from '../model/reservationTime';
import { journalFor, overlayReservations, subscribeSync } from './journal/journalRegistry';
import { syncInBackground } from './journal/reservationSync';
import { loadWindowCache } from './reservationCache';
import { loadWindow } from './reservationService';

const RETRY_MS = 5_000;
/** Renaming a room changes all of its bookings, and a busy month takes long to draw. */
const BURST_MS = 100;

export interface ReservationStoreSnapshot {
  /** By date and time, with this device's unsent changes. The same list for as long as no row changes. */
  rows: Booking[];
  /** Only while another window is on its way; a refresh does not show. */
  loading: boolean;
  error: string;
}

const byStart = (a: Booking, b: Booking) =>
  compareText(a.date, b.date) || compareText(a.time, b.time) || compareText(a.id, b.id);

/** A row of the feed comes without its customer, whom another copy of the booking may know. */
function withCustomerOf(copy: Booking | undefined, row: Booking): Booking {
  const lends = row.customer === undefined && copy?.customer && copy.customer_id === row.customer_id;
  return lends ? { ...row, customer: copy.customer } : row;
}

/** The bookings of one window of dates, kept current by the realtime feed. It never polls and never writes. */
export class ReservationStore {
  readonly restaurantId: string;
  /** The rows as the backend has them. */
  private readonly records = new Map<string, Booking>();
  private readonly snapshot = createStore<ReservationStoreSnapshot>({ rows: [], loading: false, error: '' });
  private readonly loads = createLatestRequest();
  private latestLoad = Promise.resolve();
  private readonly nextTry = createTimer();
  private readonly nextPublish = createTimer();
  /** What the feed has said since the last publication; null for a deleted booking. */
  private heard = new Map<string, Booking | null>();
  /** Rows that changed since the latest load began, so that its older answer cannot undo them. */
  private touched = new Set<string>();
  private window: DateWindow = { from: '', to: '' };

  constructor(restaurantId: string) {
    this.restaurantId = restaurantId;
  }

  readonly subscribe = this.snapshot.subscribe;
  readonly getSnapshot = this.snapshot.get;
  readonly refresh = () => this.load();

  /** Never rejects: a failure goes into the snapshot. */
  load(from = this.window.from, to = this.window.to): Promise<void> {
    this.latestLoad = this.loadDates(from, to);
    return this.latestLoad;
  }

  private async loadDates(from: string, to: string): Promise<void> {
    if (!from || !to) return;
    const hasMoved = from !== this.window.from || to !== this.window.to;
    const signal = this.loads.begin();
    this.nextTry.cancel();
    this.touched = new Set();
    this.window = { from, to };
    this.removeRecords(({ date }) => !isInWindow(date, this.window));
    // Only another try's answer ends an error, or its notice would come back with each that fails.
    this.publish(hasMoved ? { loading: true, error: '' } : undefined);
    if (hasMoved) void this.showStored(signal);
    try {
      const read = (own: AbortSignal) => loadWindow(this.restaurantId, from, to, own);
      const { rows, isStored } = await readWithDeadline(read, signal, READS_IN_A_ROW_MS);
      if (signal.aborted) return;
      this.mergeLoaded(rows);
      this.publish({ loading: false, error: '' });
      if (isStored) this.loadAgainLater();
    } catch (error) {
      if (signal.aborted) return;
      this.publish({ loading: false, error: errorMessage(error, 'Could not load reservations.') });
      if (!isRefusal(error)) this.loadAgainLater();
    }
  }

  /** Until the answer comes, for an empty list would say that nobody has booked. */
  private async showStored(signal: AbortSignal) {
    const stored = await loadWindowCache(this.restaurantId).catch(() => null);
    if (signal.aborted || !this.getSnapshot().loading) return;
    for (const row of stored?.rows ?? [])
      if (!this.touched.has(row.id) && !this.records.has(row.id)) this.records.set(row.id, row);
    this.publish();
  }

  /** Takes in rows that a write answered. Unsent ones show through the journal. */
  patch(rows: readonly Booking[]): void {
    for (const row of rows) if (!row.sync_state) this.mergeChanged(row);
    this.publish();
  }

  updateCustomerGroup(customerId: string, group: CustomerGroup): void {
    for (const row of this.records.values()) {
      if (row.customer_id !== customerId) continue;
      this.records.set(row.id, { ...row, customer: { ...row.customer, customer_group: group } });
    }
    this.publish();
  }

  watch(): Unsubscribe {
    const { restaurantId } = this;
    const refresh = async (life: AbortSignal) => {
      await syncInBackground(restaurantId);
      // What staff are waiting for is not begun anew: a busy month would take twice as long to show.
      if (this.getSnapshot().loading) await this.latestLoad;
      if (!life.aborted) await this.refresh();
    };
    const stopFollowingJournal = subscribeSync(restaurantId, () => this.publish());
    void syncInBackground(restaurantId);
    const stopFeed = watchRealtime({
      name: `reservations:${restaurantId}`,
      table: 'restaurant_reservations',
      filter: `restaurant_id=eq.${restaurantId}`,
      pollMs: null,
      changed: (change) => this.applyChange(change),
      refresh,
    });
    const forgetError = () => patchStore(this.snapshot, { error: '' });
    return joined([stopFollowingJournal, stopFeed, this.loads.cancel, this.nextTry.cancel, forgetError]);
  }

  /** One change of the realtime feed. */
  applyChange(change: RowChange): void {
    if (change.eventType === 'DELETE') {
      const id = String(object(change.old).id);
      this.touched.add(id);
      this.records.delete(id);
      this.heard.set(id, null);
    } else {
      let row: Booking;
      try {
        row = bookingSchema.parse(change.new);
      } catch {
        return;
      }
      this.mergeChanged(row);
      this.heard.set(row.id, row);
    }
    if (!this.nextPublish.isPending()) this.nextPublish.start(BURST_MS, () => this.publishHeard());
  }

  /** No poll makes up for a read that failed. After an outage or the background, the watch does. */
  private loadAgainLater() {
    if (!isPosOffline() && !isAppBackgrounded()) this.nextTry.start(RETRY_MS, this.refresh);
  }

  private publishHeard() {
    const { heard } = this;
    this.heard = new Map();
    this.publish();
    // The next load of the window makes up for a failure. Publishing again drops a copy that has moved away.
    journalFor(this.restaurantId)
      .then((journal) => journal.remember(heard))
      .then(() => this.publish())
      .catch(() => {});
  }

  private mergeChanged(row: Booking) {
    const known = this.records.get(row.id);
    if (known && isNewer(known, row)) return;
    this.touched.add(row.id);
    if (!isInWindow(row.date, this.window)) {
      this.records.delete(row.id);
    } else if (known?.updated_at !== row.updated_at) {
      // A renamed room changes thousands of rows, too many to search the list for each.
      const isKnown = known?.customer || !row.customer_id;
      const copy = isKnown ? known : this.getSnapshot().rows.find(({ id }) => id === row.id);
      this.records.set(row.id, withCustomerOf(copy, row));
    }
  }

  private mergeLoaded(rows: readonly Booking[]) {
    for (const row of rows) {
      const known = this.records.get(row.id);
      const isTouched = this.touched.has(row.id);
      if (known && (isTouched || isNewer(known, row) || sameJson(known, row))) {
        this.records.set(row.id, withCustomerOf(row, known));
      } else if (!isTouched) {
        this.records.set(row.id, row);
      }
    }
    const loadedIds = new Set(rows.map(({ id }) => id));
    this.removeRecords(({ id }) => !loadedIds.has(id) && !this.touched.has(id));
  }

  private removeRecords(isGone: (row: Booking) => boolean) {
    for (const row of this.records.values()) if (isGone(row)) this.records.delete(row.id);
  }

  private publish(status?: Omit<ReservationStoreSnapshot, 'rows'>) {
    const shown = this.getSnapshot().rows;
    const rows = overlayReservations(this.restaurantId, this.records.values())
      .filter(({ date }) => isInWindow(date, this.window))
      .sort(byStart);
    const isUnchanged = rows.length === shown.length && rows.every((row, index) => row === shown[index]);
    patchStore(this.snapshot, { ...status, rows: isUnchanged ? shown : rows });
  }
}
