import { withdraw } from '@/ui/notices/showNotices';
import { type Booking, type BookingStatus, isAssignable } from '../../model/booking';
import { withoutSeconds } from '../../model/reservationTime';
import { findExperience } from '../../model/serviceInfo';
import type { DetailActions } from '../../model/workspace/bookingMenu';
import { STATUS_QUESTIONS } from '../../model/workspace/promptTexts';
import { activeTill } from '../activeTill';
import { BOOKING_SAVED } from '../announceBooking';
import { seatBooking } from '../bookingWrites';
import { tellRefusalAgain } from '../journal/journalRegistry';
import { showGuestProfile } from './guestProfile';
import type { Workspace } from './workspace';
import { NO_TABLE_CHOICE } from './workspaceState';

export function openBooking({ restaurantId, rows, select }: Workspace, id: string): void {
  const row = rows().find((each) => each.id === id);
  if (!row) return;
  if (row.sync_state === 'blocked') tellRefusalAgain(restaurantId, id).catch(() => {});
  // It would lie over the menu's heading, which says whose menu it is.
  withdraw(BOOKING_SAVED);
  select(row, {
    detail: 'menu',
    selectedTableId: row.table_id ?? '',
    ...NO_TABLE_CHOICE,
    customerId: null,
  });
}

export function closeDetail({ select }: Workspace): void {
  select(null, { selectedTableId: '' });
}

/** A failure leaves the question standing. */
export function continueConfirmation({ store, set, run }: Workspace): Promise<void> {
  return run(async () => {
    await store.get().confirmation?.action();
    set({ confirmation: null });
  });
}

async function seat({ restaurantId, takeIn }: Workspace, booking: Booking) {
  const { registerId, staffId } = activeTill();
  takeIn(await seatBooking(restaurantId, booking.id, registerId, staffId));
}

/** What the action menu and the drawer do with a booking. */
export function detailActions(workspace: Workspace, booking: Booking): DetailActions {
  const { store, set, run, update } = workspace;
  const save = (patch: Partial<Booking>) => run(() => update(booking, patch));
  const time = withoutSeconds(booking.time);

  function onAssign() {
    if (!isAssignable(booking)) return;
    set({ selected: booking, detail: null, selectingTable: true, view: 'layout' });
    workspace.goToDate(booking.date, time);
    if (booking.room_id) workspace.host().onRoom(booking.room_id);
  }

  function onUnassign() {
    if (booking.status === 'seated') return;
    const { duration_minutes } = findExperience(store.get().service, booking.experience_id) ?? booking;
    void save({ table_id: null, short_seating: null, duration_minutes });
  }

  function onStatus(status: BookingStatus) {
    const title = STATUS_QUESTIONS[status];
    if (!title) return void save({ status, ...(status === 'pending' && { running_late: false }) });
    const action = () => update(booking, { status });
    set({ detail: null, confirmation: { title, message: booking.guest_name, action } });
  }

  return {
    onAssign,
    onUnassign,
    onStatus,
    onDetails: () => set({ detail: 'drawer' }),
    onChangeStatus: () => openBooking(workspace, booking.id),
    onRunningLate: () => save({ running_late: !booking.running_late }),
    onSeat: () => run(() => seat(workspace, booking)),
    onReschedule() {
      // Without an experience there are no times to choose from. Its own may have been deleted.
      const own = findExperience(store.get().service, booking.experience_id);
      const experience_id = own?.id ?? (store.get().experienceId || null);
      set({
        detail: null,
        form: { initial: { ...booking, time, experience_id }, booking, initialStep: 'date' },
      });
    },
    onGuest() {
      set({ detail: null });
      void showGuestProfile(workspace, booking);
    },
  };
}
