/*
 * Draws a 20 point icon in the theme's icon colour, centred in a 44 by 44 touch area; the label is
 * never drawn and serves only as the accessible name.
 */
import type { XIcon } from 'phosphor-react-native/src/icons/X';
import { StyleSheet } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';

/**
 * Taken from one phosphor icon, whose props stand for those of the others passed here.
 */
export type IconComponent = typeof XIcon;

interface IconButtonProps {
  label: string;
  Icon: IconComponent;
  onPress(): void;
}

export function IconButton({ label, Icon, onPress }: IconButtonProps) {
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} onPress={onPress} style={[layout.centered, styles.button]}>
      <Icon size={20} color={colors.iconColor} />
    </Touchable>
  );
}

const styles = StyleSheet.create({ button: { width: 44, height: 44 } });
