import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useAuth } from '@/app/session/view/useAuth';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

/** Shown while the session is restored, and while the register is assigned. */
export function LoadingScreen() {
  const { colors } = useTheme();
  const restoreError = useAuth((state) => state.sessionRestoreError);
  return (
    <SafeAreaView style={styles.screen}>
      <ActivityIndicator size="large" color={colors.loadingIndicator} />
      {restoreError && (
        <View style={styles.failure}>
          <DismissibleError>
            <Text role="alert" size={16} weight="medium" align="center">
              Reconnecting to Korvel…
            </Text>
          </DismissibleError>
          <DismissibleError>
            <Text size={14} color="secondaryText" align="center">
              {restoreError} Retrying automatically.
            </Text>
          </DismissibleError>
        </View>
      )}
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  failure: { maxWidth: 460, gap: 8, padding: 24 },
});
