import { useLayoutEffect, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { paymentToResume } from '../data/links/pendingLinks';
import { unpaidOrderToCollect } from '../data/unpaidHandOff';
import type { PendingLinkPayment } from '../model/pendingLinkPayment';
import { UnpaidCheckout } from './UnpaidCheckout';

/** The checkout of a kitchen order whose link was given up, or else of the one that a screen has asked for. */
export function ResumeUnpaidCheckout() {
  const handedBack = useStore(paymentToResume);
  const request = useStore(unpaidOrderToCollect);
  const [resumed, setResumed] = useState<PendingLinkPayment | null>(null);

  // Taken at once: a hand-off outlives a lock, after which this one would offer an order that has been paid.
  useLayoutEffect(() => {
    if (!handedBack?.tab.deferredOrderId) return;
    setResumed(handedBack);
    paymentToResume.clear();
  }, [handedBack]);

  // A lock takes this away. By the time staff are back, the payment that they had sent may be made. So does the end of the
  // session, but then there is no location left whose request could be cleared.
  useLayoutEffect(() => {
    unpaidOrderToCollect.clear();
    return unpaidOrderToCollect.clear;
  }, []);

  function close() {
    setResumed(null);
    unpaidOrderToCollect.clear();
  }

  if (resumed?.tab.deferredOrderId) {
    return <UnpaidCheckout orderId={resumed.tab.deferredOrderId} resumePayment={resumed} onClose={close} />;
  }
  return request && <UnpaidCheckout orderId={request.orderId} feed={request.feed} onClose={close} />;
}
