/*
 * Moves a charge through its stages: from the methods to card, link or cash, from cash on to the
 * tip, and to the confirmation once `useChargeActions` reports a payment. `choose` leads forward
 * and `back` leads out again, and both do nothing while an action is running. Leaving takes two
 * steps: `back` on the methods only sets "closing", and `onExited` then clears the amounts and
 * tells the owner.
 */
import { useEffect, useState } from 'react';
import { dialPrefix } from '@/lib/phoneNumbers';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useBackPress } from '@/ui/screens/useBackPress';
import { noteOpenCheckout } from '../../data/openCheckouts';
import { kickCashDrawers } from '../../data/paymentPrints';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useAmountEntry } from './useAmountEntry';
import { useChargeActions } from './useChargeActions';

export type PaymentMethod = 'Cash' | 'Card' | 'QR Pay' | 'Link Pay' | 'Pay later';

type Stage =
  /** "closing" is the methods moving out after Cancel, "leaving-cash" the cash step fading back to them. */
  | { name: 'methods' | 'closing' | 'card' | 'link' | 'cash' | 'leaving-cash' | 'tip' }
  | { name: 'confirmation'; payment: CheckoutPayment };

const METHODS: Stage = { name: 'methods' };

export type Charge = ReturnType<typeof useCharge>;

/**
 * Links are offered unless the owner turns them off, paying later only where there is a handler
 * for it. With neither prop given, the result is Cash, Card, QR Pay and Link Pay.
 */
function offeredMethods({ allowPaymentLinks = true, onPayLater }: ChargeScreenProps): PaymentMethod[] {
  const methods: PaymentMethod[] = ['Cash', 'Card'];
  if (allowPaymentLinks) methods.push('QR Pay', 'Link Pay');
  if (onPayLater) methods.push('Pay later');
  return methods;
}

/** Where a charge stands, and everything that moves it on or back. */
export function useCharge(props: ChargeScreenProps) {
  const [stage, setStage] = useState<Stage>(METHODS);
  const [phone, setPhone] = useState('');
  const cash = useAmountEntry();
  const tip = useAmountEntry();
  const actions = useChargeActions(props, (payment) => setStage({ name: 'confirmation', payment }));
  const isShown = useScreenVisible() && props.visible;
  // What `noteOpenCheckout` returns becomes the cleanup, so hiding and unmounting both release the
  // checkout.
  useEffect(() => (isShown ? noteOpenCheckout() : undefined), [isShown]);
  // Set while rendering, which ends by itself: the stage is "methods" on the next pass and the
  // condition is false. Cash, tip and confirmation outlast being hidden.
  if (!props.visible && (stage.name === 'card' || stage.name === 'link')) setStage(METHODS);

  function showWithoutError(name: 'methods' | 'card' | 'link') {
    actions.clearError();
    setStage({ name });
  }

  function end(tellOwner: () => void) {
    showWithoutError('methods');
    cash.reset();
    tip.reset();
    tellOwner();
  }

  function choose(method: PaymentMethod) {
    // Read from the ref at the moment of the tap, not from the last render.
    if (actions.isRunning.current) return;
    switch (method) {
      case 'Cash':
        setStage({ name: 'cash' });
        return kickCashDrawers(props.restaurantId);
      case 'Card':
        return showWithoutError('card');
      case 'Link Pay':
        // A missing or blank number falls through `||` to the dial prefix.
        setPhone(props.tab.deliveryDetails?.phone.trim() || dialPrefix(props.restaurantCountryCode));
        return showWithoutError('link');
      case 'QR Pay':
        // Has no stage of its own, so the methods stay up while the link is saved.
        return void actions.startLink('qr', phone);
      case 'Pay later':
        return void actions.payLater();
    }
  }

  /** The hardware button, and each stage's own Back, Cancel or Done. */
  function back() {
    if (actions.isRunning.current) return;
    switch (stage.name) {
      case 'card':
      case 'link':
        return showWithoutError('methods');
      case 'cash':
        return setStage({ name: 'leaving-cash' });
      case 'tip':
        return setStage({ name: 'cash' });
      case 'confirmation':
        return end(props.onFinished);
      case 'methods':
        return setStage({ name: 'closing' });
    }
  }
  useBackPress(back, props.visible);

  return {
    ...actions,
    stage,
    methods: offeredMethods(props),
    phone,
    setPhone,
    cash,
    tip,
    choose,
    back,
    // Records nothing yet; that is left to `payCash`.
    collectCash: () => setStage({ name: 'tip' }),
    onCashStepGone: () => setStage(METHODS),
    onExited: () => end(props.onCancel),
  };
}
