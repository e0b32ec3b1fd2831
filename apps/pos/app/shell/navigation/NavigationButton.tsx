/*
 * Draws one navigation entry as an icon with a label that shows as the entry is selected. Its
 * width, place, label opacity and centring are computed on the UI thread from the entry's own
 * number in the shared weights, so a slide needs no React render. Taps and accessibility actions
 * both end in onSelectUI with the entry's index. The selected prop feeds only the accessibility
 * state, not the look.
 */
import { memo, useMemo, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { scheduleOnUI } from 'react-native-worklets';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { COLLAPSED_WIDTH, ENTRY_HEIGHT, growthOf, type TabStrip, tabLeft } from '../model/navigationGeometry';
import type { NavigationItem } from './navigationItems';

const ICON_SIZE = 22;
/**
 * Used for both top and left, so the icon sits in the middle of the collapsed width.
 */
const ICON_INSET = (COLLAPSED_WIDTH - ICON_SIZE) / 2;
const LABEL_GAP = 9;
const ACTIONS = [{ name: 'activate' }];

interface NavigationButtonProps {
  item: NavigationItem;
  selected: boolean;
  weights: SharedValue<number[]>;
  /** The strip that the entry is a tab of. Without one it keeps to the right edge and grows leftwards. */
  strip?: TabStrip;
  /**
   * Must be a worklet, since the tap calls it directly on the UI thread.
   */
  onSelectUI(index: number): void;
}

export const NavigationButton = memo(function NavigationButton({
  item: { index, selectedWidth, label, Icon },
  selected,
  weights,
  strip,
  onSelectUI,
}: NavigationButtonProps) {
  const { colors } = useTheme();
  const labelRoom = selectedWidth - COLLAPSED_WIDTH - LABEL_GAP;
  // Until the label is measured it counts as filling its room, which makes the centring shift
  // zero.
  const [labelWidth, setLabelWidth] = useState(labelRoom);
  // The place in the strip can differ from the entry's index when the strip leaves entries out.
  // The 0 used without a strip is never read.
  const position = strip?.tabs.findIndex((tab) => tab.index === index) ?? 0;
  // Comes down to half the label room left unused: a label 10 narrower than its room moves icon
  // and text 5 to the right.
  const centringShift = (selectedWidth - (ICON_SIZE + LABEL_GAP + labelWidth)) / 2 - ICON_INSET;

  const tap = useMemo(
    () =>
      Gesture.Tap()
        .hitSlop(6)
        .onEnd((_finger, recognised) => {
          'worklet';
          if (recognised) onSelectUI(index);
        }),
    [index, onSelectUI],
  );
  // Accessibility events arrive on the React Native thread, so the call is handed over to the UI
  // thread.
  const activate = () => scheduleOnUI(onSelectUI, index);

  function measureLabel({ nativeEvent: { layout } }: LayoutChangeEvent) {
    // An empty layout keeps the last width; fractions round up, so 60.2 becomes 61.
    if (layout.width > 0) setLabelWidth(Math.ceil(layout.width));
  }

  const frame = useAnimatedStyle(() => ({
    width: COLLAPSED_WIDTH + growthOf({ index, selectedWidth }, weights.get()),
    transform: [{ translateX: strip ? tabLeft(strip, position, weights.get()) : 0 }],
  }));
  // Scaled by the weight: at 0 the icon stays at its inset, at 1 the content is centred. A missing
  // weight counts as 0.
  const centred = useAnimatedStyle(() => ({
    transform: [{ translateX: centringShift * (weights.get()[index] ?? 0) }],
  }));
  const faded = useAnimatedStyle(() => ({ opacity: weights.get()[index] ?? 0 }));

  return (
    <GestureDetector gesture={tap}>
      <Animated.View
        accessible
        role="tab"
        aria-label={label}
        aria-selected={selected}
        accessibilityActions={ACTIONS}
        onAccessibilityAction={activate}
        onAccessibilityTap={activate}
        style={[styles.entry, strip && styles.tab, frame]}
      >
        <Animated.View style={[styles.content, centred]}>
          <View style={styles.icon}>
            <Icon size={ICON_SIZE} color={colors.iconColor} />
          </View>
          <Animated.View style={[styles.label, { width: labelRoom }, faded]}>
            {/* The tab has one width under every system font size. */}
            <Text
              weight="medium"
              lineHeight={ICON_SIZE}
              numberOfLines={1}
              allowFontScaling={false}
              onLayout={measureLabel}
            >
              {label}
            </Text>
          </Animated.View>
        </Animated.View>
      </Animated.View>
    </GestureDetector>
  );
});

const styles = StyleSheet.create({
  entry: { height: ENTRY_HEIGHT, overflow: 'hidden', cursor: 'pointer' },
  tab: { position: 'absolute', left: 0 },
  content: {
    position: 'absolute',
    top: ICON_INSET,
    left: ICON_INSET,
    flexDirection: 'row',
    gap: LABEL_GAP,
    pointerEvents: 'none',
  },
  icon: { width: ICON_SIZE, height: ICON_SIZE },
  label: { height: ICON_SIZE, alignItems: 'flex-start', overflow: 'hidden' },
});
