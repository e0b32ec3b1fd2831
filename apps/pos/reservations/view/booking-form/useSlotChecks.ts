/*
 * Keeps three answers current for the booking form: the free times, the tables for the chosen time
 * and the table for seating a party now. Each background read names in its question the values
 * that its answer depends on, or null when there is nothing to ask. The slots of the night are
 * worked out here from the experience, apart from those answers. While "Now" is on offer, the
 * draft's date is also kept on the current night.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { useTickingNow } from '@/ui/useTickingNow';
import { availability, availableTimes, walkInOptions } from '../../data/reservationService';
import { bestNowTable, SHORTEST_STAY_MINUTES, wholeStayAt } from '../../model/availability/nowSeating';
import { nightOf, slotsFor, slotsWithOwn, upcomingSlots } from '../../model/availability/serviceHours';
import { PLACEMENT_FIELDS } from '../../model/bookingDraft';
import { isCalendarDate, onNight } from '../../model/bookingEntry';
import { restaurantNow } from '../../model/reservationTime';
import type { BookingFormProps } from './bookingFormProps';
import type { FormState } from './useFormState';

const SETTLE_MS = 200;
const CLOCK_TICK_MS = 30_000;

/**
 * Fires at most once per mount, however often the condition turns false and true again. The chance
 * is used up even if no callback is given at that moment.
 */
function useOnceWhen(condition: boolean, callback?: () => void) {
  const hasFired = useRef(false);
  const fire = useEffectEvent(() => callback?.());
  useEffect(() => {
    if (!condition || hasFired.current) return;
    hasFired.current = true;
    fire();
  }, [condition]);
}

/** What the form keeps finding out while staff work: the free times, the chosen one's tables, and "Now". */
export function useSlotChecks(
  form: FormState,
  { timezone, hidesPastTimes, preferredTableId, isTableChosen, onInitialReady }: BookingFormProps,
) {
  const { restaurantId, ownId, booking, draft, setDraft, stay, experience, offersNow, attempt } = form;
  const isShown = useScreenVisible();
  const isChoosingNow = offersNow && form.step === 'slots';
  const instant = useTickingNow(CLOCK_TICK_MS, isChoosingNow);
  const now = restaurantNow(timezone, instant);
  // The draft's own duration may have been shortened by "Now" or by a table that is soon booked,
  // so the day's times are asked for with the usual stay.
  const forWholeStay = { ...draft, duration_minutes: stay };
  // The attempt changes nothing in the requests. It is listed so that checkAgain, which only
  // raises that counter, makes for a new question.
  const party = [restaurantId, ownId, draft.room_id, draft.experience_id, draft.party_size, stay, attempt];

  const freeTimes = useBackgroundRead({
    question: isCalendarDate(draft.date) ? [...party, form.night, offersNow ? now.time : null] : null,
    delayMs: SETTLE_MS,
    read: (signal) => availableTimes(restaurantId, forWholeStay, ownId, signal),
    onFailure: form.report,
  });

  // Unlike the other two reads, this one asks about the draft as it stands, with its own duration,
  // since its tables are used for the save.
  const chosenTime = useBackgroundRead({
    question: [restaurantId, form.isEditing ? ownId : null, ...PLACEMENT_FIELDS.map((field) => draft[field])],
    delayMs: SETTLE_MS,
    read: (signal) => availability(restaurantId, draft, ownId, signal),
    onAnswer: () => form.setMessage(''),
    onFailure: form.report,
  });

  const nowTable = useBackgroundRead({
    question: isChoosingNow && isShown ? [...party, instant, preferredTableId] : null,
    async read(signal) {
      const options = await walkInOptions(
        restaurantId,
        { ...forWholeStay, ...now },
        experience,
        ownId,
        signal,
      );
      // With a usual stay of 90 minutes, a merely preferred table that is free for 60 is passed
      // over for bestNowTable. One that staff chose is kept if it is free for the shortest stay.
      const neededStay = isTableChosen ? SHORTEST_STAY_MINUTES : stay;
      return wholeStayAt(options, preferredTableId, neededStay) ?? bestNowTable(options);
    },
    onFailure: (error) => form.report(error, 'Could not check availability now.'),
  });

  const tonight = nightOf(now, experience);
  // Runs again when the night changes while the form is open, so that a walk-in does not stay on
  // yesterday's date.
  useEffect(() => {
    if (isChoosingNow) setDraft((current) => onNight(current, tonight, experience));
  }, [isChoosingNow, tonight, experience, setDraft]);

  const isIdle = !freeTimes.loading && !chosenTime.loading && !nowTable.loading;
  useOnceWhen(offersNow && isShown && isIdle, onInitialReady);

  const isBookedNight = booking && form.night === form.bookedNight;
  // In December, a January whose year has not been turned as well would seem free all day.
  const hasSlots = experience && (isBookedNight || form.night >= tonight);
  const slots = hasSlots ? slotsFor({ ...experience, duration_minutes: stay }, form.night) : [];
  // On the night already booked, the booking's own time is put among the slots, so that it can be
  // shown even if the regular slots lack it.
  const offered = isBookedNight ? slotsWithOwn(slots, booking, experience) : slots;
  const isToCome = offersNow || (hidesPastTimes && form.night === tonight);
  // Times serve as React keys in the list, so duplicates must go. A Set drops them and keeps the
  // order.
  const shownTimes = [...new Set(isToCome ? upcomingSlots(offered, now, experience) : offered)];
  // isNowElsewhere is also true while no table is known, so it means something only beside a
  // nowTable value. NowRow reads it after that check.
  return {
    now,
    shownTimes,
    freeTimes,
    nowTable,
    isNowElsewhere: !!preferredTableId && nowTable.value?.id !== preferredTableId,
    tablesForChoice: chosenTime.value,
    isCheckingChoice: chosenTime.loading,
  };
}

export type SlotChecks = ReturnType<typeof useSlotChecks>;
