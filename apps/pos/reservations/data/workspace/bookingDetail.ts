import { showNotices } from '@/ui/notices/showNotices';
import { activeBooking, type Booking, type BookingStatus, isAssignable } from '../../model/booking';
import { atFreeTable } from '../../model/bookingEntry';
import { restaurantNow, startMinute, withoutSeconds } from '../../model/reservationTime';
import { findExperience } from '../../model/serviceInfo';
import type { DetailActions } from '../../model/workspace/bookingMenu';
import { STATUS_QUESTIONS, whoseBooking } from '../../model/workspace/promptTexts';
import { activeTill } from '../activeTill';
import { seatBooking } from '../bookingWrites';
import { tellOfOtherTable } from '../journal/sendOperation';
import { availability } from '../reservationService';
import { showGuestProfile } from './guestProfile';
import type { Workspace } from './workspace';
import { NO_TABLE_CHOICE } from './workspaceState';

/** Guests who come earlier than this are more likely others. */
const EARLIEST_ARRIVAL_MINUTES = 90;

export function openBooking({ rows, select }: Workspace, id: string): void {
  const row = rows().find((each) => each.id === id);
  if (!row) return;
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

/** Beside "Cancel reservation?", "Cancel" is easily taken for the answer that cancels it. */
export function dropConfirmation({ store, set }: Workspace): void {
  const { confirmation } = store.get();
  set({ confirmation: null });
  if (confirmation?.title !== STATUS_QUESTIONS.cancelled) return;
  showNotices([{ kind: 'info', title: 'Reservation kept', message: confirmation?.message }]);
}

async function seat({ restaurantId, store, takeIn }: Workspace, booking: Booking) {
  const { registerId, staffId } = activeTill();
  const { selected: shown } = store.get();
  const seated = await seatBooking(restaurantId, booking.id, registerId, staffId);
  takeIn(seated);
  // Behind the menu, which names no table.
  if (shown?.table_id !== booking.table_id) tellOfOtherTable(shown, seated);
}

/** Of guests whom staff have marked as missing. */
const formerTables = new Map<string, string | null>();

/** Guests who held no table are given one: their own, if they lost it by a "No-show" and it is still free. */
async function placeForReturn(
  { restaurantId, store }: Workspace,
  booking: Booking,
): Promise<Partial<Booking>> {
  const now = restaurantNow(store.get().service.timezone);
  // At the door, past their time: staff choose a table, for their whole stay from now on and not for what would be left.
  if (booking.status === 'waitlist' && startMinute(booking) < startMinute(now)) return now;
  const tables = await availability(restaurantId, booking, booking.id).catch(() => []);
  const { table_id } = atFreeTable({ ...booking, table_id: formerTables.get(booking.id) ?? null }, tables);
  return { table_id };
}

/** What the action menu and the drawer do with a booking. */
export function detailActions(workspace: Workspace, booking: Booking): DetailActions {
  const { store, set, run, update } = workspace;
  const save = (patch: Partial<Booking>) => run(() => update(booking, patch));
  const time = withoutSeconds(booking.time);

  function onAssign() {
    if (!isAssignable(booking)) return;
    set({ detail: null, selectingTable: true, view: 'layout' });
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
    if (!title) {
      return void run(async () => {
        if (status === 'no-show') formerTables.set(booking.id, booking.table_id);
        await update(booking, {
          status,
          ...(status === 'pending' && { running_late: false }),
          ...(!activeBooking(booking) && (await placeForReturn(workspace, booking))),
        });
      });
    }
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
    onSeat() {
      const action = () => seat(workspace, booking);
      const now = restaurantNow(store.get().service.timezone);
      if (startMinute(booking) - startMinute(now) <= EARLIEST_ARRIVAL_MINUTES) return run(action);
      // A tap on a free table shows the evening's guests, and a call leaves the day on view that was booked.
      const title = 'Use this reservation now?';
      return set({ detail: null, confirmation: { title, message: whoseBooking(booking), action } });
    },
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
