import { nightOf } from '../../model/availability/serviceHours';
import { type Booking, isSameBooking } from '../../model/booking';
import type { BookingDraft } from '../../model/bookingDraft';
import { PLACEHOLDER_POSITION } from '../../model/reservationCursor';
import { findExperience, type ReservationServiceInfo } from '../../model/serviceInfo';
import type { AssignmentOffer } from '../../model/workspace/tableChoice';

export type WorkspaceView = 'layout' | 'calendar';

export interface OpenForm {
  initial: BookingDraft;
  /** The booking being edited. */
  booking?: Booking;
  initialStep?: 'date' | 'phone';
}

export interface Confirmation {
  title: string;
  message: string;
  action(): Promise<unknown>;
}

export interface WorkspaceState {
  service: ReservationServiceInfo;
  /** The first day of the timeline and the calendar; the loaded bookings lie around it. Empty at first. */
  anchorDate: string;
  /** The cursor's time when the anchor date was set. */
  anchorTime: string;
  /** The night that was under way when the day on show was last looked after. */
  tonight: string;
  /** Rises whenever the calendar has to start afresh from the anchor date, and the timeline from the cursor. */
  calendarKey: number;
  /** The cursor as last committed: during a scrub it runs ahead of these. */
  cursorDate: string;
  cursorTime: string;
  experienceId: string;
  view: WorkspaceView;
  /** Empty for every room. */
  calendarRoomId: string;
  dialog: 'new' | 'date' | 'walk-in' | 'auto-assign' | null;
  form: OpenForm | null;

  /** As it was when selected; `followedBooking` has its current version. */
  selected: Booking | null;
  detail: 'menu' | 'drawer' | null;
  selectedTableId: string;
  /** The next tap on a table gives it to the selected booking. Ends when another is selected. */
  selectingTable: boolean;
  /** Belongs to the selected booking, and goes with the selection. */
  assignmentPrompt: AssignmentOffer | null;
  confirmation: Confirmation | null;
  /** Whose guest profile is open. */
  customerId: string | null;
  busy: boolean;
}

/** The next tap on a table only selects it. */
export const NO_TABLE_CHOICE = { selectingTable: false, assignmentPrompt: null } as const;

export const initialWorkspace: WorkspaceState = {
  service: { operatingHours: [], timeFormat: '24h', experiences: [], tables: [], timezone: 'UTC' },
  anchorDate: '',
  anchorTime: PLACEHOLDER_POSITION.time,
  tonight: '',
  calendarKey: 0,
  cursorDate: PLACEHOLDER_POSITION.date,
  cursorTime: PLACEHOLDER_POSITION.time,
  experienceId: '',
  view: 'layout',
  calendarRoomId: '',
  dialog: null,
  form: null,
  selected: null,
  detail: null,
  selectedTableId: '',
  ...NO_TABLE_CHOICE,
  confirmation: null,
  customerId: null,
  busy: false,
};

/** The selection as it stands among the rows, through edits and its sync. */
export function followedBooking(selected: Booking | null, rows: readonly Booking[]): Booking | null {
  return selected && (rows.find((row) => isSameBooking(selected, row)) ?? selected);
}

export const chosenExperience = ({ service, experienceId }: WorkspaceState) =>
  findExperience(service, experienceId);

/** The timeline's first day. In the small hours of a service, that is the evening on which it began. */
export const firstNight = (state: WorkspaceState): string =>
  state.anchorDate && nightOf({ date: state.anchorDate, time: state.anchorTime }, chosenExperience(state));

/** Whether staff are in the middle of something that the timeline must not move under. */
export const isEngaged = (state: WorkspaceState): boolean =>
  state.busy ||
  state.selectingTable ||
  !!(state.detail || state.form || state.dialog || state.confirmation || state.customerId);
