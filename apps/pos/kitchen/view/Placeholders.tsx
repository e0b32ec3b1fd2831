/*
 * Fills the space where cards would be, with a spinner while they load or with a short message
 * when there are none.
 */
import type { ComponentType } from 'react';
import { StyleSheet, View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

/** A spinner in the middle of the room it is given. */
export function Waiting({ label, size = 32 }: { label: string; size?: number }) {
  const { colors } = useTheme();
  // The label is not drawn, so it reaches people through a screen reader alone; callers should
  // word it as a full message.
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-live="polite"
      aria-busy
      style={[layout.fill, layout.centered]}
    >
      <TinySpinner size={size} color={colors.loadingIndicator} />
    </View>
  );
}

interface NoCardsProps {
  Icon?: ComponentType<{ size: number; color: string }>;
  title: string;
  line?: string;
}

/**
 * The title is required, while a missing icon or line leaves no gap, because the spacing applies
 * only between children that are rendered.
 */
export function NoCards({ Icon, title, line }: NoCardsProps) {
  const { colors } = useTheme();
  return (
    <View style={[layout.fill, layout.centered, styles.spaced]}>
      {Icon && <Icon size={36} color={colors.secondaryText} />}
      <Text size={18} weight="medium" align="center">
        {title}
      </Text>
      {line && <SmallText align="center">{line}</SmallText>}
    </View>
  );
}

const styles = StyleSheet.create({ spaced: { gap: 8, padding: 24 } });
