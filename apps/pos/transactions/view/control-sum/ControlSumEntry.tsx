import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Easing } from 'react-native-reanimated';
import { EMPTY_AMOUNT, entryValue, typeKey } from '@/lib/amountEntry';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { cancelCloseout, recordControlSum } from '@/session/data/controlSums';
import { AuthCancelButton } from '@/ui/buttons/AuthCancelButton';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { AmountKeypad } from '@/ui/keypads/AmountKeypad';
import { ErrorText } from '@/ui/notices/ErrorText';
import { useTroubleNotice } from '@/ui/notices/useTroubleNotice';
import { type RisingMotion, RisingView } from '@/ui/RisingView';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useBusyAction } from '@/ui/useBusyAction';
import { AMOUNT_HEIGHT, CountedAmount } from './CountedAmount';

const MAX_WHOLE_DIGITS = 10;
const TITLE_HEIGHT = 26;
const KEYPAD_HEIGHT = 360;
const BUTTON_WIDTH = 200;
const GUIDANCE = {
  opening:
    'Enter the cash currently in the drawer. This becomes the opening control sum used to calculate the expected amount at close.',
  closing:
    'Enter the cash currently in the drawer. The close-out report will show the expected amount and any difference.',
};

const enter = { duration: 320, easing: Easing.bezier(0.2, 0.8, 0.2, 1) };
const exit = (duration: number) => ({ duration, easing: Easing.bezier(0.4, 0, 1, 1) });
const KEYPAD_MOTION: RisingMotion = { distance: KEYPAD_HEIGHT, fades: false, enter, exit: exit(260) };
const GUIDANCE_MOTION: RisingMotion = { distance: 50, fades: true, enter, exit: exit(220) };

export function ControlSumEntry({ stage }: { stage: 'opening' | 'closing' }) {
  const { colors } = useTheme();
  const [amount, setAmount] = useState(EMPTY_AMOUNT);
  const [error, setError] = useState('');
  const { busy, run } = useBusyAction();
  const [stillClosing, setStillClosing] = useState<unknown>(null);
  useTroubleNotice('Closeout not cancelled', stillClosing, 'Please retry. The closeout is still pending.');

  function pressKey(key: string) {
    setError('');
    setAmount((current) => typeKey(current, key, MAX_WHOLE_DIGITS));
  }

  function record() {
    setError('');
    void run(
      () => recordControlSum(entryValue(amount)),
      (failure) => setError(errorMessage(failure, 'The cash amount could not be saved.')),
    );
  }

  return (
    <View style={styles.screen}>
      {stage === 'closing' && (
        <AuthCancelButton disabled={busy} onPress={() => run(cancelCloseout, setStillClosing)} />
      )}
      <View style={styles.header}>
        <View style={styles.headroom} />
        <Text role="heading" size={20} lineHeight={TITLE_HEIGHT} weight="medium" align="center">
          Enter control sum
        </Text>
      </View>
      <View style={styles.amount}>
        <CountedAmount amount={amount} onPress={() => setAmount({ ...amount, focus: 'whole' })} />
      </View>
      <RisingView motion={GUIDANCE_MOTION} style={styles.guidanceRow}>
        <View style={styles.guidance}>
          <Text color="secondaryText" lineHeight={21} align="center" style={styles.guidanceText}>
            {GUIDANCE[stage]}
          </Text>
          <ErrorText message={customerErrorMessage(error)} style={styles.error} />
        </View>
        <View style={styles.next}>
          <PrimaryButton
            label="Next"
            disabled={busy}
            rightContent={busy ? <TinySpinner color={colors.onPrimaryButton} /> : undefined}
            onPress={record}
          />
        </View>
      </RisingView>
      <RisingView motion={KEYPAD_MOTION} style={styles.keypad}>
        <AmountKeypad disabled={busy} onPress={pressKey} />
      </RisingView>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden' },
  // It ends at the middle of the amount. In a low window it gives way, so that nothing overlaps.
  header: {
    height: '28%',
    minHeight: TITLE_HEIGHT + AMOUNT_HEIGHT / 2,
    flexShrink: 1,
    paddingBottom: AMOUNT_HEIGHT / 2,
  },
  headroom: { height: 96, flexShrink: 1 },
  amount: { flexGrow: 1, marginTop: -AMOUNT_HEIGHT / 2, alignItems: 'center' },
  guidanceRow: {
    marginBottom: 16,
    paddingHorizontal: 16,
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 16,
  },
  // As far from the left edge as the button keeps it from the right, so that it is centred on the screen.
  guidance: { flex: 1, marginLeft: BUTTON_WIDTH + 16, alignItems: 'center', gap: 8 },
  guidanceText: { maxWidth: 540 },
  error: { alignSelf: 'center', maxWidth: '100%' },
  next: { width: BUTTON_WIDTH },
  keypad: { height: KEYPAD_HEIGHT },
});
