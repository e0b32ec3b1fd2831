/*
 * Keeps an offset from the card's resting place and turns it into a transform. A drag adds its
 * translation to the offset held when it began, and the result is clamped to the free room. That
 * room is derived from the window, the insets and the card's measured height, so a change in any
 * of them moves a stranded card back inside.
 */
import { useMemo } from 'react';
import { type LayoutChangeEvent, useWindowDimensions } from 'react-native';
import { Gesture } from 'react-native-gesture-handler';
import {
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
} from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { scheduleOnRN } from 'react-native-worklets';
import { clamp } from '@/lib/clamp';
import { ORIGIN, type Point } from '@/lib/geometry';
import { cancelPress } from '@/platform/touches';

const MARGIN = 16;
const MAX_WIDTH = 380;

/** The card rests at the bottom left, and moves right and up. */
function keptInside({ x, y }: Point, travel: Point): Point {
  'worklet';
  // Up is negative in y. With a travel of 612 by 436, a drag to (700, -500) ends at (612, -436),
  // and one to (-20, 30) at (0, 0).
  return { x: clamp(x, 0, travel.x), y: clamp(y, -travel.y, 0) };
}

/** Places the floating card and lets a handle move it about the safe area, all on the UI thread. */
export function useCardDrag() {
  const window = useWindowDimensions();
  const { top, right, bottom, left } = useSafeAreaInsets();
  const roomWidth = window.width - left - right - 2 * MARGIN;
  const roomHeight = window.height - top - bottom - 2 * MARGIN;
  const width = Math.min(MAX_WIDTH, roomWidth);

  // Shared rather than state: the card's entrance changes its height on every frame.
  const height = useSharedValue(0);
  // A 1024 by 768 window without insets leaves 992 by 736 inside the margins. A card 380 wide and
  // 300 high can then travel 612 right and 436 up. A card taller than the room gets 0, not a
  // negative limit that would turn the clamp's range round.
  const travel = useDerivedValue(() => ({ x: roomWidth - width, y: Math.max(0, roomHeight - height.get()) }));
  const offset = useSharedValue(ORIGIN);
  const grabbedAt = useSharedValue(ORIGIN);
  // Clamps again whenever the limits change, for instance when the window is resized or the card
  // grows after being dragged to the top.
  useAnimatedReaction(
    () => travel.get(),
    (limits) => offset.set((current) => keptInside(current, limits)),
  );

  const drag = useMemo(
    () =>
      Gesture.Pan()
        .maxPointers(1)
        .minDistance(5)
        .onStart(() => {
          // Translations count from the start of the gesture, so they are added to this fixed
          // point. Adding them to the live offset would count the earlier movement again on each
          // update.
          grabbedAt.set(offset.get());
          // Gesture callbacks run on the UI thread, so `cancelPress` is scheduled on the
          // JavaScript side.
          scheduleOnRN(cancelPress);
        })
        .onUpdate(({ translationX, translationY }) => {
          const { x, y } = grabbedAt.get();
          offset.set(keptInside({ x: x + translationX, y: y + translationY }, travel.get()));
        }),
    [grabbedAt, offset, travel],
  );
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: offset.get().x }, { translateY: offset.get().y }],
  }));

  // The card is anchored by its bottom left corner, and offset (0, 0) means this place. The insets
  // are added here because `travel` measures only the room inside them.
  const place = { width, maxHeight: Math.max(120, roomHeight), left: left + MARGIN, bottom: bottom + MARGIN };
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => height.set(nativeEvent.layout.height);
  return { drag, style: [place, moved], onLayout };
}
