import { ActivityIndicator, View } from 'react-native';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';
import { GlassButton } from './GlassButton';

interface PanelSubmitButtonProps {
  label: string;
  onPress(): void;
  busy?: boolean;
  /** The form cannot be sent yet. */
  waiting?: boolean;
}

/** The button that ends a modal's form. */
export function PanelSubmitButton({ label, onPress, busy = false, waiting = false }: PanelSubmitButtonProps) {
  const { colors } = useTheme();
  return (
    <View style={{ opacity: waiting ? 0.5 : 1 }}>
      <GlassButton
        aria-label={label}
        aria-busy={busy}
        disabled={busy || waiting}
        onPress={onPress}
        height={45}
        borderRadius={12}
        angle={-75}
        glassEffect={0.3}
      >
        {busy ? (
          <ActivityIndicator color={colors.onPrimaryButton} />
        ) : (
          <Text size={18} weight="medium" color="onPrimaryButton">
            {label}
          </Text>
        )}
      </GlassButton>
    </View>
  );
}
