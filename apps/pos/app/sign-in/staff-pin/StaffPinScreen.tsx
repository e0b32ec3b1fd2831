import { StyleSheet, View } from 'react-native';
import { AuthCancelButton } from '@/ui/buttons/AuthCancelButton';
import { useBackPress } from '@/ui/screens/useBackPress';
import { ClockInTimePicker } from '@/ui/wheels/ClockInTimePicker';
import { BreakConfirmation } from './BreakConfirmation';
import { pinPadStep } from './model/pinPad';
import { OwnerButton } from './OwnerButton';
import { PinFooter } from './PinFooter';
import { PinHeading } from './PinHeading';
import { PinKeypad } from './PinKeypad';
import { usePinPad } from './usePinPad';

/** What a register shows while nobody is signed in at it: unlocking, shifts, closing and the owner's sign-out. */
export function StaffPinScreen() {
  const pad = usePinPad();
  const { situation, busy } = pad;
  const { chosenAction } = situation;
  const step = pinPadStep(situation);
  useBackPress(() => busy || pad.cancel(), chosenAction !== 'unlock');

  if (pad.onBreak) return <BreakConfirmation onDismiss={pad.dismissBreak} />;
  return (
    <View style={styles.screen}>
      {chosenAction !== 'unlock' && (
        <AuthCancelButton label="Cancel PIN action" disabled={busy} onPress={pad.cancel} />
      )}
      <PinHeading situation={situation} digitCount={step === 'keypad' ? pad.digitCount : null} busy={busy} />
      {step === 'keypad' && <PinKeypad disabled={busy} onPress={pad.pressKey} />}
      {step === 'owner-button' && (
        <OwnerButton signsOut={chosenAction === 'admin_sign_out'} busy={busy} onPress={pad.continueAsOwner} />
      )}
      {step === 'time' && (
        <View style={styles.timePicker}>
          <ClockInTimePicker
            key={chosenAction}
            actionLabel={chosenAction === 'clock_in' ? 'Clock in' : 'Clock out'}
            value={pad.shiftTime}
            disabled={busy}
            onChange={pad.setShiftTime}
            onContinue={pad.confirmTime}
          />
        </View>
      )}
      {chosenAction !== 'close_register' && (
        <PinFooter situation={situation} offersShifts={pad.offersShifts} busy={busy} onChoose={pad.choose} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  timePicker: { position: 'absolute', top: '50%', left: 0, right: 0, marginTop: -159, alignItems: 'center' },
});
