import { useEffect, useRef, useState } from 'react';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { isConnectionError } from '@/lib/posErrorMessages';
import { useBusyAction } from '@/ui/useBusyAction';
import { useStableCallback } from '@/ui/useStableCallback';
import { startLinkPayment } from '../../data/links/pendingLinks';
import {
  announceLatePayment,
  announceLostOrder,
  announceUnrecordedPayment,
  showPrintWarning,
} from '../../data/paymentNotices';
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
  /** The payment may have been recorded all the same. Sent again, it is answered and charges nothing more. */
  const [isCardUnanswered, setCardUnanswered] = useState(false);
  /** Why a payment was refused that the customer may have made. */
  const refusal = useRef('');
  /** Leaving the app locks it, which takes this screen away while a payment may be under way. */
  const hasLeft = useRef(false);
  const leave = useStableCallback(() => {
    hasLeft.current = true;
    const amount = formatMinorCurrency(props.totalAmountMinor, props.tab.currency);
    if (refusal.current) announceUnrecordedPayment(bill, amount, refusal.current);
  });
  useEffect(() => {
    hasLeft.current = false;
    return leave;
  }, [leave]);

  function attempt(fallback: string, action: () => Promise<unknown>, onFailure?: (error: unknown) => void) {
    function begin() {
      clearError();
      return action();
    }
    return run(begin, (failure) => {
      setError(paymentProblem(failure, fallback));
      onFailure?.(failure);
    });
  }

  function pay(byCard: boolean, complete: () => Promise<CheckoutPayment>) {
    const fallback = `The ${byCard ? 'card' : 'cash'} payment could not be completed.`;
    async function record() {
      const payment = await complete();
      refusal.current = '';
      if (!hasLeft.current) return onPaid(payment);
      announceLatePayment(`${bill.name} is paid.`, '', bill.ticketIds);
      if (payment.printWarning) showPrintWarning(payment.printWarning);
    }
    return attempt(fallback, record, (failure) => {
      const isUnanswered = isConnectionError(failure);
      setCardUnanswered(byCard && isUnanswered);
      // One that goes unanswered may be in the books, and is followed (`owedPrints.ts`).
      if (isUnanswered) refusal.current = '';
      // Of cash that is refused, staff who are still here know that they have not taken it.
      else if (byCard || hasLeft.current) refusal.current = paymentProblem(failure, fallback);
      if (hasLeft.current) leave();
    });
  }

  return {
    busy,
    isRunning,
    error,
    clearError,
    isCardUnanswered,
    payCash: (cashReceivedMinor: number, tipMinor: number) =>
      pay(false, () => props.onCompleteCash(cashReceivedMinor, tipMinor)),
    payCard: () => pay(true, props.onCompleteCard),
    payLater: () =>
      attempt(
        'The order could not be sent to the kitchen.',
        async () => props.onPayLater?.(),
        (failure) => {
          // One that goes unanswered is followed (`unsettledCheckouts.ts`).
          if (hasLeft.current && !isConnectionError(failure)) announceLostOrder(bill);
        },
      ),
    startLink: (delivery: LinkDelivery, phone: string) =>
      attempt('The payment link could not be saved.', async () => {
        await startLinkPayment(await linkPaymentOf(props, delivery, phone));
        props.onLinkPaymentStarted();
      }),
  };
}
