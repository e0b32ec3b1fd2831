import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { isInternationalNumber } from '@/lib/phoneNumbers';
import { CustomerPhoneInput } from '@/ui/inputs/CustomerPhoneInput';
import { type ActionMenuOption, PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';
import type { Charge } from './useCharge';

const ALERT_ORANGE = '#FF4D00';
const DIGITS_OF_A_WHOLE_NUMBER = 8;
const CARD_INSTRUCTIONS =
  'Complete the card payment on your external card reader. Korvel will log the transaction.';
const UNANSWERED = 'Do not charge the card again. Press Continue until its payment is recorded.';

interface QuestionProps {
  charge: Charge;
  title: string;
  amount?: string;
  message: string;
  action: Omit<ActionMenuOption, 'key'>;
}

function Question({ charge, title, amount, message, action }: QuestionProps) {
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
      <ErrorText message={charge.error} />
    </View>
  );
  const options = [
    { ...action, key: 'action' },
    { key: 'cancel', label: 'Cancel', color: ALERT_ORANGE, onPress: charge.back },
  ];
  return <PosActionMenuPanel header={header} options={options} busyKey={charge.busy ? 'action' : null} />;
}

/**
 * The app never talks to the card reader: it only records what staff say has happened. They key the total into the reader
 * while this lies over the screen that shows it.
 */
export function CardPaymentModal({ total, charge }: { total: string; charge: Charge }) {
  return (
    <PosModal visible onClose={charge.back}>
      <Question
        charge={charge}
        title="Card"
        amount={total}
        message={charge.isCardUnanswered ? UNANSWERED : CARD_INSTRUCTIONS}
        action={{ label: 'Continue', onPress: charge.payCard }}
      />
    </PosModal>
  );
}

export function SendPaymentLinkModal({ charge }: { charge: Charge }) {
  const { phone } = charge;
  const [confirming, setConfirming] = useState(phone.replace(/\D/g, '').length >= DIGITS_OF_A_WHOLE_NUMBER);
  const disabled = !isInternationalNumber(phone);

  function confirm() {
    Keyboard.dismiss();
    setConfirming(true);
  }

  return (
    <PosModal visible onClose={charge.back}>
      {confirming ? (
        <Question
          charge={charge}
          title="Send payment link"
          message={`Send payment link to ${phone}?`}
          action={{ label: 'Send payment link', disabled, onPress: () => charge.startLink('sms', phone) }}
        />
      ) : (
        <PosModalPanel style={styles.phonePanel}>
          <CustomerPhoneInput
            phone={phone}
            onChange={charge.setPhone}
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
