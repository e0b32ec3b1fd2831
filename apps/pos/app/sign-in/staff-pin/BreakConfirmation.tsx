/*
 * Tells staff that they are on a break and that clocking in again ends it. It keeps no state and
 * has no timer: the message stays until the parent, told through `onDismiss`, takes it away.
 */
import { CoffeeIcon } from 'phosphor-react-native/src/icons/Coffee';
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

export function BreakConfirmation({ onDismiss }: { onDismiss(): void }) {
  const { colors } = useTheme();
  // The inner `SmallText` sits within the sentence, so it wraps as part of the line and differs
  // only in weight. The button's spoken label says what is being dismissed, which its visible
  // words leave out.
  return (
    <View style={styles.screen}>
      <CoffeeIcon size={28} color={colors.iconColor} />
      <Text role="heading" size={20} lineHeight={24} weight="medium" style={styles.title}>
        You’re on a break
      </Text>
      <SmallText lineHeight={20} style={styles.line}>
        To resume working, <SmallText weight="medium">clock in again</SmallText>.
      </SmallText>
      <GlassButton
        aria-label="Dismiss break confirmation"
        width={114}
        height={40}
        borderRadius={11}
        angle={-78.75}
        glassEffect={0.4}
        onPress={onDismiss}
      >
        <Text size={14} weight="medium" color="onPrimaryButton">
          Ok, got it!
        </Text>
      </GlassButton>
    </View>
  );
}

/**
 * Centring relies on `flex: 1`, so the parent has to have a height to give.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  title: { marginTop: 12 },
  line: { marginTop: 4, marginBottom: 16 },
});
