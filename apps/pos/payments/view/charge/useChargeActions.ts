import { useEffect, useRef, useState } from 'react';
import { isConnectionError } from '@/lib/posErrorMessages';
import { useBusyAction } from '@/ui/useBusyAction';
import { billsInDoubt } from '../../data/begunPayments';
import { startLinkPayment } from '../../data/links/pendingLinks';
import { announceLatePayment, announceStoppedCheckout, showPrintWarning } from '../../data/paymentNotices';
import { paymentProblem } from '../../data/paymentProblem';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { LinkDelivery, PendingLinkPayment } from '../../model/pendingLinkPayment';
import { type ChargeScreenProps, namedBillOf } from './chargeScreenProps';

async function linkPaymentOf(
  props: ChargeScreenProps,
  delivery: LinkDelivery,
  phone: string,
): Promise<PendingLinkPayment> {
  const { taxAmountMinor, discountAmountMinor, serviceChargeAmountMinor } = props;
  return {
    tab: props.tab,
    restaurantId: props.restaurantId,
    staffName: props.staffName,
    taxLabel: props.taxLabel,
    totalAmountMinor: props.totalAmountMinor,
    checkoutDraft: props.checkoutDraft,
    restaurantCountryCode: props.restaurantCountryCode,
    payableAmounts: { taxAmountMinor, discountAmountMinor, serviceChargeAmountMinor },
    delivery,
    phone,
    printSnapshot: await props.preparePaymentLinkSnapshot(),
  };
}

/** The four ways to end a charge. They share one guard and one error text, and none is ever retried by itself. */
export function useChargeActions(props: ChargeScreenProps, onPaid: (payment: CheckoutPayment) => void) {
  const { busy, run, isRunning } = useBusyAction();
  const bill = namedBillOf(props);
  const [error, setError] = useState('');
  const clearError = () => setError('');
  /** The last payment may have been recorded all the same. Sent again, it is answered and charges nothing more. */
  const [isUnanswered, setIsUnanswered] = useState(false);
  /** Leaving the app locks it, which takes this screen away while a payment may be under way. */
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  function report(problem: string, wentUnanswered: boolean) {
    if (isMounted.current) setError(problem);
    // Whatever goes unanswered is followed, and told of once it is known (`unsettledCheckouts.ts`). Until then staff read
    // of money that they may have taken already.
    else if (!wentUnanswered && !billsInDoubt().some(({ id }) => id === bill.id))
      announceStoppedCheckout(`${bill.name}: ${problem} Check whether it has been paid.`);
  }

  function confirm(payment: CheckoutPayment) {
    if (isMounted.current) return onPaid(payment);
    announceLatePayment(`${bill.name} is paid.`, '', bill.id);
    if (payment.printWarning) showPrintWarning(payment.printWarning);
  }

  const attempt = (fallback: string, action: () => Promise<unknown>, isPayment = false) =>
    run(
      () => {
        clearError();
        return action();
      },
      (failure) => {
        const wentUnanswered = isPayment && isConnectionError(failure);
        report(paymentProblem(failure, fallback), wentUnanswered);
        setIsUnanswered(wentUnanswered);
      },
    );
  const send = (fallback: string, action: () => Promise<unknown>) => attempt(fallback, action, true);

  return {
    busy,
    isRunning,
    error,
    clearError,
    isUnanswered,
    forgetUnanswered: () => setIsUnanswered(false),
    payCash: (cashReceivedMinor: number, tipMinor: number) =>
      send('The cash payment could not be completed.', () =>
        props.onCompleteCash(cashReceivedMinor, tipMinor).then(confirm),
      ),
    payCard: () =>
      send('The card payment could not be completed.', () => props.onCompleteCard().then(confirm)),
    payLater: () => send('The order could not be sent to the kitchen.', async () => props.onPayLater?.()),
    startLink: (delivery: LinkDelivery, phone: string) =>
      attempt('The payment link could not be saved.', async () => {
        await startLinkPayment(await linkPaymentOf(props, delivery, phone));
        props.onLinkPaymentStarted();
      }),
  };
}
