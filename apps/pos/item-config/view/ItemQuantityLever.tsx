import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { TrashIcon } from 'phosphor-react-native/src/icons/Trash';
import { memo } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { LEVER_HEIGHT } from '../model/editor/editorLayout';

interface ItemQuantityLeverProps {
  quantity: number;
  /** Without it the quantity is fixed. */
  onQuantityChange?(quantity: number): void;
  /** The minus key at a quantity of 1. */
  onDismiss(): void;
  /** The lever lies in a panel, and has no surface of its own. */
  embedded?: boolean;
  style?: StyleProp<ViewStyle>;
}

const GLASS = { angle: -66.75, glassEffect: 0.2, backgroundGlassEffect: 0.03, blurIntensity: 0 };
const NO_GLASS = { backgroundColor: 'transparent', glassEffect: 0, backgroundGlassEffect: 0 };
const KEY = { ...GLASS, width: 165, height: 55, borderRadius: 27.5 };
const FILLS = {
  light: { surface: 'rgba(244, 245, 248, 0.82)', key: 'rgba(0, 0, 0, 0.06)' },
  dark: { surface: 'rgba(30, 32, 36, 0.72)', key: 'rgba(255, 255, 255, 0.1)' },
};

export const ItemQuantityLever = memo(function ItemQuantityLever({
  quantity,
  onQuantityChange,
  onDismiss,
  embedded,
  style,
}: ItemQuantityLeverProps) {
  const { colors, mode } = useTheme();
  const removes = quantity <= 1;
  return (
    <GlassSurface
      {...GLASS}
      backgroundColor={FILLS[mode].surface}
      {...(embedded && NO_GLASS)}
      width={500}
      height={LEVER_HEIGHT}
      borderRadius={LEVER_HEIGHT / 2}
      style={style}
    >
      <View style={[layout.row, styles.keys]}>
        <GlassButton
          {...KEY}
          aria-label={removes ? 'Remove item and close' : 'Decrease item quantity'}
          backgroundColor={removes ? colors.negativeColor : FILLS[mode].key}
          onPress={() => (removes ? onDismiss() : onQuantityChange?.(quantity - 1))}
        >
          {removes ? (
            <TrashIcon size={24} color="#FFFFFF" />
          ) : (
            <MinusIcon size={24} color={colors.iconColor} />
          )}
        </GlassButton>
        <Text aria-label={`Quantity ${quantity}`} size={23} weight="medium">
          {quantity}
        </Text>
        <GlassButton
          {...KEY}
          aria-label="Increase item quantity"
          backgroundColor={FILLS[mode].key}
          disabled={!onQuantityChange}
          onPress={() => onQuantityChange?.(quantity + 1)}
        >
          <PlusIcon size={24} color={onQuantityChange ? colors.iconColor : colors.mutedIndicator} />
        </GlassButton>
      </View>
    </GlassSurface>
  );
});

const styles = StyleSheet.create({
  keys: { flex: 1, justifyContent: 'space-between', paddingHorizontal: 10 },
});
