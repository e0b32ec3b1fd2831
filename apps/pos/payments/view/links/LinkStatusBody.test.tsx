// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { createStore } from '@/lib/store';
import { renderUi } from '@/ui/testing/renderUi';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { LinkStatusBody } from './LinkStatusBody';

// The kitchen waits only in the first row: a payment ends the wait, and so does a deferred order
// id, even while unpaid.
it.each([
  { deferredOrderId: undefined, isPaid: false, isHeld: true },
  { deferredOrderId: undefined, isPaid: true, isHeld: false },
  { deferredOrderId: 'order', isPaid: false, isHeld: false },
])('says that the kitchen waits for the payment: %j', ({ deferredOrderId, isPaid, isHeld }) => {
  const tab = { id: '1', displayName: 'Pickup #1', fulfillmentType: 'pickup', deferredOrderId };
  const live = { sent: true, opened: false, paid: isPaid, connected: true };
  const progress = { delivery: 'sms', phone: '', live, sent: true, error: '', confirmationError: '' };
  // Holds only what rendering reads. The session's actions are missing, so no button may be
  // pressed here.
  const session = { payment: { tab }, state: createStore(progress) } as unknown as PendingPaymentSession;
  // `useSafeAreaInsets` throws without insets from above, so the test supplies zeros.
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <LinkStatusBody session={session} onMinimize={() => {}} />
    </SafeAreaInsetsContext>,
  );
  // `Number` turns the flag into a count: the sentence appears exactly once, or not at all.
  expect(screen.queryAllByText('The kitchen gets this order once it is paid.')).toHaveLength(Number(isHeld));
});
