/*
 * Asks for the account's email address and starts the sign-in with it. The answer goes to the
 * parent through onStarted, and its shape decides whether a code or a password is asked for next.
 * While the request runs, both the field and the button are disabled.
 */
import { StyleSheet, View } from 'react-native';
import type { AdminLoginChallenge, AdminPasswordRequired } from '@/session/data/adminAuthApi';
import { requestAdminCode } from '@/session/data/signIn';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Input } from '@/ui/inputs/Input';
import { AuthFrame } from '../frame/AuthFrame';
import { useInputFocus } from '../frame/useInputFocus';
import { useSignInRequest } from './useSignInRequest';

interface EmailStepProps {
  /**
   * Held by the parent, so the address is still filled in when the user comes back from a later
   * step.
   */
  email: string;
  onChangeEmail(email: string): void;
  /**
   * A null keeps the parent on this step.
   */
  onStarted(nextStep: AdminLoginChallenge | AdminPasswordRequired | null): void;
}

export function EmailStep({ email, onChangeEmail, onStarted }: EmailStepProps) {
  const { busy, send } = useSignInRequest();
  const { inputFocused, focusProps } = useInputFocus();
  // onStarted runs only once the request has resolved; a failure shows a notice and leaves the
  // user here with the address intact.
  const start = () =>
    send('Login could not be started.', async () => onStarted(await requestAdminCode(email)));

  return (
    <AuthFrame
      title="Restaurant sign in"
      description="Enter the email address you use for Korvel dashboard."
      inputFocused={inputFocused}
    >
      <View style={styles.form}>
        <Input
          aria-label="Account email address"
          placeholder="Enter your email"
          inputMode="email"
          autoComplete="email"
          autoCapitalize="none"
          autoCorrect={false}
          enterKeyHint="go"
          editable={!busy}
          value={email}
          onChangeText={onChangeEmail}
          onSubmitEditing={start}
          {...focusProps}
        />
        <PrimaryButton
          label={busy ? 'Signing in…' : 'Continue'}
          disabled={busy || !email.trim()}
          onPress={start}
        />
      </View>
    </AuthFrame>
  );
}

const styles = StyleSheet.create({ form: { gap: 16 } });
