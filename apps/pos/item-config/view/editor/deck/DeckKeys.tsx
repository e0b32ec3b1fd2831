import { memo } from 'react';
import { View } from 'react-native';
import type { TweakKeyword, VariationOption } from '@/menu/model/configurableItem';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { GradientBorder } from '@/ui/glass/GradientBorder';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { KEY_HEIGHT } from '../../../model/editor/editorLayout';
import { keywordTextColor } from '../../../model/keywordTextColor';

const SHAPE = { width: 135, height: KEY_HEIGHT, borderRadius: 11 };
const RIM = ['rgba(255, 255, 255, 0.2)', 'rgba(255, 255, 255, 0)'];

function DeckKey({
  label,
  fill,
  ink,
  ...touchable
}: TouchableProps & { label: string; fill: string; ink: string }) {
  const styles = useStyles();
  return (
    <Touchable {...touchable} activeOpacity={0.65} style={styles.key}>
      <View style={[layout.decoration, SHAPE, { backgroundColor: fill }]} />
      <GradientBorder {...SHAPE} colors={RIM} angle={-90}>
        <View style={[layout.centered, styles.face]}>
          <Text size={16} weight="medium" color={ink} align="center" numberOfLines={2}>
            {label}
          </Text>
        </View>
      </GradientBorder>
    </Touchable>
  );
}

interface QuickModifierKeyProps {
  keyword: TweakKeyword;
  selected: boolean;
  onPress(keyword: TweakKeyword): void;
}

export const QuickModifierKey = memo(function QuickModifierKey({
  keyword,
  selected,
  onPress,
}: QuickModifierKeyProps) {
  const { colors } = useTheme();
  const { colorHex, label } = keyword;
  return (
    <DeckKey
      label={label}
      fill={colorHex ?? colors.keypadKeyBackground}
      ink={colorHex ? keywordTextColor(colorHex) : colors.primaryText}
      aria-selected={selected}
      onPress={() => onPress(keyword)}
    />
  );
});

interface VariationKeyProps {
  groupId: string;
  option: VariationOption;
  selected: boolean;
  onPress(groupId: string, optionId: string): void;
}

export const VariationKey = memo(function VariationKey({
  groupId,
  option,
  selected,
  onPress,
}: VariationKeyProps) {
  const { colors } = useTheme();
  return (
    <DeckKey
      label={option.title}
      fill={selected ? colors.primaryUI : colors.keypadKeyBackground}
      ink={selected ? colors.onPrimaryButton : colors.primaryText}
      role="radio"
      aria-checked={selected}
      onPress={() => onPress(groupId, option.id)}
    />
  );
});

const useStyles = themedStyles(({ colors }) => ({
  // A plain key's fill is translucent, and the cards behind the deck must not show through it.
  key: {
    ...SHAPE,
    backgroundColor: colors.background,
    boxShadow: `0px 1px 0px ${withAlpha(colors.shadowColor, 0.1)}`,
  },
  face: { flex: 1, paddingHorizontal: 8 },
}));
