import { useEffect, useRef, useState } from 'react';
import { useSharedValue, withTiming } from 'react-native-reanimated';
import { showNoticeAt } from '@/app/session/data/lastingNotices';
import { errorMessage } from '@/lib/errors';
import { createTimer } from '@/lib/timer';
import { FADE_OUT_MS } from '@/ui/modals/formLook';
import { useBusyAction } from '@/ui/useBusyAction';
import { walkInOptions } from '../../data/reservationService';
import { SHORTEST_STAY_MINUTES, wholeStayAt } from '../../model/availability/nowSeating';
import { nightOf, startOn } from '../../model/availability/serviceHours';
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
import { type Moment, restaurantNow, startMinute, withoutSeconds } from '../../model/reservationTime';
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
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      fade.cancel();
    };
  }, [fade]);

  function moveOnWith(chosen: BookingDraft, isNow: boolean) {
    choseNow.current = isNow;
    form.setDraft(chosen);
    form.setMessage('');
    if (fade.isPending()) return;
    slotsOpacity.set(withTiming(0, { duration: FADE_OUT_MS }));
    fade.start(FADE_OUT_MS, () => form.setStep('guest'));
  }

  function showSlots() {
    fade.cancel();
    slotsOpacity.set(1);
    form.setMessage('');
    form.setStep('slots');
  }

  function chooseDate(date: string) {
    form.setDraft(onNight(draft, date, experience));
    form.checkAgain();
    showSlots();
  }

  function placedAt(time: string): BookingDraft {
    const { booking, night, bookedNight } = form;
    // Staff who have tried another time and come back find the table and the stay that were booked.
    if (booking && night === bookedNight && time === withoutSeconds(booking.time)) {
      const { table_id, duration_minutes, short_seating } = booking;
      return { ...draft, table_id, duration_minutes, short_seating };
    }
    const keepsTable = !form.offersNow && time === draft.time;
    return keepsTable ? draft : withoutTable(draft, experience);
  }

  function chooseTime(time: string, isFree: boolean) {
    const { booking } = form;
    const newStatus = isFree ? newBookingStatus(experience) : 'waitlist';
    const status = booking?.status ?? newStatus;
    const chosen = { ...placedAt(time), ...startOn(form.night, time, experience), status };
    moveOnWith(expectedAfresh(chosen, booking, experience), false);
  }

  function chooseNow() {
    const table = checks.nowTable.value;
    if (table) moveOnWith(seatedNow(draft, checks.now, table, stay, experience), true);
    else form.checkAgain();
  }

  async function isTableStillFree() {
    const { signal } = new AbortController();
    const options = await walkInOptions(form.restaurantId, draft, experience, form.ownId, signal);
    return wholeStayAt(options, draft.table_id, draft.duration_minutes) !== undefined;
  }

  // While the guest's details were typed, another tablet may have given the table away, or "Now" become long ago.
  async function requireStillNow(now: Moment) {
    const isRecent = startMinute(now) - startMinute(draft) < SHORTEST_STAY_MINUTES;
    if (isRecent && (await isTableStillFree())) return;
    showSlots();
    form.checkAgain();
    throw new Error('That seating is no longer available. Check Now or choose an upcoming time.');
  }

  async function checkAndSave() {
    const problem = draftProblem(draft);
    if (problem) throw new Error(problem);
    form.setMessage('');
    const now = restaurantNow(form.timezone);
    if (choseNow.current) await requireStillNow(now);
    // A tablet that was left on overnight still shows yesterday's times.
    else if (form.night < nightOf(now, experience) && form.night !== form.bookedNight)
      throw new Error('This date has passed. Choose another one.');
    const { booking } = form;
    const isAsBooked =
      booking && startMinute(booking) === startMinute(draft) && draft.party_size <= booking.party_size;
    // The backend finds one for a new booking.
    const needsNoTable = booking ? draft.status === 'waitlist' : !draft.table_id;
    const tables = choseNow.current || isAsBooked || needsNoTable ? undefined : checks.tablesForChoice;
    const table_id = draft.table_id ?? booking?.table_id ?? null;
    const placed = tables ? atFreeTable({ ...draft, table_id }, tables) : draft;
    await onSave(form.walkIn ? tidiedWalkIn(placed) : placed);
  }

  const save = () =>
    run(checkAndSave, (error) => {
      const title = 'Could not save reservation';
      if (isShown.current) return form.report(error, `${title}.`);
      // A lock has taken the form away, and somebody else may have unlocked the till by now.
      const message = errorMessage(error, 'Please try again.');
      showNoticeAt(form.restaurantId, draft.guest_name, { kind: 'error', title, message }, false);
    });

  return { slotsOpacity, saving, showSlots, chooseDate, chooseTime, chooseNow, save };
}

export type BookingSteps = ReturnType<typeof useBookingSteps>;
