/*
 * Runs the booking form's two steps, the time and then the guest, over one shared form state. The
 * slot checks and the guest lookup read that state, and the steps need both the state and the
 * checks, which sets the order of the hooks. Depending on `offersNow`, the step is returned bare
 * or inside its own modal host.
 */
import { useEffect } from 'react';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { layout } from '@/ui/layout';
import type { Notice } from '@/ui/notices/notice';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { BELOW_PHONE_ENTRY, BookingFormHost } from './BookingFormHost';
import type { BookingFormProps } from './bookingFormProps';
import { GuestStep } from './GuestStep';
import { TimeStep } from './TimeStep';
import { useBookingSteps } from './useBookingSteps';
import { useFormState } from './useFormState';
import { useGuestLookup } from './useGuestLookup';
import { useSlotChecks } from './useSlotChecks';

const MESSAGE_TITLE = 'Check reservation';

/**
 * An empty message means no notice. The fixed id suits a form that has one message at a time.
 */
function noticesOf(message: string, onDismiss: () => void): Notice[] {
  const actions = [{ label: 'Dismiss', onPress: onDismiss }];
  return message ? [{ id: 1, kind: 'error', title: MESSAGE_TITLE, message, actions, onDismiss }] : [];
}

/** Creates or edits one booking: its date, its time and its guest. The caller saves the finished draft. */
export function BookingForm(props: BookingFormProps) {
  const { onSave, onSaving, onClose } = props;
  const form = useFormState(props);
  const checks = useSlotChecks(form, props);
  const lookup = useGuestLookup(form);
  const steps = useBookingSteps(form, checks, onSave);
  // Reported from an effect, because the caller may set its own state in response, which must not
  // happen while this renders.
  useEffect(() => onSaving?.(steps.saving), [onSaving, steps.saving]);
  // Otherwise the message is shown by the host's toasts below, and the empty text here avoids
  // showing it twice.
  useErrorToast(form.offersNow ? form.message : '', MESSAGE_TITLE);

  const { slotsOpacity } = steps;
  const isGuestStep = form.step === 'guest';
  // `slotsOpacity` belongs to the time step, so the guest step ignores it and stays opaque.
  const fading = useAnimatedStyle(() => ({ opacity: isGuestStep ? 1 : slotsOpacity.get() }));
  const step = isGuestStep ? (
    <GuestStep form={form} lookup={lookup} steps={steps} isChecking={checks.isCheckingChoice} />
  ) : (
    <TimeStep form={form} checks={checks} steps={steps} onCancel={onClose} />
  );

  // Without a host here, the caller has to provide the surrounding modal and the guard against
  // closing during a save.
  if (form.offersNow) return <Animated.View style={[layout.shrink, fading]}>{step}</Animated.View>;
  const notices = noticesOf(form.message, () => form.setMessage(''));
  // A message about the phone number must not cover it.
  const noticeTop = isGuestStep && !lookup.confirmed ? BELOW_PHONE_ENTRY : undefined;
  return (
    <BookingFormHost
      guest={isGuestStep}
      opacity={slotsOpacity}
      toasts={<PosToastStack notices={notices} topOffset={noticeTop} />}
      onClose={() => steps.saving || onClose()}
    >
      {step}
    </BookingFormHost>
  );
}
