import { useEffect, useState } from 'react';
import { watchRegisterState } from '@/app/session/data/registerState';
import { useAuth } from '@/app/session/view/useAuth';
import { dialPrefix } from '@/lib/phoneNumbers';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useBackPress } from '@/ui/screens/useBackPress';
import { useStableCallback } from '@/ui/useStableCallback';
import { announceStop, beginPayment, callOffPayment } from '../../data/begunPayments';
import { noteOpenCheckout } from '../../data/openCheckouts';
import { kickCashDrawers } from '../../data/paymentPrints';
import { giveUpCash } from '../../data/posPayments';
import type { BillProblem } from '../../model/billProblem';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { type ChargeScreenProps, namedBillOf } from './chargeScreenProps';
import { useAmountEntry } from './useAmountEntry';
import { useBillWatch } from './useBillWatch';
import { useChargeActions } from './useChargeActions';

export type PaymentMethod = 'Cash' | 'Card' | 'QR Pay' | 'Link Pay' | 'Pay later';

type Stage =
  /** "closing" is the methods moving out after Cancel, "leaving-cash" the cash step fading back to them. */
  | { name: 'methods' | 'closing' | 'card' | 'link' | 'cash' | 'leaving-cash' | 'tip' }
  | { name: 'confirmation'; payment: CheckoutPayment };

const METHODS: Stage = { name: 'methods' };

/** While the guest may be paying. */
const TAKING_MONEY: Stage['name'][] = ['card', 'cash', 'tip'];

const DAY_CLOSED =
  'The day has been closed at another register. Lock this one, open a new day, then open this order again. A draft is on Expedite, under Drafts.';

const MAY_BE_PAID =
  'This bill may have been paid already at another till, or is being paid there. Ask there before you take any money.';

export type Charge = ReturnType<typeof useCharge>;

function offeredMethods({ allowPaymentLinks = true, onPayLater }: ChargeScreenProps): PaymentMethod[] {
  const methods: PaymentMethod[] = ['Cash', 'Card'];
  if (allowPaymentLinks) methods.push('QR Pay', 'Link Pay');
  if (onPayLater) methods.push('Pay later');
  return methods;
}

/** Whether cash and cards would be refused, which staff must know before they take them. */
function useDayClosed({ restaurantId, visible }: ChargeScreenProps): boolean {
  useVisibleEffect(() => (visible ? watchRegisterState(restaurantId) : undefined), [visible, restaurantId]);
  return useAuth((state) => state.registerStatus === 'closed');
}

/** Where a charge stands, and everything that moves it on or back. */
export function useCharge(props: ChargeScreenProps) {
  const [stage, setStage] = useState<Stage>(METHODS);
  const [phone, setPhone] = useState('');
  const cash = useAmountEntry();
  const tip = useAmountEntry();
  const actions = useChargeActions(props, (payment) => setStage({ name: 'confirmation', payment }));
  // A payment's own answer says what became of the bill.
  const isPaying = actions.busy || actions.isUnanswered;
  const isCharging = stage.name !== 'closing' && stage.name !== 'confirmation' && !isPaying;
  const isShown = useScreenVisible() && props.visible;
  useEffect(() => (isShown ? noteOpenCheckout() : undefined), [isShown]);
  const bill = useBillWatch(props, isShown && isCharging, stop);
  const isDayClosed = useDayClosed(props);
  const namedBill = namedBillOf(props);
  // A card reader may be another app on this tablet, and leaving this one locks it.
  const isTakingMoney = isShown && TAKING_MONEY.includes(stage.name);
  const begin = useStableCallback(() => beginPayment(namedBill));
  useEffect(() => (isTakingMoney ? begin() : undefined), [isTakingMoney, begin]);
  const warning =
    (isDayClosed && stage.name !== 'link' && DAY_CLOSED) || (bill.mayBePaid && MAY_BE_PAID) || '';
  if (!props.visible && (stage.name === 'card' || stage.name === 'link')) setStage(METHODS);

  function stop(problem: BillProblem) {
    if (actions.isRunning.current) return;
    announceStop(namedBill, problem, isTakingMoney);
    setStage({ name: 'closing' });
  }

  function showWithoutError(name: 'methods' | 'card' | 'link') {
    actions.clearError();
    setStage({ name });
  }

  function end(tellOwner: () => void) {
    showWithoutError('methods');
    actions.forgetUnanswered();
    cash.reset();
    tip.reset();
    tellOwner();
  }

  function choose(method: PaymentMethod) {
    if (actions.isRunning.current) return;
    // The answer of an earlier try may never come, and until the bill is looked at nobody may be asked to pay again.
    actions.forgetUnanswered();
    switch (method) {
      case 'Cash':
        bill.check();
        setStage({ name: 'cash' });
        return kickCashDrawers(props.restaurantId);
      case 'Card':
        giveUpCash(namedBill.id);
        bill.check();
        return showWithoutError('card');
      case 'Link Pay':
        setPhone(props.tab.deliveryDetails?.phone.trim() || dialPrefix(props.restaurantCountryCode));
        return showWithoutError('link');
      case 'QR Pay':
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
        callOffPayment(namedBill);
        return showWithoutError('methods');
      case 'link':
        return showWithoutError('methods');
      case 'cash':
        callOffPayment(namedBill);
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
    isBillUnchecked: bill.isBillUnchecked,
    isDayClosed,
    error: actions.error || warning,
    stage,
    methods: offeredMethods(props),
    phone,
    setPhone,
    cash,
    tip,
    choose,
    back,
    collectCash: () => setStage({ name: 'tip' }),
    onCashStepGone: () => setStage(METHODS),
    onExited: () => end(props.onCancel),
  };
}
