import { useState } from 'react';
import { whenOnline } from '@/app/backend/posConnection';
import { useTill } from '@/app/session/view/useTill';
import { internationalNumber } from '@/lib/phoneNumbers';
import { showNotices, withdrawNotices } from '@/ui/notices/showNotices';
import { useOwnNotices } from '@/ui/notices/useOwnNotices';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { findCaller } from '../../data/caller-id/callerReads';
import type { Call } from '../../model/caller';

const LOOKUP_FAILED = 'Customer lookup failed';
const OWN_NOTICES = [LOOKUP_FAILED];

/** Who is calling, as far as the restaurant knows. */
export function useCallerCustomer(call: Call) {
  const { restaurant } = useTill();
  const phone = internationalNumber(call.phone, restaurant.countryCode);
  const pretended = call.simulation?.customer;
  const [attempt, setAttempt] = useState(0);
  const retry = () => setAttempt((count) => count + 1);
  const lookUp = () => findCaller(restaurant.id, phone);

  const { value, failed, loading } = useBackgroundRead({
    question: phone && pretended === undefined ? [restaurant.id, phone, attempt] : null,
    // The card waits for the answer. But staff who retry may know of the connection before the till does.
    read: () => (attempt === 0 ? whenOnline(lookUp) : lookUp()),
    onAnswer: () => withdrawNotices(OWN_NOTICES),
    onFailure: () =>
      showNotices([
        {
          kind: 'error',
          title: LOOKUP_FAILED,
          message: 'Check your connection and retry.',
          actions: [{ label: 'Retry', onPress: retry }],
        },
      ]),
  });
  useOwnNotices(OWN_NOTICES);
  return { phone, customer: pretended ?? value ?? null, failed, loading, retry };
}
