/*
 * Draws the step in which the date, the party size and the time are chosen. Choices go out through
 * steps and form.change, and the results come back through checks, which hold both the times to
 * show and those that are free. The date wheel stays in place while the times appear beneath it in
 * the "slots" step. A form that offers "Now" has a row for that in place of the wheel.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { deviceDateText } from '@/lib/dateText';
import { DragScrollView } from '@/platform/scrolling';
import { Button, Label } from '@/ui/inputs/FormControls';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { SIDE_PADDING, useFormStyles } from '@/ui/modals/formLook';
import { useStableCallback } from '@/ui/useStableCallback';
import { DatePicker } from '@/ui/wheels/DatePicker';
import { dateOnWheels } from '@/ui/wheels/pickerDates';
import { GuestsRow } from './GuestsRow';
import { NowRow, SLOT_HEIGHT, TimeRow } from './SlotRows';
import type { BookingSteps } from './useBookingSteps';
import type { FormState } from './useFormState';
import type { SlotChecks } from './useSlotChecks';

const SLOT_GAP = 8;
/**
 * From the top of one row to the top of the next: 50 + 8 = 58. The list's styles must use the same
 * gap, or scrolling and the kept height drift. Ten rows take 10 × 58 - 8 = 572, as the last has no
 * gap after it.
 */
const SLOT_PITCH = SLOT_HEIGHT + SLOT_GAP;

interface StepProps {
  form: FormState;
  checks: SlotChecks;
  steps: BookingSteps;
}

function Times({ form, checks: { freeTimes, shownTimes }, steps }: StepProps) {
  // steps.chooseTime is a new function on each render. Passed on directly, it would defeat the
  // memo of the rows.
  const choose = useStableCallback(steps.chooseTime);
  if (freeTimes.loading) {
    return <LoadingIndicator accessibilityLabel="Loading times" style={styles.status} />;
  }
  if (freeTimes.failed) return <Button label="Retry availability" onPress={form.checkAgain} />;
  if (shownTimes.length === 0) {
    return (
      <Label muted align="center" style={styles.status}>
        No times offered on this date.
      </Label>
    );
  }
  return shownTimes.map((time) => {
    // The shown times are worked out from the experience and the free ones come from the check, so
    // a time that is missing from the answer counts as taken.
    const isFree = freeTimes.value?.includes(time) ?? false;
    return <TimeRow key={time} time={time} isFree={isFree} hasWaitlist={!form.isEditing} onChoose={choose} />;
  });
}

/** Opens at the draft's own time, which is the one on the timeline, or the one booked so far. */
function TimeList(props: StepProps) {
  const { form, checks, steps } = props;
  const { freeTimes, shownTimes } = checks;
  const list = useRef<ScrollView>(null);
  const goToDraft = useEffectEvent(() => {
    // Times are compared as text, which needs them zero-padded. With 18:00, 18:30 and 19:00 shown
    // and a draft at 18:45, the position is 2 and the list scrolls to 116. Neither the first row
    // nor a missing match (-1) needs scrolling.
    const position = shownTimes.findIndex((time) => time >= form.draft.time);
    if (position > 0) list.current?.scrollTo({ y: position * SLOT_PITCH, animated: false });
  });
  // Runs on mount only, so that a later change of date or party size does not move the list under
  // a finger.
  useEffect(() => goToDraft(), []);

  // While the times reload the list keeps its height, or the buttons above it would move, too.
  const keptHeight = freeTimes.loading && { minHeight: shownTimes.length * SLOT_PITCH - SLOT_GAP };
  return (
    <DragScrollView ref={list} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.list}>
      {form.offersNow && <NowRow checks={checks} stay={form.stay} onPress={steps.chooseNow} />}
      <View style={[styles.times, keptHeight]}>
        <Times {...props} />
      </View>
    </DragScrollView>
  );
}

/** The date wheel, and beneath it the party size and the times of the chosen date. */
export function TimeStep({ onCancel, ...props }: StepProps & { onCancel(): void }) {
  const { form, steps } = props;
  const { draft, experience, offersNow } = form;
  const { divided } = useFormStyles();
  // In the "date" step only onSelectDate leads here. Once the times are showing, each turn of the
  // wheel does too, and loads the times of the new date.
  const chooseDate = (date: Date) => steps.chooseDate(deviceDateText(date));
  return (
    <>
      {!offersNow && (
        <DatePicker
          value={dateOnWheels(form.night)}
          dateTitle={experience && `Select date for ${experience.name}`}
          onSelectDate={chooseDate}
          // The times beneath are taken for those of the date on the wheel.
          onTurn={form.step === 'slots' ? chooseDate : undefined}
          onCancel={onCancel}
        />
      )}
      {form.step === 'slots' && (
        <View style={[layout.shrink, offersNow ? styles.first : divided]}>
          <GuestsRow
            partySize={draft.party_size}
            experience={experience}
            onChange={(party_size) => form.change({ party_size })}
          />
          <TimeList {...props} />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  first: { paddingTop: 8 },
  list: { paddingHorizontal: SIDE_PADDING, paddingBottom: SIDE_PADDING, gap: SLOT_GAP },
  times: { gap: SLOT_GAP },
  status: { paddingVertical: 15 },
});
