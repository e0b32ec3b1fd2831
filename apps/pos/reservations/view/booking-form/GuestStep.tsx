/*
 * Draws the contact step: the phone entry and, once the number is confirmed or at once for a
 * walk-in, the other details, the way back to the times and the save button. Values are read from
 * the form's shared draft and edits go back through form.change, while moving and saving go
 * through steps. During a save the text fields turn read-only and the party size ignores its
 * buttons, so that what is on screen stays what is being saved.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { FadeOut } from 'react-native-reanimated';
import { guestsLabel } from '@/floor/model/tables/tableLabels';
import { DragScrollView } from '@/platform/scrolling';
import { PanelSubmitButton } from '@/ui/buttons/PanelSubmitButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { CustomerPhoneInput } from '@/ui/inputs/CustomerPhoneInput';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { FADE_OUT_MS, SIDE_PADDING, useFadeIn, useFormStyles } from '@/ui/modals/formLook';
import { useShortWindow } from '@/ui/useShortWindow';
import { GuestFields } from './GuestFields';
import { GuestsRow } from './GuestsRow';
import type { BookingSteps } from './useBookingSteps';
import type { FormState } from './useFormState';
import type { GuestLookup } from './useGuestLookup';

const DETAILS_DELAY_MS = 100;
const fadingOut = FadeOut.duration(FADE_OUT_MS);

interface DetailsProps {
  form: FormState;
  steps: BookingSteps;
  isChecking: boolean;
}

/**
 * Disabled during a save, since showSlots would change the step while the draft is still on its
 * way.
 */
function ChangeRow({ form: { draft, offersNow }, steps }: DetailsProps) {
  // A form that offers "Now" has no date wheel, so its line begins with the time alone, as in
  // "19:30". Other forms put the date in front.
  const when = offersNow ? draft.time : `${draft.date} · ${draft.time}`;
  return (
    <Touchable
      aria-label={offersNow ? 'Change time or party size' : 'Change reservation date or time'}
      disabled={steps.saving}
      onPress={steps.showSlots}
      style={[layout.centered, styles.change]}
    >
      <Label muted>{`${when} · ${guestsLabel(draft.party_size)} · Change`}</Label>
    </Touchable>
  );
}

/**
 * The status is "waitlist" once a taken time was chosen for a new booking, or when the booking
 * being edited already has that status.
 */
function SaveButton({ form, steps, isChecking }: DetailsProps) {
  const label = form.draft.status === 'waitlist' ? 'Add to waitlist' : 'Save reservation';
  return <PanelSubmitButton label={label} onPress={steps.save} busy={steps.saving} waiting={isChecking} />;
}

function Details(props: DetailsProps) {
  const { form, steps } = props;
  const { divided } = useFormStyles();
  // A seated party gets no way back to the times. The button then stands alone in the footer and
  // needs padding of its own above it.
  const isSeated = form.draft.status === 'seated';
  // A small tablet has just enough room for the step as it is.
  const asksForGuests = !useShortWindow() && form.startsWithGuest;
  return (
    <Animated.View style={useFadeIn(DETAILS_DELAY_MS)}>
      {asksForGuests && (
        <View style={divided}>
          <GuestsRow
            partySize={form.draft.party_size}
            experience={form.experience}
            onChange={(party_size) => steps.saving || form.change({ party_size })}
          />
        </View>
      )}
      <GuestFields draft={form.draft} readOnly={steps.saving} onChange={form.change} />
      {/* It comes up where a time was pressed. */}
      <View style={[divided, styles.footer, isSeated && styles.buttonOnly]}>
        {!isSeated && <ChangeRow {...props} />}
        <SaveButton {...props} />
      </View>
    </Animated.View>
  );
}

/** The phone number, and once it is confirmed the rest of the guest's details. */
export function GuestStep({ lookup, ...props }: DetailsProps & { lookup: GuestLookup }) {
  const { form, steps } = props;
  // An empty number is shown as "+", where the country code begins. Each change of the number also
  // clears customer_id, because the customer found belongs to the number before it. Without that,
  // the new number would be saved under the old customer.
  return (
    <Animated.View style={[layout.shrink, useFadeIn()]}>
      <DragScrollView keyboardShouldPersistTaps="handled">
        <CustomerPhoneInput
          phone={form.draft.guest_phone || '+'}
          onChange={(guest_phone) => form.change({ guest_phone, customer_id: null })}
          onContinue={lookup.confirmPhone}
          confirmed={lookup.confirmed}
          busy={lookup.busy || steps.saving}
          autoFocus={!form.walkIn}
          actionLabel={lookup.confirmed ? 'Change phone number' : 'Look up customer'}
        />
        {(lookup.confirmed || form.walkIn) && (
          <Animated.View exiting={fadingOut}>
            <Details {...props} />
          </Animated.View>
        )}
      </DragScrollView>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  footer: { paddingHorizontal: SIDE_PADDING, paddingBottom: SIDE_PADDING },
  buttonOnly: { paddingTop: SIDE_PADDING },
  change: { height: 52 },
});
