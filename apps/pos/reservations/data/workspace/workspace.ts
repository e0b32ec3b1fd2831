import { createStore, patchStore, runAlone } from '@/lib/store';
import { showFailure } from '@/ui/notices/showNotices';
import { type Booking, isSameBooking } from '../../model/booking';
import { positionAt, type ReservationCursor } from '../../model/reservationCursor';
import type { Moment } from '../../model/reservationTime';
import { saveBooking } from '../bookingWrites';
import { ReservationStore } from '../ReservationStore';
import { followedBooking, initialWorkspace, NO_TABLE_CHOICE, type WorkspaceState } from './workspaceState';

/** The floor plan screen, which owns the room on show. */
export interface WorkspaceHost {
  roomId: string;
  onRoom(roomId: string): void;
  onWalkInArrived(booking: Booking): void;
}

export const FAILURE_TITLE = 'Check reservation';

export const reportFailure = (error: unknown) =>
  showFailure(FAILURE_TITLE, error, 'Could not update reservation.');

export type Workspace = ReturnType<typeof createWorkspace>;

/** The workspace's state, and the steps that all of its actions are made of. */
export function createWorkspace(restaurantId: string, cursor: ReservationCursor, host: () => WorkspaceHost) {
  const store = createStore(initialWorkspace);
  const bookings = new ReservationStore(restaurantId);
  const set = (change: Partial<WorkspaceState>) => patchStore(store, change);
  const rows = () => bookings.getSnapshot().rows;

  function moveCursor({ date = store.get().cursorDate, time = store.get().cursorTime }: Partial<Moment>) {
    cursor.set(positionAt({ date, time }));
    set({ cursorDate: date, cursorTime: time });
  }

  /** Unlike the cursor alone, this also moves the timeline, the calendar and the loaded dates. */
  function goToDate(date: string, time?: string) {
    moveCursor({ date, time });
    const { cursorTime, calendarKey } = store.get();
    set({ anchorDate: date, anchorTime: cursorTime, calendarKey: calendarKey + 1 });
  }

  function select(selected: Booking | null, others?: Partial<WorkspaceState>) {
    const before = store.get().selected;
    const isSame = before && selected && isSameBooking(before, selected);
    set({
      selected,
      ...(!isSame && NO_TABLE_CHOICE),
      ...(!selected && { detail: null }),
      ...others,
    });
  }

  function showSaved(row: Booking, others?: Partial<WorkspaceState>) {
    bookings.patch([row]);
    select(row, others);
  }

  /** Staff may have turned to another booking meanwhile, whose menu must stay under their finger. */
  function takeIn(row: Booking) {
    const { selected } = store.get();
    bookings.patch([row]);
    if (selected && isSameBooking(selected, row)) select(row);
  }

  async function update(booking: Booking, patch: Partial<Booking>, override = booking.capacity_override) {
    takeIn(await saveBooking(restaurantId, { ...booking, ...patch }, booking, override));
  }

  /** One action at a time: another that comes meanwhile is dropped. */
  const run = (action: () => Promise<unknown>) => runAlone(store, action, reportFailure);

  const booking = () => followedBooking(store.get().selected, rows());

  return {
    restaurantId,
    cursor,
    host,
    store,
    bookings,
    set,
    rows,
    booking,
    moveCursor,
    goToDate,
    select,
    showSaved,
    takeIn,
    update,
    run,
  };
}
