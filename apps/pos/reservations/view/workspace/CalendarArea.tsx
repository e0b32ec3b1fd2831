/*
 * Connects the reservation calendar to the workspace: bookings and settings flow down from the
 * store, and opening a booking, moving to a date or tapping a free cell flows back as a workspace
 * action.
 */
import { useMemo } from 'react';
import type { RoomSummary } from '@/floor/model/floorRecords';
import { useStore } from '@/lib/useStore';
import { openBooking } from '../../data/workspace/bookingDetail';
import { bookCell } from '../../data/workspace/newBookings';
import type { Workspace } from '../../data/workspace/workspace';
import type { ReservationCalendarProps } from '../calendar/calendarProps';
import { ReservationCalendar } from '../calendar/ReservationCalendar';
import { useReservations } from '../useReservations';

type CalendarActions = Pick<ReservationCalendarProps, 'onOpen' | 'onVisibleDate' | 'onCreate'>;

const calendarActions = (workspace: Workspace): CalendarActions => ({
  onOpen: (id) => openBooking(workspace, id),
  onVisibleDate: (date) => workspace.moveCursor({ date }),
  onCreate: (date, time, tableId, roomId, experienceId) =>
    bookCell(workspace, { date, time, tableId, roomId, experienceId }),
});

export function CalendarArea({ workspace, rooms }: { workspace: Workspace; rooms: readonly RoomSummary[] }) {
  const state = useStore(workspace.store);
  const { rows } = useReservations(workspace.bookings);
  // Built once for each workspace, so the callbacks keep their identity while the store changes
  // around them.
  const actions = useMemo(() => calendarActions(workspace), [workspace]);
  // A new `calendarKey` remounts the calendar, which drops its own state and starts it again at
  // `anchorDate`. Dates that the calendar reports move the cursor instead, so browsing does not
  // feed back through this prop.
  return (
    <ReservationCalendar
      key={state.calendarKey}
      {...actions}
      rows={rows}
      rooms={rooms}
      tables={state.service.tables}
      experiences={state.service.experiences}
      timeFormat={state.service.timeFormat}
      date={state.anchorDate}
      cursorTime={state.cursorTime}
      roomFilter={state.calendarRoomId}
      experienceFilter={state.experienceId}
      disabled={state.busy}
      creationOpen={!!state.form}
    />
  );
}
