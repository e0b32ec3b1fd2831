/*
 * Runs the phone entry of the booking form: it gives a new booking's number its calling code,
 * looks up a confirmed number and brings the result into the shared draft. Confirming works as a
 * toggle, so on a confirmed number it only opens the entry again. A number that matches no guest
 * is confirmed too, while an invalid number or a failed request leaves the entry open with a
 * message.
 */
import { useEffect, useState } from 'react';
import { Keyboard } from 'react-native';
import { createLatestRequest } from '@/lib/latestRequest';
import { internationalNumber } from '@/lib/phoneNumbers';
import { loadCountryCode } from '@/session/data/restaurantCountry';
import { useAuth } from '@/session/view/useAuth';
import { useBusyAction } from '@/ui/useBusyAction';
import { findGuests } from '../../data/reservationService';
import { forGuest, withCallingCode } from '../../model/bookingEntry';
import type { GuestMatch } from '../../model/guestMatch';
import type { FormState } from './useFormState';

function useCallingCode({ restaurantId, isEditing, walkIn, setDraft }: FormState) {
  const knownCountry = useAuth(({ selectedRestaurant }) =>
    selectedRestaurant?.id === restaurantId ? selectedRestaurant.countryCode : null,
  );
  const isWanted = !isEditing && !walkIn;
  useEffect(() => {
    if (!isWanted) return;
    const startWith = (country?: string | null) => setDraft((draft) => withCallingCode(draft, country));
    // The country at hand is applied at once and the loaded one when it arrives. The updater form
    // lets that late answer work on what has been typed meanwhile, not on an older draft.
    startWith(knownCountry);
    // Without an answer, staff type the code themselves.
    loadCountryCode(restaurantId).then(startWith, () => {});
  }, [isWanted, restaurantId, knownCountry, setDraft]);
}

/** The phone entry: confirming a number fills in what is known of its guest. */
export function useGuestLookup(form: FormState) {
  // An edited booking starts out confirmed, so its details show without a lookup.
  const [confirmed, setConfirmed] = useState(form.isEditing);
  const [found, setFound] = useState<GuestMatch>();
  const [lookups] = useState(createLatestRequest);
  const { busy, run } = useBusyAction();
  useCallingCode(form);
  useEffect(() => lookups.cancel, [lookups]);

  async function lookUp(phone: string) {
    const matches = await findGuests(form.restaurantId, phone, lookups.begin());
    // The search may return several guests. Only one with exactly this number counts, and
    // otherwise guest is undefined.
    const guest = matches.find(({ phone_e164 }) => phone_e164 === phone);
    // Until another number is typed, it is still the same guest.
    form.setDraft((draft) => forGuest(draft, phone, guest, draft.customer_id ? undefined : found));
    setFound(guest);
    setConfirmed(true);
    Keyboard.dismiss();
  }

  function confirmPhone() {
    form.setMessage('');
    if (confirmed) return setConfirmed(false);
    const phone = internationalNumber(form.draft.guest_phone);
    if (!phone) return form.setMessage('Enter a valid phone number including its country code.');
    void run(
      () => lookUp(phone),
      () => form.setMessage('Could not look up this guest. Please try again.'),
    );
  }

  return { confirmed, busy, confirmPhone };
}

export type GuestLookup = ReturnType<typeof useGuestLookup>;
