/*
 * Shows a spinner, a retry button or a two-field form, depending on the session's
 * `adminPinStatus`. The form keeps both entries in local state as bare digits, and `save` sends
 * one of them to `saveAdminPin` once they agree. Nothing here navigates after a save; what the
 * screen shows follows the session. The footer links have conditions of their own, apart from the
 * form.
 */
import { useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { refreshAdminPin, saveAdminPin } from '@/session/data/ownerPin';
import { PIN_LENGTH } from '@/session/model/register';
import { useAuth } from '@/session/view/useAuth';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Input } from '@/ui/inputs/Input';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { showFailure } from '@/ui/notices/showNotices';
import { useBusyAction } from '@/ui/useBusyAction';
import { AuthFrame } from '../frame/AuthFrame';
import { ChangeLocationLink } from '../frame/ChangeLocationLink';
import { SignOutLink } from '../frame/SignOutLink';
import { useInputFocus } from '../frame/useInputFocus';

/**
 * Strips before it cuts, so other characters don't use up the length: with a length of 4, `12a345`
 * gives `1234`.
 */
const digitsOf = (text: string) => text.replace(/\D/g, '').slice(0, PIN_LENGTH);

export function OwnerPinSetupScreen() {
  const status = useAuth((state) => state.adminPinStatus);
  const location = useAuth((state) => state.selectedRestaurant?.name ?? 'this location');
  // Offered only until the device is set up, and only with another restaurant to change to.
  const mayChangeLocation = useAuth((state) => !state.deviceSetupComplete && state.restaurants.length > 1);
  // While the PIN is still being checked, one tap would sign out a till that staff are about to unlock.
  const mayLeave = useAuth((state) => state.adminPinStatus !== 'loading' || state.isStartRefused);
  const [pin, setPin] = useState('');
  const [confirmation, setConfirmation] = useState('');
  // Lets the keyboard's next key on the first field move the focus to the second.
  const confirmationField = useRef<TextInput>(null);
  const { busy, run } = useBusyAction();
  const { inputFocused, focusProps } = useInputFocus();
  // `digitsOf` never returns more than `PIN_LENGTH` digits, so equal lengths here mean two full
  // PINs.
  const isComplete = pin.length === PIN_LENGTH && confirmation.length === PIN_LENGTH;

  function save() {
    // The second field's submit key also ends up here and isn't held back by the disabled button,
    // so the check is repeated.
    if (!isComplete) return;
    // Nothing is sent on a mismatch, and both entries stay in their fields to be corrected.
    if (pin !== confirmation) {
      showFailure('PINs do not match', 'Enter the same PIN twice.');
      return;
    }
    void run(
      () => saveAdminPin(pin),
      (error) => showFailure('Could not save PIN', error),
    );
  }

  // Shared by both fields, so they hide, limit and lock their text alike, and the frame learns of
  // the focus from either. `as const` keeps values such as `numeric` as literal types, which the
  // input's props call for.
  const pinField = {
    secureTextEntry: true,
    inputMode: 'numeric',
    autoComplete: 'off',
    maxLength: PIN_LENGTH,
    editable: !busy,
    ...focusProps,
  } as const;

  // On the first field `submitBehavior="submit"` keeps the submit key from blurring it, so the
  // focus passes straight to the confirmation and the keyboard stays up. The second field leaves
  // this out and its submit key saves. Any status other than the three tested below leaves the
  // frame without content.
  return (
    <AuthFrame
      title={status === 'required' ? 'Set your owner POS PIN' : 'Owner POS PIN'}
      description={`Use your PIN to access the POS and sign out of this device at ${location}.`}
      maxWidth={340}
      descriptionMaxWidth={340}
      verticallyCentered
      inputFocused={inputFocused}
      footer={
        <>
          {mayLeave && <SignOutLink label="Use another account" disabled={busy} />}
          {mayChangeLocation && <ChangeLocationLink disabled={busy} />}
        </>
      }
    >
      {status === 'loading' && <LoadingIndicator />}
      {status === 'error' && <PrimaryButton label="Try again" onPress={refreshAdminPin} />}
      {status === 'required' && (
        <View style={styles.form}>
          <Input
            {...pinField}
            aria-label="New admin POS PIN"
            placeholder="Enter a four-digit PIN"
            value={pin}
            onChangeText={(text) => setPin(digitsOf(text))}
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => confirmationField.current?.focus()}
          />
          <Input
            {...pinField}
            ref={confirmationField}
            aria-label="Confirm admin POS PIN"
            placeholder="Confirm your PIN"
            value={confirmation}
            onChangeText={(text) => setConfirmation(digitsOf(text))}
            onSubmitEditing={save}
          />
          <PrimaryButton
            label={busy ? 'Saving…' : 'Save PIN and continue'}
            disabled={busy || !isComplete}
            onPress={save}
          />
        </View>
      )}
    </AuthFrame>
  );
}

const styles = StyleSheet.create({ form: { gap: 12 } });
