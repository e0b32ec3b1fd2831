/*
 * Puts the whole charge screen together from one charge object, whose stage decides what is seen.
 * The bill summary and the method panel stay mounted underneath, while the cash, tip and
 * confirmation steps are laid over them and the card and link questions open as modals. Every
 * child reports back through the charge's functions, which move the stage on. Closing plays the
 * exit animations first, and only their end calls onExited.
 */
import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { layout } from '@/ui/layout';
import { CheckoutLayer, InlineLayer } from '@/ui/modals/CheckoutLayer';
import { useTheme } from '@/ui/theme/useTheme';
import { PaymentConfirmationScreen } from '../confirmation/PaymentConfirmationScreen';
import { CashAmountStep, TipStep } from './CashSteps';
import { ChargeSummary, SUMMARY_WIDTH } from './ChargeSummary';
import { type Bill, type ChargeScreenProps, namedBillOf } from './chargeScreenProps';
import { MethodPanel } from './MethodPanel';
import { CardPaymentModal, SendPaymentLinkModal } from './PaymentMethodModals';
import { Staggered } from './Staggered';
import { StepLayer } from './StepLayer';
import { type Charge, useCharge } from './useCharge';

/**
 * Gives the step to lay over the method panel, or null for stages that have none, such as the
 * method choice, the two modals and closing.
 */
function currentStep(bill: Bill, charge: Charge) {
  const { stage, cash, tip, busy, error, back: onBack } = charge;
  const { totalAmountMinor } = bill;
  // Never negative while cash is still being counted in: 500 against a total of 850 gives 0, and
  // 1000 gives 150.
  const changeAmountMinor = Math.max(0, cash.amountMinor - totalAmountMinor);
  const step = { changeAmountMinor, currency: bill.tab.currency, error, onBack };
  // Replaces whatever tip was keyed in with the full change, and clears an error that belonged to
  // the earlier amount.
  function keepChange() {
    tip.setAmountMinor(changeAmountMinor);
    charge.clearError();
  }
  switch (stage.name) {
    case 'cash':
    // Still draws the cash step, because StepLayer needs something to show while it fades out.
    case 'leaving-cash':
      return (
        <CashAmountStep
          {...step}
          cashReceivedAmountMinor={cash.amountMinor}
          totalAmountMinor={totalAmountMinor}
          onKey={cash.pressKey}
          onCollect={charge.collectCash}
        />
      );
    case 'tip':
      return (
        <TipStep
          {...step}
          tipAmountMinor={tip.amountMinor}
          busy={busy}
          onKey={tip.pressKey}
          onKeepChange={keepChange}
          onDone={() => charge.payCash(cash.amountMinor, tip.amountMinor)}
        />
      );
    case 'confirmation':
      return (
        <PaymentConfirmationScreen payment={stage.payment} taxLabel={bill.taxLabel} onDone={charge.back} />
      );
    default:
      return null;
  }
}

function ChargeContent({ bill, charge }: { bill: ChargeScreenProps; charge: Charge }) {
  const backgroundColor = useTheme().colors.background;
  const { name } = charge.stage;
  const exiting = name === 'closing';
  // While closing, the panel counts as uncovered, since it is then the part seen moving out.
  // During 'leaving-cash' it is still covered, so a tap can't reach a method through the fading
  // step.
  const isCovered = name !== 'methods' && !exiting;
  const step = currentStep(bill, charge);
  const total = formatMinorCurrency(bill.totalAmountMinor, bill.tab.currency);
  const modal = { busy: charge.busy, error: charge.error, onClose: charge.back };
  // The outer Staggered only fades, as its distance is 0. With index 0 it is among the last to
  // leave, so its onExited comes when the rest has moved out.
  return (
    <Staggered
      index={0}
      distance={0}
      exiting={exiting}
      onExited={charge.onExited}
      style={[layout.fill, { backgroundColor }]}
    >
      <View aria-hidden={isCovered} style={[styles.columns, isCovered && styles.untouchable]}>
        <Staggered index={0} distance={SUMMARY_WIDTH} exiting={exiting}>
          <ChargeSummary title={namedBillOf(bill).name} bill={bill} />
        </Staggered>
        <MethodPanel restaurantId={bill.restaurantId} total={total} charge={charge} />
      </View>
      {step && (
        <StepLayer leaving={name === 'leaving-cash'} onGone={charge.onCashStepGone}>
          {step}
        </StepLayer>
      )}
      {name === 'card' && (
        <CardPaymentModal
          {...modal}
          total={total}
          isUnanswered={charge.isCardUnanswered}
          onPay={charge.payCard}
        />
      )}
      {name === 'link' && (
        <SendPaymentLinkModal
          {...modal}
          phone={charge.phone}
          onPhoneChange={charge.setPhone}
          onSend={() => charge.startLink('sms', charge.phone)}
        />
      )}
    </Staggered>
  );
}

/** Takes a bill to its payment. It completes nothing by itself: its owner does the backend's work. */
export function ChargeScreen(props: ChargeScreenProps) {
  const { visible, inline = false } = props;
  // The hook runs before either return and whether or not the screen is visible, so the charge's
  // state belongs to this component and not to the layer that shows it.
  const content = <ChargeContent bill={props} charge={useCharge(props)} />;
  if (!inline) return <CheckoutLayer visible={visible}>{content}</CheckoutLayer>;
  return visible && <InlineLayer>{content}</InlineLayer>;
}

/**
 * A covered panel stays drawn behind a step or modal, but takes no touches.
 */
const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row' },
  untouchable: { pointerEvents: 'none' },
});
