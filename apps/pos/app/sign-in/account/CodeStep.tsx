/*
 * Takes the one-time code for a sign-in challenge and offers to send another once a wait is over.
 * The current challenge is the shared state: it gives the text its channel and destination, the
 * countdown its length and the verification its identifier. A resend swaps in a new challenge, and
 * all of these follow from it. Verifying and resending go through one useSignInRequest, so they
 * share a busy flag.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type AdminLoginChallenge, resendAdminCode } from '@/session/data/adminAuthApi';
import { verifyAdmin } from '@/session/data/signIn';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { AuthFrame } from '../frame/AuthFrame';
import { AuthLink } from '../frame/AuthLink';
import { useInputFocus } from '../frame/useInputFocus';
import { CODE_LENGTH, OtpInput } from './OtpInput';
import { useSignInRequest } from './useSignInRequest';

/** Counts against the clock, as timers stand still while the owner is in their mail app. */
function useResendCountdown(challenge: AdminLoginChallenge): number {
  const [seconds, setSeconds] = useState(challenge.retryAfterSeconds);
  // Keyed to the challenge object: a resend clears the old interval and starts a new countdown.
  useEffect(() => {
    const end = Date.now() + challenge.retryAfterSeconds * 1_000;
    const tick = () => setSeconds(Math.max(0, Math.round((end - Date.now()) / 1_000)));
    // Without this first call the wait of a new challenge would show only after a second, as
    // useState reads its initial value just once.
    tick();
    const timer = setInterval(tick, 1_000);
    return () => clearInterval(timer);
  }, [challenge]);
  return seconds;
}

export function CodeStep({
  firstChallenge,
  onBack,
}: {
  firstChallenge: AdminLoginChallenge;
  onBack(): void;
}) {
  // The prop only seeds the state; after a resend the challenge held here is the newer one.
  const [challenge, setChallenge] = useState(firstChallenge);
  const [code, setCode] = useState('');
  const { busy, send } = useSignInRequest();
  const { inputFocused, focusProps } = useInputFocus();
  const countdown = useResendCountdown(challenge);
  const mustWait = countdown > 0;
  const channel = challenge.deliveryChannel === 'sms' ? 'text message' : 'email';

  // The result is not used here, as a successful sign-in makes the gate replace the whole screen.
  const verify = () => send('That code could not be verified.', () => verifyAdmin(challenge.challenge, code));
  const resend = () =>
    send('A new code could not be sent.', async () => {
      // Emptied before the request, as the digits belong to the old challenge. If the resend
      // fails, the field stays empty and the old challenge is kept.
      setCode('');
      setChallenge(await resendAdminCode(challenge.challenge));
    });

  return (
    <AuthFrame
      title="Enter your code"
      description={`We sent a six-digit code by ${channel} to ${challenge.destination}.`}
      inputFocused={inputFocused}
      footer={
        <>
          <AuthLink label="Use another email" onPress={onBack} />
          <AuthLink
            label={mustWait ? `Resend in ${countdown}s` : 'Resend code'}
            muted={mustWait}
            disabled={mustWait || busy}
            onPress={resend}
          />
        </>
      }
    >
      <View style={styles.form}>
        <OtpInput
          label="Six digit verification code"
          value={code}
          focusRequest={challenge.challenge}
          onChangeText={setCode}
          onSubmitEditing={verify}
          {...focusProps}
        />
        <PrimaryButton
          label={busy ? 'Verifying…' : 'Verify and continue'}
          disabled={busy || code.length !== CODE_LENGTH}
          onPress={verify}
        />
      </View>
    </AuthFrame>
  );
}

const styles = StyleSheet.create({ form: { gap: 16 } });
