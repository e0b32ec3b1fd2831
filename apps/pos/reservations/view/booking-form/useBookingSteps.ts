/*
 * Turns each choice in the booking form into a change of the shared draft and of the step, and
 * runs the checks before a save. A date leads to the times, and a time or "Now" fades them out
 * before the guest step opens. Saving validates the draft, asks again about a "Now" seating,
 * settles the table and calls onSave. The choseNow ref ties the two ends together: the last choice
 * sets it and the save reads it.
 */
import { useEffect, useRef, useState } from 'react';
import { useSharedValue, withTiming } from 'react-native-reanimated';
import { createTimer } from '@/lib/timer';
import { FADE_OUT_MS } from '@/ui/modals/formLook';
import { useBusyAction } from '@/ui/useBusyAction';
import { walkInOptions } from '../../data/reservationService';
import { wholeStayAt } from '../../model/availability/nowSeating';
import { startOn } from '../../model/availability/serviceHours';
import type { BookingDraft } from '../../model/bookingDraft';
import {
  atFreeTable,
  draftProblem,
  expectedAfresh,
  onNight,
  seatedNow,
  tidiedWalkIn,
  withoutTable,
} from '../../model/bookingEntry';
import { newBookingStatus } from '../../model/experience';
import { startMinute } from '../../model/reservationTime';
import type { BookingFormProps } from './bookingFormProps';
import type { FormState } from './useFormState';
import type { SlotChecks } from './useSlotChecks';

/** The choices that move the form from its date to its time, to the guest, and on to the save. */
export function useBookingSteps(form: FormState, checks: SlotChecks, onSave: BookingFormProps['onSave']) {
  const { draft, experience, stay } = form;
  const slotsOpacity = useSharedValue(1);
  const [fade] = useState(createTimer);
  const choseNow = useRef(false);
  const { busy: saving, run } = useBusyAction();
  // Without this, a form closed during the fade would still have its step set afterwards.
  useEffect(() => fade.cancel, [fade]);

  function moveOnWith(choose: (draft: BookingDraft) => BookingDraft, isNow: boolean) {
    choseNow.current = isNow;
    form.setDraft(choose);
    form.setMessage('');
    // A second tap during the fade still replaces the draft above, but the first tap's timer goes
    // on to open the guest step.
    if (fade.isPending()) return;
    slotsOpacity.set(withTiming(0, { duration: FADE_OUT_MS }));
    fade.start(FADE_OUT_MS, () => form.setStep('guest'));
  }

  function showSlots() {
    // A fade still pending would move the form on to the guest step just after the times came
    // back. The opacity has to be reset as well, since a finished fade leaves it at 0.
    fade.cancel();
    slotsOpacity.set(1);
    form.setMessage('');
    form.setStep('slots');
  }

  function chooseDate(date: string) {
    form.setDraft((current) => onNight(current, date, experience));
    form.checkAgain();
    showSlots();
  }

  function chooseTime(time: string, isFree: boolean) {
    const { booking } = form;
    const newStatus = isFree ? newBookingStatus(experience) : 'waitlist';
    // An edited booking keeps its status whatever time is chosen. Only a new one can become
    // "waitlist" here.
    const status = booking?.status ?? newStatus;
    // Pressing the draft's own time again keeps its table. Where "Now" is on offer the table is
    // dropped even then, since it may have come with a shortened stay.
    const keepsTable = !form.offersNow && time === draft.time;
    moveOnWith((current) => {
      const placed = keepsTable ? current : withoutTable(current, experience);
      const chosen = { ...placed, ...startOn(form.night, time, experience), status };
      return expectedAfresh(chosen, booking, experience);
    }, false);
  }

  function chooseNow() {
    const table = checks.nowTable.value;
    if (table) moveOnWith((current) => seatedNow(current, checks.now, table, stay, experience), true);
    else form.checkAgain();
  }

  async function isTableStillFree() {
    const { signal } = new AbortController();
    const options = await walkInOptions(form.restaurantId, draft, experience, form.ownId, signal);
    // Asks for the draft's own table and duration, not the usual stay, because "Now" may have been
    // taken for a shorter one.
    return wholeStayAt(options, draft.table_id, draft.duration_minutes) !== undefined;
  }

  // While the guest's details were typed, another tablet may have given the table away.
  async function requireStillFree() {
    if (await isTableStillFree()) return;
    showSlots();
    form.checkAgain();
    throw new Error('That seating is no longer available. Check Now or choose an upcoming time.');
  }

  async function checkAndSave() {
    const problem = draftProblem(draft);
    if (problem) throw new Error(problem);
    form.setMessage('');
    if (choseNow.current) await requireStillFree();
    const { booking } = form;
    // With the same start, the same table and no more guests, the booking still fits where it is.
    // Going from 4 guests to 3 passes, but 4 to 5 has the tables looked at again.
    const isAsBooked =
      booking &&
      startMinute(booking) === startMinute(draft) &&
      draft.table_id === booking.table_id &&
      draft.party_size <= booking.party_size;
    // The backend finds one for a new booking.
    const needsNoTable = booking ? draft.status === 'waitlist' : !draft.table_id;
    // Undefined leaves the draft's table as it is, which also happens when the check of the chosen
    // time has no answer.
    const tables = choseNow.current || isAsBooked || needsNoTable ? undefined : checks.tablesForChoice;
    // A new time may have removed the draft's table, so the booked one is filled in before
    // atFreeTable looks at the free ones.
    const table_id = draft.table_id ?? booking?.table_id ?? null;
    const placed = tables ? atFreeTable({ ...draft, table_id }, tables) : draft;
    await onSave(form.walkIn ? tidiedWalkIn(placed) : placed);
  }

  const save = () => run(checkAndSave, (error) => form.report(error, 'Could not save reservation.'));

  return { slotsOpacity, saving, showSlots, chooseDate, chooseTime, chooseNow, save };
}

export type BookingSteps = ReturnType<typeof useBookingSteps>;
