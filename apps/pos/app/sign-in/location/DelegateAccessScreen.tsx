import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { selectRestaurant } from '@/app/session/data/signIn';
import { authenticateStaff } from '@/app/session/data/staffActions';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { showFailure } from '@/ui/notices/showNotices';
import { useTheme } from '@/ui/theme/useTheme';
import { AuthFrame } from '../frame/AuthFrame';
import { AuthLink } from '../frame/AuthLink';

const changeLocation = () =>
  selectRestaurant(null).catch((error: unknown) => showFailure('Could not change location', error));

/** What a delegate gets in place of the PIN pad: the register opens by itself. */
export function DelegateAccessScreen() {
  const { colors } = useTheme();
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    if (failed) return;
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
      {failed ? (
        <PrimaryButton label="Try again" onPress={() => setFailed(false)} />
      ) : (
        <ActivityIndicator color={colors.loadingIndicator} />
      )}
      <AuthLink
        label="Change location"
        disabled={!failed}
        onPress={changeLocation}
        style={[styles.link, !failed && styles.dimmed]}
      />
    </AuthFrame>
  );
}

const styles = StyleSheet.create({
  link: { marginTop: 16, alignSelf: 'flex-start' },
  dimmed: { opacity: 0.4 },
});
