/*
 * Signs the delegate in as soon as it mounts, with no button to press first. `failed` is the
 * single piece of state: it picks the wording, swaps the spinner for a retry button and frees the
 * location link. Pressing that button only clears `failed`, and the effect does the rest.
 */
import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { authenticateStaff } from '@/session/data/staffActions';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { showFailure } from '@/ui/notices/showNotices';
import { AuthFrame } from '../frame/AuthFrame';
import { ChangeLocationLink } from '../frame/ChangeLocationLink';

/** What a delegate gets in place of the PIN pad: the register opens by itself. */
export function DelegateAccessScreen() {
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    // The effect runs on each change of `failed`. Setting it stops here, so a failure doesn't
    // loop; clearing it gets past and signs in again.
    if (failed) return;
    // Belongs to one run of the effect. After that run's cleanup, a late rejection neither sets
    // state nor shows a notice.
    let isShown = true;
    authenticateStaff('').catch((error: unknown) => {
      if (!isShown) return;
      setFailed(true);
      showFailure('Could not open POS', error);
    });
    return () => {
      isShown = false;
    };
  }, [failed]);

  return (
    <AuthFrame
      title={failed ? 'Could not open POS' : 'Opening POS'}
      description={failed ? 'Try again to open this location.' : 'Signing in…'}
      verticallyCentered
    >
      {failed ? <PrimaryButton label="Try again" onPress={() => setFailed(false)} /> : <LoadingIndicator />}
      <ChangeLocationLink disabled={!failed} style={[styles.link, !failed && styles.dimmed]} />
    </AuthFrame>
  );
}

const styles = StyleSheet.create({
  link: { marginTop: 16, alignSelf: 'flex-start' },
  dimmed: { opacity: 0.4 },
});
