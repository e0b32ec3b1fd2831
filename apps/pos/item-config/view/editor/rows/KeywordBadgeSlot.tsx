import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import type { TweakKeyword } from '@/menu/model/configurableItem';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { keywordTextColor } from '../../../model/keywordTextColor';
import { settling } from '../../motion';

const CIRCLE = { width: 30, height: 30, borderRadius: 15 };
const SLOT_WIDTH = CIRCLE.width + 12;
/** How far the badge stands out from the titles' edge, so that a narrow column still shows a whole word. */
const OUTDENT = 6;

function QuickModifierActionBadge({ keyword }: { keyword: TweakKeyword }) {
  const { colors, mode } = useTheme();
  const backgroundColor = keyword.colorHex ?? colors.primaryUI;
  const [initial = ''] = keyword.label.trim();
  const letter = (
    <View style={[layout.fill, layout.centered]}>
      <Text size={14} weight="semibold" color={keywordTextColor(backgroundColor)}>
        {initial.toUpperCase()}
      </Text>
    </View>
  );
  if (mode === 'light') return <View style={[CIRCLE, styles.flat, { backgroundColor }]}>{letter}</View>;
  return (
    <GlassSurface {...CIRCLE} backgroundColor={backgroundColor} angle={-45} glassEffect={0.6}>
      {letter}
    </GlassSurface>
  );
}

/** Opens to show the applied keyword's badge, and keeps the last badge until it has closed again. */
export function KeywordBadgeSlot({ keyword }: { keyword: TweakKeyword | undefined }) {
  const [shown, setShown] = useState(keyword);
  if (keyword && keyword !== shown) setShown(keyword);

  const isOpen = keyword !== undefined;
  const openness = useSharedValue(Number(isOpen));
  useEffect(() => {
    const forget = () => setShown(undefined);
    openness.value = withTiming(Number(isOpen), settling(220), (finished) => {
      if (finished && !isOpen) scheduleOnRN(forget);
    });
  }, [isOpen, openness]);

  const slot = useAnimatedStyle(() => ({
    width: SLOT_WIDTH * openness.value,
    marginLeft: -OUTDENT * openness.value,
    opacity: openness.value,
  }));
  return (
    <Animated.View aria-hidden={!isOpen} style={[styles.slot, slot]}>
      {shown && <QuickModifierActionBadge keyword={shown} />}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  slot: { overflow: 'hidden' },
  flat: { borderWidth: 1, borderColor: 'rgba(0, 0, 0, 0.1)' },
});
