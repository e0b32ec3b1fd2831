/*
 * Renders a small text link whose touch area reaches 8 beyond its edges.
 */
import type { StyleProp, ViewStyle } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text } from '@/ui/Text';

interface AuthLinkProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  /**
   * Changes only the colour; a link that must not react needs disabled too.
   */
  muted?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function AuthLink({ label, muted = false, ...touchable }: AuthLinkProps) {
  return (
    <Touchable hitSlop={8} {...touchable}>
      <Text size={14} weight="medium" color={muted ? 'secondaryText' : 'textLink'}>
        {label}
      </Text>
    </Touchable>
  );
}
