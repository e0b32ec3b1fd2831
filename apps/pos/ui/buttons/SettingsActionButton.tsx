import type { ReactNode } from 'react';
import { ActivityIndicator, View } from 'react-native';
import { layout } from '../layout';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { GlassButton } from './GlassButton';
import { Touchable } from './Touchable';
import { lightWhiteControlStyle, lightWhiteControlTextStyle } from './whiteControl';

interface SettingsActionButtonProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  busy?: boolean;
  icon?: ReactNode;
  variant?: 'default' | 'text' | 'white';
  compact?: boolean;
}

const REGULAR = { shape: { height: 35, borderRadius: 9 }, gap: 10, type: { size: 15 }, textHeight: 44 };
const COMPACT = {
  shape: { height: 30, borderRadius: 8 },
  gap: 8,
  type: { size: 14, lineHeight: 18 },
  textHeight: 30,
};
const INK_ON_WHITE = '#111114';
const FROSTED = 'rgba(255,255,255,0.5)';

/** A secondary action of a settings page. */
export function SettingsActionButton({
  label,
  onPress,
  disabled = false,
  busy = false,
  icon,
  variant = 'default',
  compact = false,
}: SettingsActionButtonProps) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  const { shape, gap, type, textHeight } = compact ? COMPACT : REGULAR;
  const isWhite = variant === 'white';
  const control = {
    'aria-label': label,
    'aria-busy': busy,
    disabled: disabled || busy,
    onPress,
  };

  if (variant === 'text') {
    return (
      <Touchable {...control} activeOpacity={1} style={[styles.plain, { minHeight: textHeight }]}>
        {busy ? (
          <ActivityIndicator color={colors.secondaryText} />
        ) : (
          <Text {...type} weight="medium" color="secondaryText">
            {label}
          </Text>
        )}
      </Touchable>
    );
  }

  const lift = !isWhite && lightWhiteControlTextStyle(mode, 'white');
  const content = busy ? (
    <ActivityIndicator color={isWhite ? INK_ON_WHITE : colors.loadingIndicator} />
  ) : (
    <View style={[layout.row, { gap, paddingHorizontal: gap }]}>
      {icon}
      <Text
        {...type}
        weight="medium"
        color={isWhite ? INK_ON_WHITE : 'primaryText'}
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[layout.shrink, compact ? styles.tight : lift]}
      >
        {label}
      </Text>
    </View>
  );

  if (mode === 'dark' && !isWhite) {
    return (
      <GlassButton
        {...control}
        {...shape}
        backgroundColor="rgba(255,255,255,0.1)"
        angle={93}
        glassEffect={0.2}
        blurTint="dark"
      >
        {content}
      </GlassButton>
    );
  }
  const look = [
    styles.plain,
    shape,
    isWhite ? styles.white : styles.frosted,
    control.disabled && styles.dimmed,
  ];
  return (
    <Touchable {...control} activeOpacity={1} style={look}>
      {content}
    </Touchable>
  );
}

const useStyles = themedStyles(({ mode }) => ({
  plain: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center' },
  frosted: { borderWidth: 1, backgroundColor: FROSTED, ...lightWhiteControlStyle(mode, FROSTED) },
  white: { backgroundColor: '#FFFFFF' },
  dimmed: { opacity: 0.7 },
  tight: { includeFontPadding: false },
}));
