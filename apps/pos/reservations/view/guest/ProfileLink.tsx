import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text } from '@/ui/Text';

interface ProfileLinkProps {
  title: string;
  disabled?: boolean;
  onPress(): void;
}

export function ProfileLink({ title, disabled = false, onPress }: ProfileLinkProps) {
  return (
    <View style={[styles.line, disabled && styles.disabled]}>
      <Touchable aria-label={title} disabled={disabled} hitSlop={12} onPress={onPress}>
        <Text size={14} weight="medium" color="textLink">
          {title}
        </Text>
      </Touchable>
    </View>
  );
}

const styles = StyleSheet.create({ line: { flexDirection: 'row' }, disabled: { opacity: 0.4 } });
