import type { Icon } from 'phosphor-react-native';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { FAINT_GLASS } from '@/ui/tabs/faintGlass';
import { useTheme } from '@/ui/theme/useTheme';

interface TicketButtonProps {
  label: string;
  onPress(): void;
  icon?: Icon;
  disabled?: boolean;
  busy?: boolean;
  /** Translucent, in place of the primary colour. */
  subtle?: boolean;
  iconOnly?: boolean;
  height?: number;
}

/** The small glass button of the floor's header and drawer. */
export function TicketButton(props: TicketButtonProps) {
  const { label, onPress, icon: Glyph = PlusIcon, disabled, busy, subtle, iconOnly, height = 35 } = props;
  const { colors, mode } = useTheme();
  const translucent = mode === 'dark' ? FAINT_GLASS : { backgroundColor: 'rgba(255,255,255,0.5)' };
  const ink = subtle ? colors.primaryText : '#FFFFFF';
  return (
    <View style={disabled && !busy && styles.disabled}>
      <GlassButton
        {...(subtle ? translucent : { backgroundColor: colors.primaryUI })}
        aria-label={label}
        aria-busy={busy}
        height={height}
        disabled={disabled || busy}
        onPress={onPress}
      >
        <View style={[layout.row, styles.face]}>
          {busy ? <TinySpinner size={18} color={ink} /> : <Glyph size={18} color={ink} />}
          {!iconOnly && (
            <Text weight="medium" color={ink} numberOfLines={1}>
              {label}
            </Text>
          )}
        </View>
      </GlassButton>
    </View>
  );
}

const styles = StyleSheet.create({ face: { gap: 8, paddingHorizontal: 12 }, disabled: { opacity: 0.45 } });
