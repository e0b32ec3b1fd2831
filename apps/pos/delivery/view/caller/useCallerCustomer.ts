/*
 * Resolves a call to an international phone number and a customer, using the simulated customer if
 * the call carries one and a background lookup otherwise.
 */
import { useState } from 'react';
import { internationalNumber } from '@/lib/phoneNumbers';
import { useTill } from '@/session/view/useTill';
import { showNotices } from '@/ui/notices/showNotices';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { findCaller } from '../../data/caller-id/callerReads';
import type { Call } from '../../model/caller';

/** Who is calling, as far as the restaurant knows. */
export function useCallerCustomer(call: Call) {
  const { restaurant } = useTill();
  const phone = internationalNumber(call.phone, restaurant.countryCode);
  // Undefined means that nothing is simulated. A simulated null is an answer in itself, an unknown
  // caller, and so it also prevents the lookup.
  const pretended = call.simulation?.customer;
  const [attempt, setAttempt] = useState(0);
  const retry = () => setAttempt((count) => count + 1);

  const { value, failed, loading } = useBackgroundRead({
    question: phone && pretended === undefined ? [restaurant.id, phone, attempt] : null,
    read: () => findCaller(restaurant.id, phone),
    onFailure: () =>
      showNotices([
        {
          kind: 'error',
          title: 'Customer lookup failed',
          message: 'Check your connection and retry.',
          actions: [{ label: 'Retry', onPress: retry }],
        },
      ]),
  });
  // Undefined stands for a failed lookup and null for no customer. It is null during the lookup
  // too, so read it together with `loading`.
  const customer = failed ? undefined : (pretended ?? value ?? null);
  return { phone, customer, failed, loading, retry };
}
