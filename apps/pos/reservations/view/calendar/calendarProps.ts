import type { WeekSources } from '../../model/calendar/calendarWeek';
import type { TimeFormat } from '../../model/reservationTime';

export interface ReservationCalendarProps extends WeekSources {
  /** The first day opens there. */
  cursorTime: string;
  timeFormat: TimeFormat;
  /** No new bookings; cards still open. */
  disabled: boolean;
  /** The tapped cell stays marked until the booking form closes. */
  creationOpen: boolean;
  onOpen(bookingId: string): void;
  /** The day at the left edge has changed. */
  onVisibleDate(date: string): void;
  onCreate(date: string, time: string, tableId: string, roomId: string, experienceId: string): void;
}
