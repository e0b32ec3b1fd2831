/*
 * Holds the two modals that ask staff before a payment goes further: one to confirm a card
 * payment, one to send a payment link. Both put their question through the same Question panel,
 * which offers an action and Cancel. The link modal may first ask for the phone number, then moves
 * on to the question. Whether a request is running, and what went wrong, comes from the owner.
 */
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { isInternationalNumber } from '@/lib/phoneNumbers';
import { CustomerPhoneInput } from '@/ui/inputs/CustomerPhoneInput';
import { type ActionMenuOption, PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';

const ALERT_ORANGE = '#FF4D00';
/**
 * Fewer digits than this count as a prefix or a number half typed: '+44' has 2, so the number is
 * asked for.
 */
const DIGITS_OF_A_WHOLE_NUMBER = 8;
const CARD_INSTRUCTIONS =
  'Complete the card payment on your external card reader. Korvel will log the transaction.';
/**
 * Takes the place of the usual instructions when the last try got no answer. Continue then tries
 * to record the same payment again, whereas a second charge on the reader would take the money
 * twice.
 */
const UNANSWERED = 'Do not charge the card again. Press Continue until its payment is recorded.';

interface ModalProps {
  busy: boolean;
  error: string;
  onClose(): void;
}

interface QuestionProps extends ModalProps {
  title: string;
  amount?: string;
  message: string;
  action: Omit<ActionMenuOption, 'key'>;
}

/**
 * An absent or empty amount draws nothing, as `!!` turns it into false. The error stands within
 * the header, so a failed try leaves the question open with its reason in view.
 */
function Question({ busy, error, onClose, title, amount, message, action }: QuestionProps) {
  const header = (
    <View style={styles.question}>
      <Text role="heading" size={18} weight="medium" align="center">
        {title}
      </Text>
      {!!amount && (
        <Text size={36} weight="medium" align="center">
          {amount}
        </Text>
      )}
      <Text color="secondaryText" lineHeight={21} align="center">
        {message}
      </Text>
      <ErrorText message={error} />
    </View>
  );
  // `key` is set after the spread and is what busyKey names below, so the busy state lands on the
  // action and not on Cancel.
  const options = [
    { ...action, key: 'action' },
    { key: 'cancel', label: 'Cancel', color: ALERT_ORANGE, onPress: onClose },
  ];
  return <PosActionMenuPanel header={header} options={options} busyKey={busy ? 'action' : null} />;
}

interface CardPaymentModalProps extends ModalProps {
  total: string;
  /** The last try may have been recorded all the same. */
  isUnanswered: boolean;
  onPay(): void;
}

/**
 * The app never talks to the card reader: it only records what staff say has happened. They key the total into the reader
 * while this lies over the screen that shows it.
 */
export function CardPaymentModal({ total, isUnanswered, onPay, ...modal }: CardPaymentModalProps) {
  // Closing the modal and pressing Cancel both end in the same onClose.
  return (
    <PosModal visible onClose={modal.onClose}>
      <Question
        {...modal}
        title="Card"
        amount={total}
        message={isUnanswered ? UNANSWERED : CARD_INSTRUCTIONS}
        action={{ label: 'Continue', onPress: onPay }}
      />
    </PosModal>
  );
}

interface SendPaymentLinkModalProps extends ModalProps {
  phone: string;
  onPhoneChange(phone: string): void;
  onSend(): void;
}

export function SendPaymentLinkModal({ phone, onPhoneChange, onSend, ...modal }: SendPaymentLinkModalProps) {
  // Read only when the modal opens. Worked out on each render instead, it would swap the input for
  // the question as soon as the eighth digit was typed. Nothing here sets it back to false, so the
  // way out of the question is to close.
  const [confirming, setConfirming] = useState(phone.replace(/\D/g, '').length >= DIGITS_OF_A_WHOLE_NUMBER);
  // Checked on every render and stricter than the digit count: a stored number that is long enough
  // but not international opens the question with sending disabled.
  const disabled = !isInternationalNumber(phone);

  function confirm() {
    // The input is about to be replaced by the question, which has no use for the keyboard.
    Keyboard.dismiss();
    setConfirming(true);
  }

  return (
    <PosModal visible onClose={modal.onClose}>
      {confirming ? (
        <Question
          {...modal}
          title="Send payment link"
          message={`Send payment link to ${phone}?`}
          action={{ label: 'Send payment link', disabled, onPress: onSend }}
        />
      ) : (
        <PosModalPanel style={styles.phonePanel}>
          <CustomerPhoneInput
            phone={phone}
            onChange={onPhoneChange}
            onContinue={confirm}
            disabled={disabled}
          />
        </PosModalPanel>
      )}
    </PosModal>
  );
}

const styles = StyleSheet.create({
  question: { gap: 10, padding: 24 },
  // At the top, clear of the keyboard.
  phonePanel: { width: 560, maxWidth: '100%', marginTop: 40, marginBottom: 'auto' },
});
