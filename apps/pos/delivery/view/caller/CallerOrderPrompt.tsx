/*
 * Carries the first queued call from the staff's choice to a new tab or a booking. The prompt
 * reads the queue and hands a call with a selection to `ChosenCall`, which shows the tab form for
 * a pickup or delivery. For a reservation it reads the booking in the background, with the action
 * menu on screen until the form can open. Closing any of these views takes the call through
 * `closeCaller`.
 */
import { useState } from 'react';
import { useStore } from '@/lib/useStore';
import { announceBooking } from '@/reservations/data/announceBooking';
import { saveBooking } from '@/reservations/data/bookingWrites';
import type { BookingDraft } from '@/reservations/model/bookingDraft';
import { BookingForm } from '@/reservations/view/booking-form/BookingForm';
import { useTill } from '@/session/view/useTill';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { showFailure } from '@/ui/notices/showNotices';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { callerQueue, closeCaller } from '../../data/caller-id/callerQueue';
import { loadCallerBooking } from '../../data/caller-id/callerReads';
import type { CreateTab } from '../../data/new-tab/newTabForm';
import { type CallerRequest, type CallerSelection, callerDetails, displayNumber } from '../../model/caller';
import { CreateTabModal } from '../new-tab/CreateTabModal';
import { CallerHeader } from './CallerHeader';
import { useCallerOptions } from './useCallerOptions';

interface ChosenCallProps {
  call: CallerRequest;
  selection: CallerSelection;
  onCreate: CreateTab;
}

/**
 * The selection only seeds the local action. A later choice from the menu changes this state and
 * leaves the queue's selection as it was.
 */
function ChosenCall({ call, selection, onCreate }: ChosenCallProps) {
  const { restaurant, currency } = useTill();
  const [{ action, attempt }, setChoice] = useState({ action: selection.action, attempt: 0 });
  // `||` rather than `??`, so that an empty number in the selection also falls back to the one the
  // call came with.
  const phone = selection.phone || displayNumber(call.phone);
  const close = () => closeCaller(call.id);

  const guest = { guest_phone: phone, guest_name: selection.customer?.name ?? '' };
  // The question is null for a pickup or delivery, which need no booking. `attempt` is part of it,
  // so choosing the reservation again after a failure asks a new question, not the one that has
  // already failed.
  const booking = useBackgroundRead({
    question: action === 'reservation' ? [restaurant.id, attempt] : null,
    read: (signal) => loadCallerBooking(restaurant.id, guest, signal),
    onFailure: () => showFailure('Reservation unavailable', 'Please try again.'),
  });
  const options = useCallerOptions({
    onChoose: (chosen) => setChoice({ action: chosen, attempt: attempt + 1 }),
    onDismiss: close,
    isLoadingReservation: booking.loading,
  });

  async function book(draft: BookingDraft) {
    const saved = await saveBooking(restaurant.id, draft);
    // Saving takes time, and the call may have left the head of the queue meanwhile. The booking
    // is then saved, but it is not announced and no call is closed.
    if (callerQueue.get()[0]?.id !== call.id) return;
    announceBooking(saved);
    close();
  }

  if (action !== 'reservation') {
    return (
      <CreateTabModal
        restaurantId={restaurant.id}
        currency={currency}
        restaurantCountryCode={restaurant.countryCode ?? undefined}
        initialOrderType={action}
        initialPhone={phone}
        savedFulfillmentDetails={callerDetails(selection)}
        onCreate={onCreate}
        onClose={close}
      />
    );
  }
  // Without a value, whether the read is still running or has failed, control falls through to the
  // menu, where staff can choose again or dismiss the call.
  if (booking.value) {
    return <BookingForm {...booking.value} restaurantId={restaurant.id} onSave={book} onClose={close} />;
  }
  return (
    <PosModal visible onClose={close}>
      <PosActionMenuPanel
        header={<CallerHeader call={call} customer={selection.customer} />}
        options={options}
      />
      <SessionToastStack />
    </PosModal>
  );
}

/** Takes on the first waiting call once staff have chosen what it is: a pickup, a delivery or a booking. */
export function CallerOrderPrompt({ onCreate }: { onCreate: CreateTab }) {
  const call = useStore(callerQueue, ([first]) => first);
  // A first call without a selection belongs to `IncomingCallerCard`, which tests the same field
  // the other way round, so the two do not show one call together.
  if (!call?.selection) return null;
  // The key remounts the component for each call, so the action and attempt of one caller do not
  // carry over to the next.
  return <ChosenCall key={call.id} call={call} selection={call.selection} onCreate={onCreate} />;
}
