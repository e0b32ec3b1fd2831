import { useEffect, useRef, useState } from 'react';
import { isConnectionError } from '@/lib/posErrorMessages';
import { posTabTitle } from '@/order/model/tabTitles';
import { useBusyAction } from '@/ui/useBusyAction';
import { startLinkPayment } from '../../data/links/pendingLinks';
import { announceLatePayment, announceStoppedCheckout, showPrintWarning } from '../../data/paymentPrints';
import { paymentProblem } from '../../data/paymentProblem';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { LinkDelivery, PendingLinkPayment } from '../../model/pendingLinkPayment';
import type { ChargeScreenProps } from './chargeScreenProps';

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

/** The four ways to end a charge. They share one guard and one error text. */
export function useChargeActions(props: ChargeScreenProps, onPaid: (payment: CheckoutPayment) => void) {
  const { busy, run, isRunning } = useBusyAction();
  const [error, setError] = useState('');
  const clearError = () => setError('');
  /** Sends a payment that got no answer once more. After its bill has been paid, that charges nothing. */
  const askAgain = useRef<() => Promise<void>>(undefined);
  /** Leaving the app locks it, which takes this screen away while a payment may be under way. */
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  function report(problem: string) {
    if (isMounted.current) setError(problem);
    else announceStoppedCheckout(`${posTabTitle(props.tab)}: ${problem} Check whether it has been paid.`);
  }

  function confirm(payment: CheckoutPayment) {
    if (isMounted.current) return onPaid(payment);
    announceLatePayment(`${posTabTitle(props.tab)} is paid.`, '');
    if (payment.printWarning) showPrintWarning(payment.printWarning);
  }

  const attempt = (fallback: string, action: () => Promise<unknown>, again?: () => Promise<void>) =>
    run(
      () => {
        clearError();
        askAgain.current = undefined;
        return action();
      },
      (failure) => {
        report(paymentProblem(failure, fallback));
        if (isConnectionError(failure)) askAgain.current = again;
      },
    );

  function pay(fallback: string, complete: () => Promise<CheckoutPayment>) {
    const action = () => complete().then(confirm);
    return attempt(fallback, action, () => attempt(fallback, action));
  }

  return {
    busy,
    isRunning,
    error,
    clearError,
    askAgain,
    payCash: (cashReceivedMinor: number, tipMinor: number) =>
      pay('The cash payment could not be completed.', () =>
        props.onCompleteCash(cashReceivedMinor, tipMinor),
      ),
    payCard: () => pay('The card payment could not be completed.', () => props.onCompleteCard()),
    payLater: () => attempt('The order could not be sent to the kitchen.', async () => props.onPayLater?.()),
    startLink: (delivery: LinkDelivery, phone: string) =>
      attempt('The payment link could not be saved.', async () => {
        await startLinkPayment(await linkPaymentOf(props, delivery, phone));
        props.onLinkPaymentStarted();
      }),
  };
}
