import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { HEADER_HEIGHT } from '../model/editor/editorLayout';
import { editorColors } from './editorColors';

interface ConfigurationModalHeaderProps {
  title: string;
  /** Of the back control. */
  accessibilityLabel: string;
  onBack(): void;
  prepTimeMinutes?: number | null;
  stockQuantity?: number | null;
  topInset?: number;
  leftInset?: number;
  rightInset?: number;
  showBottomBorder?: boolean;
  /** Something lies over the title, whose ends would show on either side of it. */
  titleCovered?: boolean;
}

export const HEADER_PADDING = 18;
export const HEADER_SIDE_WIDTH = 100;

export function BackControl({ label, onPress }: { label: string; onPress(): void }) {
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} hitSlop={10} onPress={onPress} style={[layout.row, styles.side]}>
      <CaretLeftIcon size={18} color={colors.iconColor} />
      <Text weight="medium">Back</Text>
    </Touchable>
  );
}

export function ConfigurationModalHeader({
  title,
  accessibilityLabel,
  onBack,
  prepTimeMinutes = null,
  stockQuantity = null,
  topInset = 0,
  leftInset = 0,
  rightInset = 0,
  showBottomBorder = true,
  titleCovered = false,
}: ConfigurationModalHeaderProps) {
  const { mode } = useTheme();
  const bar = {
    height: HEADER_HEIGHT + topInset,
    paddingTop: topInset,
    paddingLeft: HEADER_PADDING + leftInset,
    paddingRight: HEADER_PADDING + rightInset,
    borderBottomWidth: showBottomBorder ? 1 : 0,
    borderColor: editorColors[mode].divider,
  };
  return (
    <View style={[layout.row, bar]}>
      <BackControl label={accessibilityLabel} onPress={onBack} />
      <Text
        role="heading"
        size={16}
        weight="medium"
        align="center"
        numberOfLines={1}
        style={[layout.fill, titleCovered && styles.unseen]}
      >
        {title}
        <Text size={16} color="secondaryText">
          {prepTimeMinutes !== null && ` · ${prepTimeMinutes} min prep time`}
          {stockQuantity !== null && ` · ${stockQuantity} in stock`}
        </Text>
      </Text>
      <View style={styles.side} />
    </View>
  );
}

const styles = StyleSheet.create({
  side: { width: HEADER_SIDE_WIDTH, alignSelf: 'stretch', gap: 6 },
  unseen: { opacity: 0 },
});
