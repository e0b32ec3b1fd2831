import { type Moment, startMinute } from './reservationTime';

/** The moment that the workspace looks at. */
export interface CursorPosition extends Moment {
  minute: number;
}

/** Held on the UI thread, so that scrubbing moves the floor's badges and the clocks without a render. */
export interface ReservationCursor {
  get(): CursorPosition;
  set(position: CursorPosition): void;
}

/** Stands until the restaurant's time zone is known. */
export const PLACEHOLDER_POSITION: CursorPosition = { date: '', time: '18:00', minute: 0 };

export const positionAt = ({ date, time }: Moment): CursorPosition => ({
  date,
  time,
  minute: date ? startMinute({ date, time }) : 0,
});
