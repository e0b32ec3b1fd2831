import { addDays } from '@/lib/zonedTime';
import { nightOf, startOn } from '../../model/availability/serviceHours';
import type { Booking } from '../../model/booking';
import { type BookingDraft, emptyDraft } from '../../model/bookingDraft';
import { expectedAfresh } from '../../model/bookingEntry';
import { DAYS } from '../../model/calendar/calendarMetrics';
import { isListedWith, type ReservationExperience, usesRoom } from '../../model/experience';
import { isInWindow, restaurantNow } from '../../model/reservationTime';
import { findExperience } from '../../model/serviceInfo';
import { announceBooking } from '../announceBooking';
import { saveBooking } from '../bookingWrites';
import { chooseExperience } from './serviceSettings';
import type { Workspace } from './workspace';
import { chosenExperience } from './workspaceState';

/**
 * The room on show, or else any that the experience uses. The calendar has a choice of its own, which may be every room.
 */
function roomFor({ host, store }: Workspace, experience?: ReservationExperience) {
  const { view, calendarRoomId } = store.get();
  const roomId = view === 'calendar' ? calendarRoomId : host().roomId;
  return !experience || usesRoom(experience, roomId) ? roomId : null;
}

/** From the New menu: at the cursor. */
export function bookExperience(workspace: Workspace, experience: ReservationExperience): void {
  const { store, set } = workspace;
  const { cursorDate, cursorTime, service } = store.get();
  const cursor = { date: cursorDate, time: cursorTime };
  const now = restaurantNow(service.timezone);
  // The cursor stays where staff left it, and nobody books a table for the night before.
  const { date, time } = nightOf(cursor, experience) < nightOf(now, experience) ? now : cursor;
  const initial = emptyDraft(date, time, roomFor(workspace, experience), experience);
  set({ dialog: null, form: { initial } });
}

/** From an empty slot of the timeline: the time is settled, so the form starts with the guest. */
export function bookSlot(workspace: Workspace, date: string, time: string): void {
  const experience = chosenExperience(workspace.store.get());
  const initial = emptyDraft(date, time, roomFor(workspace, experience), experience);
  workspace.moveCursor({ date, time });
  workspace.set({ form: { initial, initialStep: 'phone' } });
}

/** From a free cell of the calendar. */
export function bookCell(
  { store, set }: Workspace,
  cell: { date: string; time: string; tableId: string; roomId: string; experienceId?: string | null },
): void {
  const state = store.get();
  const experience = findExperience(state.service, cell.experienceId ?? null) ?? chosenExperience(state);
  const initial = { ...emptyDraft(cell.date, cell.time, cell.roomId, experience), table_id: cell.tableId };
  set({ form: { initial } });
}

/** And to its experience: staff who do not find the booking in the list would make it again. */
function goToNight(workspace: Workspace, booking: Booking) {
  const { service, experienceId, cursorTime, view, anchorDate } = workspace.store.get();
  const experience = findExperience(service, booking.experience_id);
  if (experience && !isListedWith(experienceId, service.experiences)(booking))
    chooseExperience(workspace, experience.id);
  const { date } = startOn(nightOf(booking, experience), cursorTime, experience);
  const week = { from: anchorDate, to: addDays(anchorDate, DAYS - 1) };
  // On the calendar it shows already, and the next table is chosen from where staff have moved to.
  if (view !== 'calendar' || !isInWindow(date, week)) workspace.goToDate(date);
}

/** A failure is left to the form, which shows it. */
export async function saveForm(workspace: Workspace, draft: BookingDraft): Promise<void> {
  const { form, service } = workspace.store.get();
  const edited = form?.booking;
  // Too few seats were accepted for that table only.
  const override = !!edited?.capacity_override && edited.table_id === draft.table_id;
  const booked = expectedAfresh(draft, edited, findExperience(service, draft.experience_id));
  const row = await saveBooking(workspace.restaurantId, booked, edited, override);
  workspace.showSaved(row, { detail: null, form: null });
  goToNight(workspace, row);
  announceBooking(row, !!edited);
}

export function walkInSaved(workspace: Workspace, booking: Booking): void {
  if (booking.status === 'seated') {
    workspace.bookings.patch([booking]);
    workspace.select(null);
    workspace.host().onWalkInArrived(booking);
  } else {
    workspace.showSaved(booking, { detail: 'drawer' });
    goToNight(workspace, booking);
  }
}
