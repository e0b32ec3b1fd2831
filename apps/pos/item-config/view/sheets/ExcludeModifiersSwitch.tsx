/*
 * Draws a labelled switch that decides whether a discount leaves out the item's modifiers. The
 * parent owns the value: a press anywhere on the row, text included, asks for the opposite of
 * checked, and the switch glides once the new value arrives.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { interpolateColor, useAnimatedStyle } from 'react-native-reanimated';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useGliding } from '@/ui/useGliding';
import { settling } from '../motion';

/**
 * The room left inside the track: 54 wide, less 3 of padding on each side and the 26 of the thumb,
 * is 22. Change it together with those sizes.
 */
const THUMB_TRAVEL = 22;

function AnimatedDiscountSwitch({ checked }: { checked: boolean }) {
  const { mutedIndicator, switchColor } = useTheme().colors;
  // Runs between 0 for off and 1 for on, with settling given 220 ms. The colour and the thumb both
  // read it, so they move in step: at 0.5 the thumb has travelled 11.
  const position = useGliding(Number(checked), settling(220));
  const track = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(position.value, [0, 1], [mutedIndicator, switchColor]),
  }));
  const thumb = useAnimatedStyle(() => ({ transform: [{ translateX: THUMB_TRAVEL * position.value }] }));
  return (
    <Animated.View style={[styles.track, track]}>
      <Animated.View style={[styles.thumb, thumb]} />
    </Animated.View>
  );
}

export function ExcludeModifiersSwitch({
  checked,
  onChange,
}: {
  checked: boolean;
  onChange(checked: boolean): void;
}) {
  return (
    <Touchable
      role="switch"
      aria-label="Exclude modifiers from discount"
      aria-checked={checked}
      activeOpacity={1}
      onPress={() => onChange(!checked)}
      style={[layout.row, styles.row]}
    >
      <AnimatedDiscountSwitch checked={checked} />
      <View>
        <Text weight="medium">Exclude modifiers</Text>
        <SmallText size={13}>{'Discount will not be applied to\nany item modifiers.'}</SmallText>
      </View>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  row: { width: 280, gap: 14 },
  track: { width: 54, height: 32, borderRadius: 19, padding: 3 },
  thumb: { width: 26, height: 26, borderRadius: 13, backgroundColor: '#FFFFFF' },
});
