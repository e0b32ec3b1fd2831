/*
 * Draws the sheets' confirming button, a PosButton with an arrow as its value, in a box 280 wide
 * that may shrink when its row is short of space.
 */
import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight';
import { StyleSheet, View } from 'react-native';
import { PosButton } from '@/ui/buttons/PosButton';
import { useTheme } from '@/ui/theme/useTheme';

interface SheetButtonProps {
  label: string;
  disabled?: boolean;
  onPress(): void;
}

export function SheetButton(props: SheetButtonProps) {
  const { colors } = useTheme();
  return (
    <View style={styles.box}>
      <PosButton {...props} value={<ArrowRightIcon size={18} color={colors.onPrimaryButton} />} />
    </View>
  );
}

const styles = StyleSheet.create({ box: { width: 280, height: 50, flexShrink: 1 } });
