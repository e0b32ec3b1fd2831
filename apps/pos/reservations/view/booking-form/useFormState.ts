import { useState } from 'react';
import { errorMessage } from '@/lib/errors';
import { nightOf } from '../../model/availability/serviceHours';
import type { BookingDraft } from '../../model/bookingDraft';
import { isWalkIn, tidiedWalkIn, withoutTable } from '../../model/bookingEntry';
import { findExperience } from '../../model/serviceInfo';
import type { BookingFormProps } from './bookingFormProps';

/** The draft, the step and the message, which the parts of the form share. */
export function useFormState(props: BookingFormProps) {
  const { restaurantId, initial, booking, experiences, initialStep = 'date', savedBookingId } = props;
  const walkIn = isWalkIn(initial);
  const [draft, setDraft] = useState(walkIn ? tidiedWalkIn(initial) : initial);
  const [step, setStep] = useState<'date' | 'slots' | 'guest'>(
    initialStep === 'phone' ? 'guest' : initialStep,
  );
  const [message, setMessage] = useState('');
  const [attempt, setAttempt] = useState(0);

  const experience = findExperience({ experiences }, draft.experience_id);
  const offersNow = initialStep === 'slots';

  return {
    restaurantId,
    timezone: props.timezone,
    ownId: booking?.id ?? savedBookingId,
    booking,
    isEditing: booking !== undefined,
    /** Nobody may have given the party size yet, as from an empty slot of the timeline. */
    startsWithGuest: initialStep === 'phone' && !booking,
    walkIn,
    offersNow,
    experience,
    /** The usual stay. Choosing "Now", or a table that is soon booked, may shorten the draft's own. */
    stay: (offersNow ? (experience ?? initial) : withoutTable(draft, experience)).duration_minutes,
    /** The date on the wheel. A draft for the small hours is dated the day after. */
    night: nightOf(draft, experience),
    bookedNight: booking && nightOf(booking, experience),
    draft,
    setDraft,
    change: (fields: Partial<BookingDraft>) => setDraft((current) => ({ ...current, ...fields })),
    step,
    setStep,
    message,
    setMessage,
    report: (error: unknown, fallback?: string) => setMessage(errorMessage(error, fallback)),
    attempt,
    checkAgain: () => setAttempt((count) => count + 1),
  };
}

export type FormState = ReturnType<typeof useFormState>;
