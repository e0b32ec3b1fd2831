import type { Booking } from '../../model/booking';
import type { BookingDraft } from '../../model/bookingDraft';
import type { ReservationExperience } from '../../model/experience';

export interface BookingFormProps {
  restaurantId: string;
  /** Read once. A booking's time is given without its seconds. */
  initial: BookingDraft;
  /** The booking being edited. */
  booking?: Booking;
  experiences: readonly ReservationExperience[];
  /** A failure is shown in the form. After a success the caller closes it. */
  onSave(draft: BookingDraft): Promise<unknown>;
  /** Called as a save begins and ends, for a host that must not close the form meanwhile. */
  onSaving?(isSaving: boolean): void;
  onClose(): void;
  /**
   * "slots" is for a new walk-in, who is offered "Now" in place of the date wheel. The form is then drawn in its host's
   * panel, with its messages raised as the session's notices.
   */
  initialStep?: 'date' | 'slots' | 'phone';
  timezone: string;
  /** Leaves out the times that have passed today. */
  hidesPastTimes?: boolean;
  /** Called once, when a walk-in's first checks have answered. */
  onInitialReady?(): void;
  /** The table that a walk-in gets when it is free for the whole stay. */
  preferredTableId?: string | null;
  /** Or for a short one, since staff have chosen it. */
  isTableChosen?: boolean;
  /** The booking that an earlier, half-failed save made of this draft. Its table is not taken from it. */
  savedBookingId?: string;
}
