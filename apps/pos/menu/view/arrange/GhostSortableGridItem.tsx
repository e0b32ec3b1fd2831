/*
 * Places one grid card absolutely and moves it by transform, driven by shared values so that a
 * drag needs no React render per movement. The pan gesture reports finger positions to the shared
 * drag object, which publishes the carried card's place and every card's slot; a reaction here
 * copies the right one into this card's left and top. While ghostVisible is set, a faint slot
 * marks where the card would land.
 */
import { type ReactNode, useMemo } from 'react';
import type { ViewStyle } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  useAnimatedReaction,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import type { Point } from '@/lib/geometry';
import { ownDragProps } from '@/platform/scrolling';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { CardDrag } from './useCardDrag';

const GLIDE = { duration: 140 };
const RADIUS = 11;

interface GhostSortableGridItemProps {
  id: string;
  drag: CardDrag;
  /** Where the card stands when it is mounted. */
  initialSlot: Point;
  size: Pick<ViewStyle, 'width' | 'height'>;
  /** It is being dragged, and shows where it will land. */
  ghostVisible: boolean;
  children: ReactNode;
}

/**
 * Reads the card's slot and not the carried place, so it jumps from slot to slot while the card
 * itself follows the finger.
 */
function LandingSlot({
  id,
  drag: { positions },
  size,
}: Pick<GhostSortableGridItemProps, 'id' | 'drag' | 'size'>) {
  const styles = useStyles();
  const place = useAnimatedStyle(() => {
    const slot = positions.value[id];
    return { transform: [{ translateX: slot?.x ?? 0 }, { translateY: slot?.y ?? 0 }] };
  });
  return <Animated.View style={[styles.placed, styles.landing, size, place]} />;
}

/** A card that follows the finger while it is dragged, and glides to its slot otherwise. */
export function GhostSortableGridItem({
  id,
  drag,
  initialSlot,
  size,
  ghostVisible,
  children,
}: GhostSortableGridItemProps) {
  const styles = useStyles();
  const { positions, carried, start, move, end } = drag;
  const left = useSharedValue(initialSlot.x);
  const top = useSharedValue(initialSlot.y);

  useAnimatedReaction(
    () => {
      // The carried card follows the drag; every other card follows its slot.
      const isCarried = carried.value?.id === id;
      const place = isCarried ? carried.value : positions.value[id];
      return { isCarried, x: place?.x ?? 0, y: place?.y ?? 0 };
    },
    ({ isCarried, x, y }, before) => {
      // Without this check, a change elsewhere in positions would restart a glide that is already
      // on its way to the same place.
      if (before?.x === x && before.y === y) return;
      // The card just let go drops to its slot with the library's default timing; the cards making
      // way use the short glide.
      const glide = before?.isCarried ? undefined : GLIDE;
      // Set directly while carried, as a timed move would lag behind the finger, and on the first
      // run, so that a new card does not slide in.
      left.set(isCarried || !before ? x : withTiming(x, glide));
      top.set(isCarried || !before ? y : withTiming(y, glide));
    },
  );
  const place = useAnimatedStyle(() => ({
    transform: [{ translateX: left.value }, { translateY: top.value }],
  }));

  // Coordinates are absolute because the card moves under the finger, and leaving its bounds does
  // not end the drag. onFinalize also runs after a cancelled or failed gesture, so end can be
  // called for a card that never started.
  const pan = useMemo(
    () =>
      Gesture.Pan()
        .maxPointers(1)
        .shouldCancelWhenOutside(false)
        .onStart(({ absoluteX, absoluteY }) => start(id, { x: absoluteX, y: absoluteY }))
        .onUpdate(({ absoluteX, absoluteY }) => move(id, { x: absoluteX, y: absoluteY }))
        .onFinalize(() => end(id)),
    [id, start, move, end],
  );

  return (
    <>
      {ghostVisible && <LandingSlot id={id} drag={drag} size={size} />}
      <GestureDetector gesture={pan}>
        <Animated.View {...ownDragProps} style={[styles.placed, size, ghostVisible && styles.carried, place]}>
          {children}
        </Animated.View>
      </GestureDetector>
    </>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  placed: { position: 'absolute', top: 0, left: 0, borderRadius: RADIUS },
  landing: {
    zIndex: 1,
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.10)' : 'rgba(0, 0, 0, 0.10)',
    pointerEvents: 'none',
  },
  // Cards can be translucent, and this one passes over others.
  carried: { zIndex: 2000, backgroundColor: colors.background },
}));
