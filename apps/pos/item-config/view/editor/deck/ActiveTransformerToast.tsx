import { XIcon } from 'phosphor-react-native/src/icons/X';
import { StyleSheet, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle } from 'react-native-reanimated';
import { clamp } from '@/lib/clamp';
import type { TweakKeyword } from '@/menu/model/configurableItem';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { SwipeDismissToast } from '@/ui/notices/SwipeDismissToast';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { useGliding } from '@/ui/useGliding';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { keywordTextColor } from '../../../model/keywordTextColor';
import { settling } from '../../motion';

interface ActiveTransformerToastProps {
  keyword: TweakKeyword;
  /** What the keyword last made, such as "No onion". */
  phrase: string | undefined;
  /** Changes with the keyword and the phrase. */
  messageKey: string;
  /** The width that there is room for. */
  room: number;
  top: number;
  onSwipe(): void;
  onDismiss(): void;
}

const HEIGHT = 50;
const MIN_WIDTH = 180;
const FIRST_WIDTH = 280;
/** The margins of the text and the clear button. */
const AROUND_TEXT = 78;
const PROMPT = 'Click on a modifier';

/** Keyed by its text, so that each new text slides in. */
function SlidingText({
  keyword,
  phrase,
  ink,
}: Pick<ActiveTransformerToastProps, 'keyword' | 'phrase'> & { ink: string }) {
  const offset = useGliding(0, { duration: 180, easing: Easing.out(Easing.cubic) }, 6);
  const sliding = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }));
  return (
    <Animated.View style={sliding}>
      <Text weight="medium" color={ink} numberOfLines={1}>
        {phrase ?? `${keyword.label}: `}
        {phrase === undefined && <Text color={withAlpha(ink, 0.5)}>{PROMPT}</Text>}
      </Text>
    </Animated.View>
  );
}

/** Names the active keyword, and grows and shrinks with its text. */
export function ActiveTransformerToast({
  keyword,
  phrase,
  messageKey,
  room,
  top,
  onSwipe,
  onDismiss,
}: ActiveTransformerToastProps) {
  const { colors, mode } = useTheme();
  const [text, measureText] = useMeasuredSize();

  const maxWidth = Math.max(MIN_WIDTH, room);
  const fitted = clamp(text.width > 0 ? text.width + AROUND_TEXT : FIRST_WIDTH, MIN_WIDTH, maxWidth);
  const width = useGliding(fitted, settling(260));
  const stretching = useAnimatedStyle(() => ({ width: width.value }));

  const backgroundColor = keyword.colorHex ?? colors.primaryUI;
  const ink = keywordTextColor(keyword.colorHex);
  return (
    <SwipeDismissToast messageKey={messageKey} onDismiss={onSwipe} style={[styles.place, { top }]}>
      <Animated.View role="status" style={[styles.toast, { backgroundColor }, stretching]}>
        {mode === 'dark' && (
          <GlassSurface
            backgroundColor={backgroundColor}
            borderRadius={11}
            glassEffect={0.2}
            height={HEIGHT}
            animatedWidth={width}
            style={layout.decoration}
          />
        )}
        {/* The text has all the room there is, whatever the toast's width just now, so it can be measured. */}
        <View style={[layout.row, styles.textBox, { width: maxWidth - AROUND_TEXT }]}>
          <View onLayout={measureText} style={layout.shrink}>
            <SlidingText key={messageKey} keyword={keyword} phrase={phrase} ink={ink} />
          </View>
        </View>
        <Touchable
          aria-label="Clear quick modifier action"
          hitSlop={8}
          onPress={onDismiss}
          style={[layout.centered, styles.clear, { borderColor: withAlpha(ink, 0.15) }]}
        >
          <XIcon size={18} color={ink} />
        </Touchable>
      </Animated.View>
    </SwipeDismissToast>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute' },
  toast: { height: HEIGHT, borderRadius: 11, overflow: 'hidden' },
  textBox: { position: 'absolute', left: 14, height: HEIGHT },
  clear: { position: 'absolute', right: 0, width: HEIGHT, height: HEIGHT, borderLeftWidth: 1 },
});
