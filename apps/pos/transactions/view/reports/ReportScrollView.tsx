/*
 * Wraps content in a scroll view with a round button over its lower edge that moves the reader
 * down by most of a screen. Layout, content size and scroll events each feed one measurement into
 * a shared ref, and from the three together `measure` works out whether anything is left below.
 * The button is enabled by that result and uses the same measurements to find its target.
 */
import { CaretCircleDownIcon } from 'phosphor-react-native/src/icons/CaretCircleDown';
import { type ReactNode, useRef, useState } from 'react';
import { type ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';

const BUTTON_SIZE = 35;
const BUTTON_MARGIN = 12;
/** Content that ends this close below the edge counts as shown. */
const SLACK = 2;
/**
 * The share of the visible height that one press moves, so a fifth of the old view stays in sight
 * for orientation.
 */
const STEP = 0.8;

interface ReportScrollViewProps {
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
}

export function ReportScrollView({ children, style, contentContainerStyle }: ReportScrollViewProps) {
  const scroll = useRef<ScrollView>(null);
  // Not state: scrolling redraws only when the button's does change.
  const measures = useRef({ visible: 0, content: 0, offset: 0 });
  const [hasMore, setHasMore] = useState(false);

  // Each event passes just the value it knows, and `Object.assign` merges it into the ref. With
  // 600 visible of 1000, offset 0 leaves 400 and enables the button, while offset 399 leaves 1,
  // within the slack. Before the first layout `visible` is 0 and the button stays disabled.
  function measure(change: Partial<typeof measures.current>) {
    const { visible, content, offset } = Object.assign(measures.current, change);
    setHasMore(visible > 0 && content - visible - offset > SLACK);
  }

  // With 600 visible and an offset of 0, content of 2000 scrolls to 480, but content of 1000 stops
  // at its end, 400. The outer `Math.max` covers content shorter than the view, where the end
  // would be negative.
  function scrollDown() {
    const { visible, content, offset } = measures.current;
    scroll.current?.scrollTo({
      y: Math.max(0, Math.min(offset + STEP * visible, content - visible)),
      animated: true,
    });
  }

  return (
    <View style={[styles.box, style]}>
      <DragScrollView
        ref={scroll}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={32}
        onLayout={({ nativeEvent }) => measure({ visible: nativeEvent.layout.height })}
        onContentSizeChange={(_, content) => measure({ content })}
        onScroll={({ nativeEvent }) => measure({ offset: nativeEvent.contentOffset.y })}
        contentContainerStyle={[contentContainerStyle, styles.content]}
      >
        {children}
      </DragScrollView>
      <Touchable
        aria-label="Scroll down to see more of the report"
        disabled={!hasMore}
        hitSlop={6}
        onPress={scrollDown}
        style={[layout.centered, styles.button]}
      >
        <View style={styles.backing} />
        <View>
          <CaretCircleDownIcon size={BUTTON_SIZE} weight="fill" color="#FFFFFF" />
        </View>
      </Touchable>
    </View>
  );
}

/**
 * `box` may shrink, so that inside a panel of limited height the content scrolls instead of
 * overflowing. The bottom padding, 35 + 2 * 12 = 59, lets the last line scroll clear of the
 * button. It is applied after the caller's content style and so overrides a bottom padding given
 * there.
 */
const styles = StyleSheet.create({
  box: { flexShrink: 1, minHeight: 0 },
  content: { paddingBottom: BUTTON_SIZE + 2 * BUTTON_MARGIN },
  button: { position: 'absolute', bottom: BUTTON_MARGIN, alignSelf: 'center' },
  // Shows through the caret, which figures passing beneath would otherwise fill.
  backing: {
    position: 'absolute',
    width: 26,
    height: 26,
    borderRadius: 13,
    backgroundColor: '#353A44',
    boxShadow: '0px 1px 8px rgba(0, 0, 0, 0.4)',
  },
});
