import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

interface DrawerMessageProps {
  title: string;
  text: string;
  icon?: ReactNode;
  /** What can be done about it. */
  children?: ReactNode;
}

/** Fills the drawer where there is nothing to list. */
export function DrawerMessage({ title, text, icon, children }: DrawerMessageProps) {
  const { colors } = useTheme();
  return (
    <View style={styles.message}>
      {icon ?? <RestaurantIcon size={26} color={colors.iconColor} />}
      <View style={styles.words}>
        <Text size={17} weight="medium">
          {title}
        </Text>
        <Text color="secondaryText" lineHeight={21}>
          {text}
        </Text>
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  message: {
    flex: 1,
    alignItems: 'flex-start',
    justifyContent: 'center',
    gap: 14,
    paddingHorizontal: 38,
    paddingVertical: 24,
  },
  words: { gap: 6 },
});
