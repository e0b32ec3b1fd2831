import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { SignOutLink } from '@/app/sign-in/frame/SignOutLink';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { useAuth } from '@/session/view/useAuth';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { SmallText, Text } from '@/ui/Text';

/** Shown while the session is restored, and while the register is assigned. */
export function LoadingScreen() {
  const restoreError = useAuth((state) => state.sessionRestoreError);
  const isRefused = useAuth((state) => state.isStartRefused);
  return (
    <SafeAreaView style={styles.screen}>
      <LoadingIndicator size="large" />
      {restoreError && (
        <View style={styles.failure}>
          <DismissibleError>
            <Text role="alert" size={16} weight="medium" align="center">
              Reconnecting to Korvel…
            </Text>
          </DismissibleError>
          <DismissibleError>
            <SmallText align="center">{customerErrorMessage(restoreError)} Retrying automatically.</SmallText>
          </DismissibleError>
        </View>
      )}
      {isRefused && <SignOutLink label="Use another account" />}
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  // The extra room on the left balances the crosses, so that the lines stand centred under the spinner.
  failure: { maxWidth: 460, gap: 8, padding: 24, paddingLeft: 24 + 44 },
});
