import { type ReactNode, useEffect } from 'react';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { backendNow } from '@/lib/backendTime';
import { clamp } from '@/lib/clamp';
import { useTheme } from '@/ui/theme/useTheme';
import { UNDO_WINDOW_MS } from '../../model/optimisticOrder';
import { BODY_COLORS, ticketSizes } from './ticketLook';

/** A ticket does not vanish before the backend has agreed. */
const UNCONFIRMED_OPACITY = 0.25;

interface KitchenTicketProps {
  label: string;
  width: number;
  height: number;
  /** When the ticket will count as completed. */
  fadingUntil: string | null;
  awaitingSave: boolean;
  focused: boolean;
  children: ReactNode;
}

/** A card's frame, which fades out over the time in which its completion can be undone. */
export function KitchenTicket({
  label,
  width,
  height,
  fadingUntil,
  awaitingSave,
  focused,
  children,
}: KitchenTicketProps) {
  const { mode } = useTheme();
  const opacity = useSharedValue(1);
  const fade = useAnimatedStyle(() => ({ opacity: opacity.get() }));

  useEffect(() => {
    if (!fadingUntil) return opacity.set(1);
    const duration = Math.max(0, Date.parse(fadingUntil) - backendNow()) || 0;
    const floor = awaitingSave ? UNCONFIRMED_OPACITY : 0;
    opacity.set(clamp(duration / UNDO_WINDOW_MS, floor, 1));
    // Also under reduced motion, where a jump to the end would leave nothing to tap for an undo.
    if (duration > 0) opacity.set(withTiming(floor, { duration, reduceMotion: ReduceMotion.Never }));
  }, [fadingUntil, awaitingSave, opacity]);

  const backgroundColor = focused ? 'transparent' : BODY_COLORS[mode];
  const borderRadius = ticketSizes(focused).radius;
  return (
    <Animated.View
      role="article"
      aria-label={label}
      style={[{ width, height, backgroundColor, borderRadius, overflow: 'hidden' }, fade]}
    >
      {children}
    </Animated.View>
  );
}
