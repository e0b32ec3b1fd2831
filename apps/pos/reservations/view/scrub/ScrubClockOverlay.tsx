/*
 * Shows a clock bubble over the workspace, driven by a shared visibility value. The animated
 * styles read that value on the UI thread, so fading and scaling need no React render, while the
 * time inside is redrawn by ScrubClock itself.
 */
import { View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { OverlayBlur } from '@/ui/glass/OverlayBlur';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { ReservationCursor } from '../../model/reservationCursor';
import { ScrubClock } from './ScrubClock';

interface ScrubClockOverlayProps {
  cursor: ReservationCursor;
  visibility: SharedValue<number>;
  /**
   * Without a name the clock stands alone. The `!!` in the markup turns an empty name into false,
   * since React Native does not accept a bare string outside a Text.
   */
  experienceName?: string;
}

/** The large clock in the middle of the workspace while the timeline is scrubbed. */
export function ScrubClockOverlay({ cursor, visibility, experienceName }: ScrubClockOverlayProps) {
  const styles = useStyles();
  // The scale runs from 0.96 to 1: halfway through the fade, at 0.5, it is 0.98.
  const appearing = useAnimatedStyle(() => ({
    // Blur is redrawn every frame, even at opacity 0.
    display: visibility.get() > 0 ? 'flex' : 'none',
    transform: [{ scale: 0.96 + 0.04 * visibility.get() }],
  }));
  // Put on the blur and the tint separately, while the bubble around them carries the display and
  // the scale.
  const fading = useAnimatedStyle(() => ({ opacity: visibility.get() }));
  return (
    <View aria-hidden style={[layout.decoration, layout.centered]}>
      <Animated.View style={[styles.bubble, appearing]}>
        <OverlayBlur intensity={35} style={fading} />
        <Animated.View style={[layout.fill, layout.centered, styles.tint, fading]}>
          {!!experienceName && (
            <Text size={16} color="secondaryText" numberOfLines={1} style={styles.name}>
              {experienceName}
            </Text>
          )}
          <ScrubClock time={cursor} fontSize={52} width={200} />
        </Animated.View>
      </Animated.View>
    </View>
  );
}

/**
 * The bubble clips the blur to its rounded corners. The tint repeats the radius so that its border
 * follows the same curve.
 */
const useStyles = themedStyles(({ dark }) => ({
  bubble: { width: 240, height: 120, borderRadius: 24, overflow: 'hidden' },
  tint: {
    borderRadius: 24,
    borderWidth: 1,
    borderColor: dark ? 'rgba(255,255,255,0.12)' : 'rgba(0,0,0,0.08)',
    backgroundColor: dark ? 'rgba(20,22,26,0.55)' : 'rgba(244,245,248,0.55)',
  },
  name: { maxWidth: 200 },
}));
