/*
 * Loads the service, makes a walk-in draft from it and shows the booking form in a modal. A
 * placeholder with a spinner, or a retry button after a failure, stands in until the form reports
 * that it is ready, and then the two cross-fade. The form tells the modal when it is saving, and a
 * finished save goes to `onSaved` before the modal closes.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { concealedProps } from '@/platform/concealed';
import { Button } from '@/ui/inputs/FormControls';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { PANEL_RESIZE } from '@/ui/modals/ResizingView';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { showFailure } from '@/ui/notices/showNotices';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { loadService } from '../data/reservationService';
import type { Booking } from '../model/booking';
import { walkInDraft } from '../model/bookingEntry';
import { BookingForm } from './booking-form/BookingForm';
import { BookingFormHost } from './booking-form/BookingFormHost';
import { useWalkInSave } from './useWalkInSave';

interface WalkInBookingModalProps {
  restaurantId: string;
  /** The room that the host shows. */
  roomId: string;
  /** The table that the party gets when it is free for the whole stay. */
  tableId?: string | null;
  /** Or for a short one, since staff have chosen it. */
  isTableChosen?: boolean;
  onClose(): void;
  /** Its status is "seated" when the party sits down at once. */
  onSaved(booking: Booking): void;
}

function useWalkInDraft({ restaurantId, roomId, tableId }: WalkInBookingModalProps) {
  const [attempt, setAttempt] = useState(0);
  // `attempt` is part of the question just so that a retry changes it and the read runs again.
  const { value, failed } = useBackgroundRead({
    question: [restaurantId, roomId, tableId, attempt],
    async read(signal) {
      const service = await loadService(restaurantId, signal);
      const { experiences, timezone } = service;
      return { initial: walkInDraft(service, roomId, tableId), experiences, timezone };
    },
    onFailure: (error) => showFailure('Walk-in unavailable', error),
  });
  return { drafted: value, failed, retry: () => setAttempt(attempt + 1) };
}

/** Takes guests who arrive without a booking: seats them now, or books them for later. */
export function WalkInBookingModal(props: WalkInBookingModalProps) {
  const { restaurantId, tableId, isTableChosen, onClose, onSaved } = props;
  const { drafted, failed, retry } = useWalkInDraft(props);
  const [isSaving, setSaving] = useState(false);
  // The caller hears of the booking first, while the modal is still open.
  const { save, savedBookingId } = useWalkInSave(restaurantId, (booking) => {
    onSaved(booking);
    onClose();
  });

  // The form stays hidden until its first checks have answered, so that it does not appear row by row.
  const [readyDraft, setReadyDraft] = useState<typeof drafted>();
  // Compares the draft itself instead of keeping a flag: a new draft hides the form again until
  // its own checks have answered. The first test is needed because both values start as undefined.
  const isReady = drafted !== undefined && drafted === readyDraft;
  const shown = useSharedValue(0);
  // Fades in, but drops to 0 at once when a new draft has to be checked.
  useEffect(() => shown.set(isReady ? withTiming(1, PANEL_RESIZE) : 0), [isReady, shown]);
  const appearing = useAnimatedStyle(() => ({ opacity: shown.get() }));
  // Mirrors the form's opacity, so that the two always add up to 1.
  const vanishing = useAnimatedStyle(() => ({ opacity: 1 - shown.get() }));

  // The form must be mounted while hidden, since it is the form that runs the checks and calls
  // `onInitialReady`. Until then it is out of the flow, and the placeholder alone gives the panel
  // its height. Closing is ignored during a save.
  return (
    <BookingFormHost toasts={<SessionToastStack />} onClose={() => isSaving || onClose()}>
      {drafted && (
        <View {...concealedProps(!isReady, isReady ? layout.shrink : styles.outOfFlow)}>
          <Animated.View style={[layout.shrink, appearing]}>
            <BookingForm
              {...drafted}
              restaurantId={restaurantId}
              initialStep="slots"
              preferredTableId={tableId}
              isTableChosen={isTableChosen}
              savedBookingId={savedBookingId}
              onInitialReady={() => setReadyDraft(drafted)}
              onSave={save}
              onSaving={setSaving}
              onClose={onClose}
            />
          </Animated.View>
        </View>
      )}
      <Animated.View
        aria-hidden={isReady}
        style={[layout.centered, styles.placeholder, isReady && layout.decoration, vanishing]}
      >
        {failed ? (
          <Button label="Retry" onPress={retry} />
        ) : (
          <LoadingIndicator accessibilityLabel="Loading walk-in reservation" />
        )}
      </Animated.View>
    </BookingFormHost>
  );
}

/**
 * The full width matters because an absolutely positioned view would otherwise shrink to its
 * content, and the form would be laid out differently once shown.
 */
const styles = StyleSheet.create({
  outOfFlow: { position: 'absolute', top: 0, width: '100%' },
  placeholder: { minHeight: 158 },
});
