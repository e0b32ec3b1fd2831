import { useHandOff } from '@/app/session/view/useHandOff';
import { paymentToResume } from '../data/links/pendingLinks';
import { unpaidOrderToCollect } from '../data/unpaidHandOff';
import { UnpaidCheckout } from './UnpaidCheckout';

function close() {
  if (paymentToResume.get()?.tab.deferredOrderId) paymentToResume.clear();
  unpaidOrderToCollect.clear();
}

/** The checkout of a kitchen order whose link was given up, or else of the one that a screen has asked for. */
export function ResumeUnpaidCheckout() {
  const resumed = useHandOff(paymentToResume);
  const request = useHandOff(unpaidOrderToCollect);
  if (resumed?.tab.deferredOrderId) {
    return <UnpaidCheckout orderId={resumed.tab.deferredOrderId} resumePayment={resumed} onClose={close} />;
  }
  return request && <UnpaidCheckout orderId={request.orderId} feed={request.feed} onClose={close} />;
}
