/*
 * Asks for a device name and saves it with `saveDeviceName`. The text lives in local state, and
 * both the keyboard's done key and the button end in `save`. `useBusyAction` supplies the flag
 * that locks the button and the location link meanwhile, and a failure comes back as text under
 * the field.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { errorMessage } from '@/lib/errors';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { saveDeviceName } from '@/session/data/registerAssignment';
import { useAuth } from '@/session/view/useAuth';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Input } from '@/ui/inputs/Input';
import { ErrorText } from '@/ui/notices/ErrorText';
import { useBusyAction } from '@/ui/useBusyAction';
import { AuthFrame } from '../frame/AuthFrame';
import { ChangeLocationLink } from '../frame/ChangeLocationLink';

export function DeviceNameScreen() {
  const { deviceName, selectedRestaurant, restaurants } = useAuth();
  // The session's name is only the starting text: a later change to it doesn't overwrite what has
  // been typed.
  const [name, setName] = useState(deviceName);
  const [error, setError] = useState('');
  const { busy, run } = useBusyAction();

  function save() {
    // Takes the last failure off the screen, so a retry doesn't run under an old message.
    setError('');
    // A failure becomes text in two steps: `errorMessage` here, with a fallback sentence, then
    // `customerErrorMessage` when it is drawn.
    void run(
      () => saveDeviceName(name),
      (failure) => setError(errorMessage(failure, 'The device name could not be saved.')),
    );
  }

  // The location link needs a second restaurant, so an account with one gets no footer. A name
  // made of spaces trims to nothing and keeps the button disabled.
  return (
    <AuthFrame
      title="Name this device"
      description={`Give this POS at ${selectedRestaurant?.name ?? 'this location'} a name staff will recognise.`}
      footer={restaurants.length > 1 && <ChangeLocationLink disabled={busy} />}
    >
      <Input
        aria-label="Device name"
        placeholder="e.g. Front counter"
        maxLength={40}
        autoCapitalize="words"
        autoCorrect={false}
        autoFocus
        selectTextOnFocus
        enterKeyHint="done"
        value={name}
        onChangeText={setName}
        onSubmitEditing={save}
      />
      <ErrorText message={customerErrorMessage(error)} style={styles.error} />
      <View style={styles.button}>
        <PrimaryButton label={busy ? 'Saving…' : 'Continue'} disabled={busy || !name.trim()} onPress={save} />
      </View>
    </AuthFrame>
  );
}

const styles = StyleSheet.create({
  error: { marginTop: 12 },
  button: { marginTop: 16 },
});
